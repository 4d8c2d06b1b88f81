#include "news/item/NewsReader.h"

#include <utility>

#include "news/item/NewsText.h"
#include "news/web/NewsServers.h"

namespace news {
namespace {

TNewsReader* reader = nullptr;

}  // namespace

TNewsReader* GetNewsReader() {
    return reader;
}

TNewsReader::TNewsReader(datacenter::TMarketServices& services) : services_(services) {
    reader = this;
}

TNewsReader::~TNewsReader() {
    reader = nullptr;
}

void TNewsReader::SetColors(const QColor& ink, const QColor& ground) {
    ink_ = ink;
    ground_ = ground;
}

void TNewsReader::Open(const QString& key, int category) {
    const datacenter::TDataCenter_V3HttpNews* servers = services_.Center.GetHttpNews();
    if (servers == nullptr || key.isEmpty()) return;
    const QByteArray address = ItemAddress(*servers, category, key);
    task_.Cancel();
    if (!window_) {
        window_ = std::make_unique<TFrmNewsShow_Redt>();
        connect(window_.get(), &TFrmNewsShow_Redt::CodeWanted, this, &TNewsReader::CodeWanted);
    }
    window_->SetColors(ink_, ground_);
    if (key != std::exchange(key_, key)) {
        isShown_ = false;
        window_->ShowText(QStringLiteral("正在载入..."));
    }
    dialogs::BringToFront(*window_);
    task_ = platform::RequestInBackground(
        this, ItemRequest(address, LoadNewsSettings()), [this](const platform::THttpAnswer& answer) {
            const bool isText = answer.IsOk() && !answer.Body.isEmpty();
            if (!isText && isShown_) return;  // opened again: the old text stays
            isShown_ = isText;
            if (!isShown_) key_.clear();
            window_->ShowText(isShown_ ? ReadItem(answer.Body) : QStringLiteral("打开新闻内容失败..."));
        });
}

}  // namespace news
