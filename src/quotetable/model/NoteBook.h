#pragma once

#include <QHash>

#include "quotetable/model/PriceUnits.h"

namespace quotetable {

/// GBK bytes that the file has room for.
constexpr int LongestNote = 255;

/// How the price of the instrument that a note refers to is shown.
struct TMemoUnits {
    int Currency = -1;  // -1: the instrument's own
    int Weight = -1;
    bool ShowUnits = false;
    bool ShowName = false;
    bool ShowPercent = false;  // the change in percent

    friend bool operator==(const TMemoUnits&, const TMemoUnits&) = default;
};

/// A note of one code in one note column. A text like "铜 =[1,cu03] 现价" shows that code's price in the
/// place of the reference.
struct TCodeMemo {
    TPriceCode Code;
    TPriceCode LinkedCode;  // named by the text; empty without a reference
    QString Text;
    int ColumnId = NoteColumn;
    TMemoUnits Units;
    quint8 Flag4 = 0;  // unused, but kept for older installations
};

/// All notes (商品备注.dat). A note keeps its index while the program runs, so that grids can store the
/// index. Notes without text aren't written to the file.
class TCodeMemoBook {
public:
    /// Reads the notes. A damaged file is kept as *.bak, and there are no notes then.
    void Load(const QString& file, const TDataFacade& data);
    /// Writes only after a change.
    bool Save(const QString& file, QString* error = nullptr);

    const std::vector<TCodeMemo>& GetNotes() const { return notes_; }

    /// Index of the code's note in this column, or -1.
    int FindNote(const TPriceCode& code, int column) const;
    QString GetNoteText(const TPriceCode& code, int column) const;
    /// Sets text and units of a code's note, which is added if necessary, and returns its index. The text is
    /// cut to `LongestNote`, and the linked code is read from it.
    int StoreNote(const TPriceCode& code, int column, const QString& text, const TMemoUnits& units,
                  const TDataFacade& data);
    void SetUnits(int index, const TMemoUnits& units);

    /// To be called after the code tables were loaded again.
    void RefreshNoteCodes(const TDataFacade& data);

private:
    std::optional<std::vector<TCodeMemo>> Read(const QByteArray& bytes);
    void Add(TCodeMemo note);

    std::vector<TCodeMemo> notes_;
    QHash<std::pair<TPriceCode, int>, int> places_;  // code and column -> index
    bool modified_ = false;
};

/// A character before and after the price in a cell text.
constexpr QChar NoteMarker{1};

/// Text of a note's cell; empty for index -1. With `marked`, the price has a `NoteMarker` on both sides.
QString NoteCellText(const TCodeMemoBook& book, int index, const TPriceUnitDB& units, const TDataFacade& data,
                     bool marked);

/// The number that the cell shows: the price in the note's units, or the text if that is a number.
std::optional<double> NoteCellValue(const TCodeMemoBook& book, int index, const TPriceUnitDB& units,
                                    const TDataFacade& data);

/// Inserts a reference to a code into a note text, or replaces the one that it has.
QString InsertCodeReference(const QString& text, const datacenter::TQuoteCode& code);
/// The code that a note text refers to; empty without a reference.
TPriceCode ParseCodeReference(const QString& text, const TDataFacade& data);

}  // namespace quotetable
