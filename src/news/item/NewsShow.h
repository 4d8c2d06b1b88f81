#pragma once

#include <QStackedWidget>

#include "dialogs/FormVSkin.h"
#include "news/item/NewsLink.h"

namespace news {

class TItemView;
class TWebPane;

/// The window that shows news items. Unlike other windows, it doesn't stay above the main window.
class TFrmNewsShow_Redt : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TFrmNewsShow_Redt();

    void SetColors(const QColor& ink, const QColor& ground);
    /// Shows the text of an item, also in place of a web page that a link has opened. The same text again
    /// keeps its scroll position.
    void ShowText(const QString& text);

Q_SIGNALS:
    void CodeWanted(const datacenter::TQuoteCode& code);

protected:
    /// Minimises this window only, not the main window.
    void btnMinClick() override { showMinimized(); }

private:
    void Follow(const QString& address);
    /// Follows a link that isn't a web page.
    void Obey(const TNewsLink& link);

    QStackedWidget* views_;
    TItemView* item_;
    TWebPane* page_ = nullptr;  // created for the first link to a web page
    QColor ink_, ground_;
    QString html_;
};

}  // namespace news
