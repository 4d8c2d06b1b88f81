#include "intraday/page/DateForm.h"

#include "controls/NumberLine.h"
#include "foundation/Dialogs.h"
#include "foundation/Texts.h"
#include "intraday/ChartTexts.h"

#include <QCalendarWidget>
#include <QLabel>
#include <QLineEdit>
#include <QVBoxLayout>

#include <cmath>

namespace intraday {

namespace {

class TPriceForm : public dialogs::TOkCancelForm {
public:
    TPriceForm(const QString& text, bool isSpread, QWidget* parent)
        : TOkCancelForm(Text(daily::BasePriceTitle), parent),
          isSpread_(isSpread),
          edit_(new controls::TNumberLine(text, this)) {
        Contents->addWidget(new QLabel(Text(daily::AskBasePrice), this));
        Contents->addWidget(edit_);
        edit_->selectAll();
        edit_->setFocus();
    }
    double Price = 0;

protected:
    void OkClick() override {
        bool isNumber = false;
        Price = edit_->text().trimmed().toDouble(&isNumber);
        if (isNumber && std::isfinite(Price) && (Price > 0 || isSpread_)) return accept();
        foundation::GetDialogs().ShowMessage(Text(daily::NotANumber));
        edit_->selectAll();
        edit_->setFocus();
    }

private:
    const bool isSpread_;
    QLineEdit* edit_;
};

}  // namespace

Tfrm_selectdate::Tfrm_selectdate(const QDate& date, QWidget* parent)
    : TOkCancelForm(QStringLiteral("选择日期"), parent), calendar_(new QCalendarWidget(this)) {
    calendar_->setLocale(QLocale(QLocale::Chinese, QLocale::China));
    calendar_->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
    calendar_->setSelectedDate(date);
    calendar_->setMaximumDate(date);
    Contents->addWidget(calendar_);
    connect(calendar_, &QCalendarWidget::activated, this, [this] { accept(); });
}

QDate Tfrm_selectdate::Date() const {
    return calendar_->selectedDate();
}

std::optional<QDate> SelectDate(const QDate& date, QWidget* parent) {
    Tfrm_selectdate form(date, parent);
    return form.exec() == QDialog::Accepted ? std::optional(form.Date()) : std::nullopt;
}

std::optional<double> AskPrice(double price, int decimals, bool isSpread, QWidget* parent) {
    TPriceForm form(foundation::FixedText(price, decimals), isSpread, parent);
    return form.exec() == QDialog::Accepted ? std::optional(form.Price) : std::nullopt;
}

}  // namespace intraday
