#include "dialogs/WindowDialogs.h"

#include <QApplication>
#include <QDesktopServices>
#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QRegularExpression>
#include <QTimer>
#include <QUrl>
#include <QWindow>

#include <algorithm>

#include "dialogs/MessageBox.h"
#include "dialogs/ReadingTime.h"
#include "platform/Paths.h"

namespace dialogs {

/// The box belongs to the window the user works in, so that it can't fall behind it.
bool TWindowDialogs::Ask(const QString& text, const QString& title, const QString& yes, const QString& no,
                         bool isLoss) const {
    TfrmMessageBox box(text, title, yes, no, QApplication::activeWindow());
    if (!TakesFocus) {
        box.setWindowFlag(Qt::WindowDoesNotAcceptFocus);
        // Later the user may want to answer by keyboard, after a click.
        QTimer::singleShot(TReadingTime::Usual, &box, [&box] {
            if (box.windowHandle()) box.windowHandle()->setFlag(Qt::WindowDoesNotAcceptFocus, false);
        });
    }
    if (isLoss) box.PresetNo();
    return box.exec() == QDialog::Accepted;
}

QString WithEnding(const QString& file, const QString& filter) {
    static const QRegularExpression patternsInFilter(QStringLiteral("\\(([^()]*)\\)[^()]*$"));
    const QStringList patterns = patternsInFilter.match(filter).captured(1).split(u' ', Qt::SkipEmptyParts);
    const bool fits = patterns.isEmpty() || QDir::match(patterns, QFileInfo(file).fileName());
    return fits ? file : file + patterns.front().mid(patterns.front().lastIndexOf(u'.'));
}

void TWindowDialogs::ShowMessage(const QString& text, const QString& title) {
    Ask(text, title, QStringLiteral("确定"), {});
}

bool TWindowDialogs::AskYesNo(const QString& text, const QString& title, const QString& yes,
                              const QString& no) {
    return Ask(text, title, yes, no);
}

bool TWindowDialogs::AskBeforeLoss(const QString& text) {
    return Ask(text, QStringLiteral("提示"), QStringLiteral("是"), QStringLiteral("否"), true);
}

QString TWindowDialogs::AskOpenFile(const QString& title, const QString& folder, const QString& filter) {
    return QFileDialog::getOpenFileName(QApplication::activeWindow(), title, folder, filter);
}

QString TWindowDialogs::AskSaveFile(const QString& title, const QString& folder, const QString& filter) {
    QString file = folder;
    QString chosenFilter;
    for (;;) {
        // The question about an existing file comes when the name is complete.
        file = QFileDialog::getSaveFileName(QApplication::activeWindow(), title, file, filter, &chosenFilter,
                                            QFileDialog::DontConfirmOverwrite);
        if (file.isEmpty()) return {};
        // An ending that any of the filters names was typed on purpose.
        const QStringList filters = filter.split(QStringLiteral(";;"));
        const bool isNamed = std::any_of(filters.begin(), filters.end(), [&](const QString& other) {
            return !other.contains(QStringLiteral("(*)")) && WithEnding(file, other) == file;
        });
        if (!isNamed) file = WithEnding(file, chosenFilter);
        if (!QFileInfo::exists(file) ||
            AskYesNo(QStringLiteral("文件 %1 已经存在，要替换它吗？").arg(QFileInfo(file).fileName()),
                     QStringLiteral("提示"), QStringLiteral("是"), QStringLiteral("否")))
            return file;
    }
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
