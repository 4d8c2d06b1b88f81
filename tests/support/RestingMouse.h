#pragma once

#include <QTest>

#include "controls/grid/ReportList.h"
#include "controls/RestingMouse.h"
#include "support/WaitFor.h"

/// The mouse stands there until what lies under it may be clicked.
inline bool RestMouseAt(const QPoint& place) {
    QCursor::setPos(place);
    return WaitFor([&] {
        const QMouseEvent press(QEvent::MouseButtonPress, {}, place, Qt::LeftButton, Qt::LeftButton, {});
        return !controls::TRestingMouse::Get().IsOnNew(press);
    });
}

/// In the list's viewport.
inline QPoint PlaceOfRow(const controls::TReportList& list, int row) {
    return list.visualRect(list.model()->index(row, 0)).center();
}

inline void DoubleClickRow(const controls::TReportList& list, int row) {
    const QPoint place = PlaceOfRow(list, row);
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, place);
    QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, place);  // the second half
}
