#pragma once

#include <QStackedWidget>

#include "dialogs/FormVSkin.h"
#include "news/item/NewsLink.h"

namespace news {

class TItemView;
class TWebPane;

/// The one window in which every news item opens. It stands beside the main window, not above it.
class TFrmNewsShow_Redt : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TFrmNewsShow_Redt();

    void SetColors(const QColor& ink, const QColor& ground);
    /// Leaves a page that a link had opened. The same text again keeps its place.
    void ShowText(const QString& text);

Q_SIGNALS:
    void CodeWanted(const datacenter::TQuoteCode& code);

protected:
    /// This window alone, not the program.
    void btnMinClick() override { showMinimized(); }

private:
    void Follow(const QString& address);
    /// A link that is no page.
    void Obey(const TNewsLink& link);

    QStackedWidget* views_;
    TItemView* item_;
    TWebPane* page_ = nullptr;  // made for the first link to a page
    QColor ink_, ground_;
    QString html_;
};

}  // namespace news
