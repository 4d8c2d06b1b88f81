#pragma once

#include "dialogs/OkCancelForm.h"

#include <QDate>

#include <optional>

class QCalendarWidget;

namespace intraday {

/// The window "选择日期", for choosing a date.
class Tfrm_selectdate : public dialogs::TOkCancelForm {
public:
    Tfrm_selectdate(const QDate& date, QWidget* parent);
    QDate Date() const;

private:
    QCalendarWidget* calendar_;
};

/// Lets the user choose a day, up to `date`; empty if he cancels.
std::optional<QDate> SelectDate(const QDate& date, QWidget* parent);

/// Asks the user for a reference price, until he types a number. That of a spread may be 0 or less. Empty if
/// he cancels.
std::optional<double> AskPrice(double price, int decimals, bool isSpread, QWidget* parent);

}  // namespace intraday
