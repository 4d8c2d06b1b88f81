#include "news/item/NewsReader.h"

#include "news/NewsServers.h"
#include "platform/Gbk.h"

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
    task_ = platform::RequestInBackground(
        this, ItemRequest(address, LoadNewsSettings()), [this](const platform::THttpAnswer& answer) {
            Show(answer.IsOk() ? platform::FromGbk(answer.Body) : QStringLiteral("打开新闻内容失败..."));
        });
}

void TNewsReader::Show(const QString& text) {
    if (!window_) {
        window_ = std::make_unique<TFrmNewsShow_Redt>();
        connect(window_.get(), &TFrmNewsShow_Redt::CodeWanted, this, &TNewsReader::CodeWanted);
        connect(window_.get(), &TFrmNewsShow_Redt::CommandWanted, this, &TNewsReader::CommandWanted);
    }
    window_->SetColors(ink_, ground_);
    window_->ShowText(text);
    dialogs::BringToFront(*window_);
}

}  // namespace news
