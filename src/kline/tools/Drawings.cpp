#include "kline/tools/Drawings.h"

#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "platform/Paths.h"

#include <QFile>
#include <QTimer>

#include <map>
#include <utility>

namespace kline {

namespace {

constexpr int RetryWait = 30 * 1000;

int NextId() {
    static int last = 0;
    return ++last;
}

}  // namespace

std::shared_ptr<TDrawings> TDrawings::Open(const QString& path) {
    static std::map<QString, std::weak_ptr<TDrawings>> open;
    std::erase_if(open, [](const auto& entry) { return entry.second.expired(); });
    // Writing a file ignores the letter case, so reading it has to do the same.
    const QString file = platform::ResolvePath(path);
    std::weak_ptr<TDrawings>& known = open[file.toLower()];
    std::shared_ptr<TDrawings> drawings = known.lock();
    if (!drawings) known = drawings = std::make_shared<TDrawings>(file);
    return drawings;
}

TDrawings::TDrawings(const QString& path) : path_(path) {
    if (path.isEmpty() || !QFile::exists(path)) return;
    bool ok = false;
    const QByteArray bytes = platform::ReadWholeFile(path, &ok);
    if (!ok || !ReadDrawItems(bytes, items_))
        foundation::KeepDamagedFile(path, QStringLiteral("画线文件 %1 已损坏。").arg(path));
    for (TDrawItem& item : items_)
        item.Id = NextId();
}

const TDrawItem* TDrawings::Find(int id) const {
    const auto found =
        std::find_if(items_.begin(), items_.end(), [id](const auto& item) { return item.Id == id; });
    return found == items_.end() ? nullptr : &*found;
}

int TDrawings::Add(TDrawItem item) {
    item.Id = NextId();
    items_.push_back(item);
    Save();
    return item.Id;
}

void TDrawings::Replace(const TDrawItem& item) {
    for (TDrawItem& old : items_) {
        if (old.Id == item.Id) old = item;
    }
    Save();
}

void TDrawings::Remove(int id) {
    if (std::erase_if(items_, [id](const TDrawItem& item) { return item.Id == id; }) > 0) Save();
}

void TDrawings::RemoveAll(int paneCount) {
    std::erase_if(items_,
                  [paneCount](const TDrawItem& item) { return item.Pane >= 0 && item.Pane < paneCount; });
    Save();
}

void TDrawings::Save() {
    Q_EMIT Changed();
    Write();
}

void TDrawings::Write() {
    if (path_.isEmpty()) return;
    if (items_.empty()) {
        if (QFile::exists(path_) && !QFile::remove(path_))
            foundation::ReportUnsaved(QStringLiteral("%1 无法删除").arg(path_));
        return;
    }
    QString error;
    if (platform::WriteFileSafely(path_, WriteDrawItems(items_), &error)) return;
    foundation::ReportUnsaved(error);
    // Tries again, and keeps the objects until then, even if no chart shows them any more.
    if (!std::exchange(isRetrying_, true))
        QTimer::singleShot(RetryWait, [drawings = shared_from_this()] {
            drawings->isRetrying_ = false;
            drawings->Write();
        });
}

}  // namespace kline
