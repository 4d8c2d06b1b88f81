#pragma once

#include "script/Value.h"

#include <array>

namespace formula {

/// How a line is drawn. `SecondScale` is added if the line uses the pane's right-hand scale.
enum ELineType : quint16 {
    LineTypeLine = 1,
    LineTypeVolumeStick = 2,
    LineTypeColorStick = 3,
    LineTypeLineStick = 4,
    LineTypeDashed = 5,
    LineTypeDots = 6,
    LineTypeKLine = 7,
    LineTypeBarKLine = 8,
    LineTypeText = 9,
    LineTypeIcon = 11,
    LineTypePartLine = 13,
    LineTypeStickLine = 15,
    SecondScale = 200,
};

/// A series variable of a formula, with the look of its line. It may be an input, an intermediate value or an
/// output line. The value itself is stored in the running program.
class TArrayVariable {
public:
    TArrayVariable(QString name, script::TValue& value) : name_(std::move(name)), value_(value) {}
    TArrayVariable(const TArrayVariable&) = delete;
    TArrayVariable& operator=(const TArrayVariable&) = delete;

    /// With `append`, the first value replaces the newest bar, as after a live update. Null values are
    /// ignored.
    void SetValues(const script::TValue& values, bool append);
    /// Works like an assignment in the formula: null clears the variable.
    void SetValue(const script::TValue& value) { value_ = value; }
    void SetSecondValues(const script::TValue& value) { secondValues_ = value; }

    /// Take the newest values from a line that was computed only over the last `length` bars. Not possible if
    /// one of the two has an unexpected number of bars.
    bool CanTakeNewest(const TArrayVariable& line, qsizetype ownLength, qsizetype length) const;
    void TakeNewest(const TArrayVariable& line, qsizetype changed);

    const script::TValue& GetValue() const { return value_; }
    const script::TValue& GetSecondValues() const { return secondValues_; }
    /// The number of bars; 1 for a single value, 0 for null.
    qsizetype GetCount() const;
    /// The value at a bar; `NoValue` outside the series.
    double GetValueAt(qsizetype index) const { return ValueAt(value_, index); }
    double GetSecondValueAt(qsizetype index) const { return ValueAt(secondValues_, index); }

    const QString& GetName() const { return name_; }
    /// The name shown in the chart, by default that of the variable.
    const QString& GetDisplayName() const { return displayName_.isEmpty() ? name_ : displayName_; }
    void SetDisplayName(const QString& value) { displayName_ = value; }

    /// -1: the chart chooses one.
    int GetColor() const { return color_; }
    void SetColor(int value) { color_ = value; }
    int GetLineWidth() const { return lineWidth_; }
    /// 1 to 10; any other value is changed to 10.
    void SetLineWidth(int value) { lineWidth_ = value < 1 || value > 10 ? 10 : value; }
    quint16 GetLineType() const { return lineType_; }
    void SetLineType(int value) { lineType_ = quint16(value); }
    int GetIconIndex() const { return iconIndex_; }
    void SetIconIndex(int value) { iconIndex_ = value; }
    const QString& GetText() const { return text_; }
    void SetText(const QString& value) { text_ = value; }
    int GetTextSize() const { return textSize_; }
    /// 0 to 3; higher values are changed to 3, negative ones to 1.
    void SetTextSize(int value) { textSize_ = value > 3 ? 3 : value < 0 ? 1 : value; }
    /// Eight numbers whose meaning depends on the line type. An index out of range means the first one.
    float GetParam(int index) const { return parameters_[ParamIndex(index)]; }
    void SetParam(int index, float value) { parameters_[ParamIndex(index)] = value; }
    /// 0 for lines made by drawing routines other than `DrawLine`, otherwise 1.
    int GetFlag() const { return flag_; }
    void SetFlag(int value) { flag_ = value; }

private:
    static double ValueAt(const script::TValue& value, qsizetype index);
    static size_t ParamIndex(int index) { return index < 0 || index > 7 ? 0 : size_t(index); }

    QString name_;
    QString displayName_;
    script::TValue& value_;
    script::TValue secondValues_;
    std::array<float, 8> parameters_{};
    QString text_;
    int color_ = -1;
    int lineWidth_ = 1;
    int iconIndex_ = 0;
    int textSize_ = 0;
    int flag_ = 1;
    quint16 lineType_ = LineTypeLine;
};

/// The name used outside this library.
using IOutputLine = TArrayVariable;

}  // namespace formula
