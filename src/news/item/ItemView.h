#pragma once

#include <QTextBrowser>

#include "platform/Background.h"

namespace news {

/// Shows a news item. Its text appears at once, and the pictures are loaded one after the other.
class TItemView : public QTextBrowser {
    Q_OBJECT
public:
    TItemView();

    void ShowHtml(const QString& html);

protected:
    QVariant loadResource(int type, const QUrl& address) override;

private:
    void FetchNext();

    QList<QUrl> pictures_;  // still to be loaded
    platform::TBackgroundTask task_;
};

}  // namespace news
