#pragma once

#include <gtest/gtest.h>

#include <QApplication>
#include <QTimer>
#include <QWidget>

/// Runs the action on the modal window that opens next, with the focus in it. Then closes the window, so that
/// a failed test doesn't wait for ever.
template <typename TAction>
void WhenModal(TAction action) {
    QTimer::singleShot(0, qApp, [action] {
        QWidget* window = QApplication::activeModalWidget();
        ASSERT_TRUE(window);
        QApplication::processEvents();
        action(*window);
        window->close();
    });
}
