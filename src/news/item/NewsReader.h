#pragma once

#include <QColor>

#include "datacenter/DataCenter.h"
#include "news/item/NewsShow.h"
#include "platform/Background.h"

namespace news {

/// Opens news items from the lists and the ticker in one window, which shows the item that was requested
/// last.
class TNewsReader : public QObject {
    Q_OBJECT
public:
    explicit TNewsReader(datacenter::TMarketServices& services);
    ~TNewsReader() override;

    void Open(const QString& key, int category);
    /// Sets the colours for items, which are those of the list.
    void SetColors(const QColor& ink, const QColor& ground);

    TFrmNewsShow_Redt* GetWindow() const { return window_.get(); }

Q_SIGNALS:
    /// The user has clicked a link to this code in an item.
    void CodeWanted(const datacenter::TQuoteCode& code);

private:
    datacenter::TMarketServices& services_;
    platform::TBackgroundTask task_;
    std::unique_ptr<TFrmNewsShow_Redt> window_;
    QString key_;           // of the item that the window shows
    bool isShown_ = false;  // whether the window shows its text, not only 正在载入
    QColor ink_{Qt::yellow}, ground_{Qt::black};
};

/// The reader of the running program; nullptr before the login and in tests without one.
TNewsReader* GetNewsReader();

}  // namespace news
