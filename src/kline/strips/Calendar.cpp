#include "kline/strips/Calendar.h"

#include "foundation/Times.h"

#include <QCalendarWidget>
#include <QFrame>
#include <QVBoxLayout>

namespace kline {

void ShowCalendar(TXBaseGaphic& chart, std::function<void(const QDate&)> chosen) {
    const TChartBars bars = chart.Chart.Bars();
    auto* popup = new QFrame(&chart, Qt::Popup);
    popup->setAttribute(Qt::WA_DeleteOnClose);
    popup->setFrameShape(QFrame::Box);
    auto* calendar = new QCalendarWidget;
    calendar->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
    calendar->setLocale(QLocale(QLocale::Chinese, QLocale::China));
    const quint32 newest = bars.BarTime(0);
    if (newest != 0) calendar->setMaximumDate(foundation::FromSec1900(newest).date());
    const int nearest = chart.Chart.NewestOffset();  // the mouse may be beside the bars
    const int offset =
        std::clamp(chart.Chart.CursorBar, nearest, std::max(nearest, chart.Chart.OldestOffset()));
    const int bar = std::max(chart.Chart.FirstBar + offset, 0);
    if (const quint32 time = bars.BarTime(bar))
        calendar->setSelectedDate(foundation::FromSec1900(time).date());
    (new QVBoxLayout(popup))->addWidget(calendar);
    popup->layout()->setContentsMargins(0, 0, 0, 0);
    QObject::connect(calendar, &QCalendarWidget::clicked, popup, [popup, chosen](const QDate& day) {
        popup->close();
        chosen(day);
    });
    popup->adjustSize();
    const QPoint corner(chart.width() - popup->width() - 30, int(chart.Chart.HeaderHeight) + 25);
    popup->move(chart.mapToGlobal(QPoint(std::max(corner.x(), 0), corner.y())));
    popup->show();
}

}  // namespace kline
