#pragma once

#include "dialogs/OkCancelForm.h"

#include <QDate>

#include <optional>

class QCalendarWidget;

namespace intraday {

/// The window "选择日期".
class Tfrm_selectdate : public dialogs::TOkCancelForm {
public:
    Tfrm_selectdate(const QDate& date, QWidget* parent);
    QDate Date() const;

private:
    QCalendarWidget* calendar_;
};

/// Empty when the user cancelled.
std::optional<QDate> SelectDate(const QDate& date, QWidget* parent);

/// The window "设置基准价": a number, asked for until it is one; a spread's may be 0 or less. Empty when the
/// user cancelled.
std::optional<double> AskPrice(double price, int decimals, bool isSpread, QWidget* parent);

}  // namespace intraday
