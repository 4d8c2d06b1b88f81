#include "controls/DateEdit.h"

#include <QDateEdit>
#include <QTimer>

#include "foundation/Times.h"

namespace controls {

namespace {

constexpr int DayCheck = 60000;  // ms

class TDateEdit : public QDateEdit {
public:
    explicit TDateEdit(int daysBack) : daysBack_(daysBack), preset_(Preset()) {
        setCalendarPopup(true);
        setLocale(QLocale(QLocale::Chinese, QLocale::China));  // for the names in the calendar
        setDisplayFormat(QStringLiteral("yyyy-MM-dd"));
        setDate(preset_);
        auto* const day = new QTimer(this);
        connect(day, &QTimer::timeout, this, [this] { FollowDay(); });
        day->start(DayCheck);
    }

protected:
    void showEvent(QShowEvent* event) override {
        FollowDay();
        QDateEdit::showEvent(event);
    }

private:
    void FollowDay() {
        if (const QDate preset = Preset(); date() == preset_ && preset != preset_) setDate(preset_ = preset);
    }
    QDate Preset() const { return foundation::BeijingTime().date().addDays(-daysBack_); }

    const int daysBack_;
    QDate preset_;
};

}  // namespace

QDateEdit* MakeDateEdit(int daysBack) {
    return new TDateEdit(daysBack);
}

}  // namespace controls
