#include "dialogs/WindowDialogs.h"

#include <QApplication>
#include <QDesktopServices>
#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QFileSystemModel>
#include <QHeaderView>
#include <QIdentityProxyModel>
#include <QLocale>
#include <QRegularExpression>
#include <QTimer>
#include <QTreeView>
#include <QUrl>
#include <QWindow>

#include <algorithm>

#include "dialogs/FormPlace.h"
#include "dialogs/MessageBox.h"
#include "dialogs/ReadingTime.h"
#include "platform/Paths.h"

namespace dialogs {

namespace {

QString SizeText(qint64 bytes) {
    constexpr qint64 kilo = 1024;
    return bytes < kilo
               ? QStringLiteral("%1 字节").arg(bytes)
               : QLocale::c().formattedDataSize(bytes, 1, QLocale::DataSizeTraditionalFormat).toUpper();
}

/// Size, kind and date of files in Chinese, whatever the computer's language.
class TFileColumns : public QIdentityProxyModel {
public:
    using QIdentityProxyModel::QIdentityProxyModel;

    QVariant data(const QModelIndex& index, int role) const override {
        constexpr int sizeColumn = 1, dateColumn = 3;
        const auto* files = qobject_cast<const QFileSystemModel*>(sourceModel());
        if (role != Qt::DisplayRole || !files || index.column() < sizeColumn)
            return QIdentityProxyModel::data(index, role);
        const QFileInfo file = files->fileInfo(mapToSource(index));
        if (index.column() == sizeColumn) return file.isDir() ? QString() : SizeText(file.size());
        if (index.column() == dateColumn)
            return file.lastModified().toString(QStringLiteral("yyyy-MM-dd HH:mm"));
        return file.isDir() ? QStringLiteral("文件夹")
                            : (file.suffix().toUpper() + QStringLiteral(" 文件")).trimmed();
    }

    QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
        if (section == 1 && role == Qt::DisplayRole) return QStringLiteral("大小");
        return QIdentityProxyModel::headerData(section, orientation, role);
    }
};

/// The window in which the user works. Never a note or a hint, though it may be the active window: notes
/// belong to the open question, so that a note as its owner would close a circle, in which Qt hangs.
QWidget* FindActiveWindow() {
    QWidget* const active = QApplication::activeWindow();
    if (!active || active->windowType() != Qt::ToolTip) return active;
    if (QWidget* const modal = QApplication::activeModalWidget()) return modal;
    return active->parentWidget() ? active->parentWidget()->window() : nullptr;
}

/// `start` is a folder or a proposed file. Returns an empty text if the user has cancelled.
QString AskFile(QFileDialog::AcceptMode mode, const QString& title, const QString& start,
                const QString& filter, QString* chosenFilter) {
    const QFileInfo proposed(start);
    QFileDialog dialog(FindActiveWindow(), title, proposed.isDir() ? start : proposed.path(), filter);
    dialog.setProxyModel(new TFileColumns(&dialog));
    dialog.resize(780, 480);
    if (const auto* list = dialog.findChild<QTreeView*>()) {  // room for the dates
        list->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
        list->header()->setSectionResizeMode(0, QHeaderView::Stretch);
    }
    dialog.setAcceptMode(mode);
    dialog.setFileMode(mode == QFileDialog::AcceptOpen ? QFileDialog::ExistingFile : QFileDialog::AnyFile);
    dialog.setOption(QFileDialog::DontConfirmOverwrite);
    // Else the dialog could also delete and rename files and whole folders.
    dialog.setOption(QFileDialog::ReadOnly, mode == QFileDialog::AcceptOpen);
    if (!start.isEmpty() && !proposed.isDir()) dialog.selectFile(proposed.fileName());
    if (chosenFilter && !chosenFilter->isEmpty()) dialog.selectNameFilter(*chosenFilter);
    if (dialog.exec() != QDialog::Accepted) return {};
    if (chosenFilter) *chosenFilter = dialog.selectedNameFilter();
    return dialog.selectedFiles().value(0);
}

}  // namespace

/// The box belongs to the window in which the user works, so that it can't get behind that window.
bool TWindowDialogs::Ask(const QString& text, const QString& title, const QString& yes, const QString& no,
                         bool isDestructive) {
    // Right after another box has closed, no window is active yet.
    if (QWidget* const active = FindActiveWindow()) asker_ = active;
    QWidget* const owner = asker_ && asker_->isVisible() ? asker_.data() : TFormVSkin::GetMainForm();
    const bool isOwned = owner && owner->isVisible();
    const bool isUsual = title == QStringLiteral("提示");
    TfrmMessageBox box(text, isUsual && note_ ? note_->windowTitle() : title, yes, no,
                       isOwned ? owner : nullptr);
    // Beside the place of notes, as a note would move away and back with each question otherwise. Also while
    // there is no note: the mouse may rest where the button was in the last question.
    if (note_ && owner == note_->parentWidget()) box.MoveBeside(note_->GetUsualPlace());
    if (!TakesFocus) {
        // On top of all windows, as a window that opens later could hide the box for good.
        box.setWindowFlags(box.windowFlags() | Qt::WindowDoesNotAcceptFocus | Qt::WindowStaysOnTopHint);
        if (!isOwned) MoveAside(box);
        // Later the user may want to answer by keyboard, after a click.
        QTimer::singleShot(TReadingTime::Usual, &box, [&box] {
            if (box.windowHandle()) box.windowHandle()->setFlag(Qt::WindowDoesNotAcceptFocus, false);
        });
    }
    if (isDestructive) box.PresetNo();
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

void TWindowDialogs::Tell(const QString& text, foundation::EMessageKind kind) {
    if (note_)
        note_->Add(text, kind);
    else
        ShowMessage(text, QStringLiteral("提示"));
}

void TWindowDialogs::TellBeside(QWidget& window, const QString& title) {
    note_ = new TNote(title, window);
}

bool TWindowDialogs::AskYesNo(const QString& text, const QString& title, const QString& yes,
                              const QString& no) {
    return Ask(text, title, yes, no);
}

bool TWindowDialogs::AskBeforeDestroying(const QString& text) {
    return Ask(text, QStringLiteral("提示"), QStringLiteral("是"), QStringLiteral("否"), true);
}

QString TWindowDialogs::AskOpenFile(const QString& title, const QString& folder, const QString& filter) {
    return AskFile(QFileDialog::AcceptOpen, title, folder, filter, nullptr);
}

QString TWindowDialogs::AskSaveFile(const QString& title, const QString& folder, const QString& filter) {
    QString file = folder;
    QString chosenFilter;
    for (;;) {
        // The question about an existing file is asked below, when the name has got its ending.
        file = AskFile(QFileDialog::AcceptSave, title, file, filter, &chosenFilter);
        if (file.isEmpty()) return {};
        // If the name has an ending of another filter, the user has typed that on purpose.
        const QStringList filters = filter.split(QStringLiteral(";;"));
        const bool isNamed = std::any_of(filters.begin(), filters.end(), [&](const QString& other) {
            return !other.contains(QStringLiteral("(*)")) && WithEnding(file, other) == file;
        });
        if (!isNamed) file = WithEnding(file, chosenFilter);
        file = platform::ResolvePath(file);  // the file that will be replaced may differ in its letter case
        if (!QFileInfo::exists(file) ||
            AskBeforeDestroying(
                QStringLiteral("文件 %1 已经存在，要替换它吗？").arg(QFileInfo(file).fileName())))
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
