#pragma once

#include "pages/PageInterfaces.h"

namespace news {

class TWebPane;

/// A desktop page that shows a single web page of the exchange (config.xml, "WebPanelPage").
class TWebPanel : public QWidget, public pages::TPageComponent {
    Q_OBJECT
public:
    explicit TWebPanel(QWidget* parent = nullptr);

    /// Loads the web page again if it couldn't be opened. This is called at each refresh, and when the user
    /// returns to the page.
    void SetCode(const datacenter::TQuoteCode& code) override;

private:
    TWebPane* page_;
};

}  // namespace news
