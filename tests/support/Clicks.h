#pragma once

#include <QTest>

#include "controls/Clicks.h"
#include "controls/grid/ReportList.h"
#include "support/WaitFor.h"

/// Waits until `TClicks` accepts clicks on everything that is on the screen.
inline bool LetSettle() {
    return WaitFor([] { return controls::TClicks::Get().HasSettled(); });
}

/// Makes the next click follow at once. QTest otherwise adds a pause after each click, so that two of them
/// are no double click.
inline void BeQuick() {
    QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
}

/// Clicks through the window, like the window system, so that event filters see the click as in the program.
/// Several clicks follow each other at once.
inline void ClickAt(const QWidget& widget, const QPoint& place, int times = 1) {
    const QWidget& window = *widget.window();
    for (int click = 0; click < times; ++click) {
        if (click > 0) BeQuick();
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, widget.mapTo(&window, place));
    }
}

/// The centre of a row, in the coordinates of the list's viewport.
inline QPoint PlaceOfRow(const controls::TReportList& list, int row) {
    return list.visualRect(list.model()->index(row, 0)).center();
}

/// Double-clicks a row without waiting until `TClicks` accepts clicks there.
inline void DoubleClickAtOnce(const controls::TReportList& list, int row) {
    ClickAt(*list.viewport(), PlaceOfRow(list, row), 2);
}

inline void DoubleClickRow(const controls::TReportList& list, int row) {
    LetSettle();
    DoubleClickAtOnce(list, row);
}
