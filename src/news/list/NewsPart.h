#pragma once

#include <QTimer>

#include "news/item/NewsReader.h"
#include "pages/ProgramParts.h"

namespace news {

/// Tells the pages that the ticker has new titles.
inline constexpr pages::TNotice<> NC_NEW_TITLES{0x1020};

/// News for the whole program: the ticker of the main window and the reader in which items open.
class TNewsPart : public QObject, public pages::IProgramPart, public pages::INotification {
    Q_OBJECT
public:
    explicit TNewsPart(pages::IPartHost& host);

    qintptr Notify(QObject* sender, int code, quintptr data, quintptr param) override;

private:
    void AskTitles();

    pages::IPartHost& host_;
    TNewsReader reader_;
    QString newest_;  // key of the ticker's first title
    QTimer timer_;
};

}  // namespace news
