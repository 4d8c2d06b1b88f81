#pragma once

#include <QColor>

#include "datacenter/DataCenter.h"
#include "news/item/NewsShow.h"
#include "platform/Background.h"

namespace news {

/// Opens news items, for the lists and for the ticker. The item that was asked for last is the one that
/// shows, whatever the order of the answers.
class TNewsReader : public QObject {
    Q_OBJECT
public:
    explicit TNewsReader(datacenter::TMarketServices& services);
    ~TNewsReader() override;

    void Open(const QString& key, int category);
    /// Of the list, for the items.
    void SetColors(const QColor& ink, const QColor& ground);

    TFrmNewsShow_Redt* GetWindow() const { return window_.get(); }

Q_SIGNALS:
    /// From links in an item.
    void CodeWanted(const datacenter::TQuoteCode& code);

private:
    datacenter::TMarketServices& services_;
    platform::TBackgroundTask task_;
    std::unique_ptr<TFrmNewsShow_Redt> window_;
    QString key_;           // of the item that the window shows
    bool isShown_ = false;  // not only its loading line
    QColor ink_{Qt::yellow}, ground_{Qt::black};
};

/// The reader of the running program; nullptr before the login and in tests without one.
TNewsReader* GetNewsReader();

}  // namespace news
