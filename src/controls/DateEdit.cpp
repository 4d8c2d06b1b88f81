#include "controls/DateEdit.h"

#include <QDateEdit>
#include <QTimer>

#include <utility>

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
        const QDate before = std::exchange(preset_, Preset());
        if (date() == before && before != preset_) setDate(preset_);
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
