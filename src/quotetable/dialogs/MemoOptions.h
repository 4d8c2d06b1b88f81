#pragma once

#include <QWidget>

#include "quotetable/model/QuoteModel.h"

class QCheckBox;
class QComboBox;
class QRadioButton;

namespace quotetable {

/// Options for how a note shows the price of the code that it refers to: units, name, and kind of change.
class TMemoOptions : public QWidget {
    Q_OBJECT

public:
    explicit TMemoOptions(const TPriceGlobalData& model, QWidget* parent = nullptr);

    /// Shows the options for a code. Units can be chosen only if its price can be converted.
    void Show(const TPriceCode& code, const TMemoUnits& units);
    TMemoUnits GetUnits() const;

private:
    const TPriceGlobalData& model_;
    QWidget* conversion_;
    QComboBox* ComboBox5;  // currencies
    QComboBox* ComboBox6;  // weight units
    QCheckBox* CheckBox1;  // units
    QCheckBox* CheckBox2;  // name
    QRadioButton* change_;
    QRadioButton* percent_;
};

}  // namespace quotetable
