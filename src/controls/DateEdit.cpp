#include "controls/DateEdit.h"

#include <QDateEdit>

#include "foundation/Times.h"

namespace controls {

namespace {

class TDateEdit : public QDateEdit {
public:
    explicit TDateEdit(int daysBack) : daysBack_(daysBack), preset_(Preset()) {
        setCalendarPopup(true);
        setLocale(QLocale(QLocale::Chinese, QLocale::China));  // for the names in the calendar
        setDisplayFormat(QStringLiteral("yyyy-MM-dd"));
        setDate(preset_);
    }

protected:
    void showEvent(QShowEvent* event) override {
        if (date() == preset_) setDate(preset_ = Preset());
        QDateEdit::showEvent(event);
    }

private:
    QDate Preset() const { return foundation::BeijingTime().date().addDays(-daysBack_); }

    const int daysBack_;
    QDate preset_;
};

}  // namespace

QDateEdit* MakeDateEdit(int daysBack) {
    return new TDateEdit(daysBack);
}

}  // namespace controls
