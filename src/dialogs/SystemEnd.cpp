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
    // The balloons of HintAtControl.h, which wait for a click but aren't modal.
    for (QWidget* window : QApplication::topLevelWidgets())
        if (window->windowType() == Qt::ToolTip) window->hide();
    if (QWidget* menu = QApplication::activePopupWidget()) menu->close();
    QWidget* window = QApplication::activeModalWidget();
    if (const QPointer<QDialog> dialog = qobject_cast<QDialog*>(window)) {
        dialog->reject();
        // Still open if it asks before it closes, as that question was answered no. Editors save their text
        // in `done`.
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
    qApp->installEventFilter(this);
}

bool TSystemEnd::eventFilter(QObject*, QEvent* event) {
    // Qt closes all windows then, and the main window would ask whether to end. With an open dialog, that is
    // right: it may have unsaved text, and asks before it closes.
    if (event->type() != QEvent::Quit || QApplication::activeModalWidget()) return false;
    signals_.Take();
    return true;
}

void TSystemEnd::TryToEnd() {
    if (isAnnounced_) return;
    // Started before any window closes, as closing one may run an event loop that only ends with the next
    // try.
    QTimer::singleShot(TryAgain, this, &TSystemEnd::TryToEnd);
    CloseBoxesAndMenus();
    if (QThread::currentThread()->loopLevel() > 1 || platform::TEndDelay::IsAny()) return;
    isAnnounced_ = true;
    Q_EMIT EndWanted();
}

}  // namespace dialogs
