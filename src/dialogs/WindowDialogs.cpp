#include "dialogs/WindowDialogs.h"

#include <QApplication>
#include <QDesktopServices>
#include <QFileDialog>
#include <QFileInfo>
#include <QUrl>

#include "dialogs/MessageBox.h"
#include "platform/Paths.h"

namespace dialogs {

namespace {

/// The box belongs to the window the user works in, so that it can't fall behind it.
bool Ask(const QString& text, const QString& title, const QString& yes, const QString& no) {
    TfrmMessageBox box(text, title, yes, no, QApplication::activeWindow());
    return box.exec() == QDialog::Accepted;
}

}  // namespace

void TWindowDialogs::ShowMessage(const QString& text, const QString& title) {
    Ask(text, title, QStringLiteral("确定"), {});
}

bool TWindowDialogs::AskYesNo(const QString& text, const QString& title, const QString& yes,
                              const QString& no) {
    return Ask(text, title, yes, no);
}

QString TWindowDialogs::AskOpenFile(const QString& title, const QString& folder, const QString& filter) {
    return QFileDialog::getOpenFileName(QApplication::activeWindow(), title, folder, filter);
}

QString TWindowDialogs::AskSaveFile(const QString& title, const QString& folder, const QString& filter) {
    return QFileDialog::getSaveFileName(QApplication::activeWindow(), title, folder, filter);
}

bool TWindowDialogs::OpenDocument(const QString& target) {
    const QString path = platform::ResolvePath(target);
    if (QFileInfo::exists(path))
        return QDesktopServices::openUrl(QUrl::fromLocalFile(QFileInfo(path).absoluteFilePath()));
    const QUrl url(target, QUrl::StrictMode);
    if (url.scheme() == QLatin1String("http") || url.scheme() == QLatin1String("https") ||
        url.scheme() == QLatin1String("mailto"))
        return QDesktopServices::openUrl(url);
    return false;
}

}  // namespace dialogs
