#pragma once

#include <QTest>

#include "controls/Clicks.h"
#include "controls/grid/ReportList.h"
#include "support/WaitFor.h"

/// What stands there now has been seen.
inline bool LetSettle() {
    return WaitFor([] { return controls::TClicks::Get().HasSettled(); });
}

/// Behind a click, as if the next one came at once.
inline void BeQuick() {
    QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
}

/// As the window system reports it: the window hears of it first. Several follow one another at once.
inline void ClickAt(const QWidget& widget, const QPoint& place, int times = 1) {
    const QWidget& window = *widget.window();
    for (int click = 0; click < times; ++click) {
        if (click > 0) BeQuick();
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, widget.mapTo(&window, place));
    }
}

/// In the list's viewport.
inline QPoint PlaceOfRow(const controls::TReportList& list, int row) {
    return list.visualRect(list.model()->index(row, 0)).center();
}

/// Of whatever stands there, seen or not.
inline void DoubleClickAtOnce(const controls::TReportList& list, int row) {
    ClickAt(*list.viewport(), PlaceOfRow(list, row), 2);
}

inline void DoubleClickRow(const controls::TReportList& list, int row) {
    LetSettle();
    DoubleClickAtOnce(list, row);
}
