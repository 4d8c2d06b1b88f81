#pragma once

#include <QTextBrowser>

#include "platform/Background.h"

namespace news {

/// The page of one news item. Its pictures come one after the other, the text doesn't wait for them.
class TItemView : public QTextBrowser {
    Q_OBJECT
public:
    TItemView();

    void ShowHtml(const QString& html);

protected:
    QVariant loadResource(int type, const QUrl& address) override;

private:
    void FetchNext();

    QList<QUrl> pictures_;  // still to come
    platform::TBackgroundTask task_;
};

}  // namespace news
