#pragma once

#include <gtest/gtest.h>

#include <QApplication>
#include <QTimer>
#include <QWidget>

/// Runs the action on the modal window that opens next, with the focus in it, then closes the window: a
/// failed test must not wait for ever.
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
