#include "dialogs/SystemEnd.h"

#include <QApplication>
#include <QDialog>
#include <QPointer>
#include <QThread>
#include <QTimer>

#include "foundation/Dialogs.h"

namespace dialogs {

namespace {

constexpr int TryAgain = 50;

void CloseBoxesAndMenus() {
    // Hints that wait for a click; they are no modal windows.
    for (QWidget* window : QApplication::topLevelWidgets())
        if (window->windowType() == Qt::ToolTip) window->hide();
    if (QWidget* menu = QApplication::activePopupWidget()) menu->close();
    QWidget* window = QApplication::activeModalWidget();
    if (const QPointer<QDialog> dialog = qobject_cast<QDialog*>(window)) {
        dialog->reject();
        // One that asks first got no for an answer. An editor keeps its text in done().
        if (dialog && dialog->isVisible()) dialog->done(QDialog::Rejected);
    } else if (window) {
        window->close();
    }
}

}  // namespace

TSystemEnd::TSystemEnd(QObject* parent) : QObject(parent) {
    connect(&signals_, &platform::TEndSignals::EndWanted, this, [this] {
        foundation::SetDialogs(nullptr);
        TryToEnd();
    });
}

void TSystemEnd::TryToEnd() {
    if (isAnnounced_) return;
    // Before anything closes: that may run an event loop of its own.
    QTimer::singleShot(TryAgain, this, &TSystemEnd::TryToEnd);
    CloseBoxesAndMenus();
    if (QThread::currentThread()->loopLevel() > 1 || platform::TEndDelay::IsAny()) return;
    isAnnounced_ = true;
    Q_EMIT EndWanted();
}

}  // namespace dialogs
