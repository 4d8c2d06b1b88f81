#pragma once

#include "pages/PageInterfaces.h"

namespace news {

class TWebPane;

/// A desktop page that shows one web page of the exchange (config.xml, "WebPanelPage") and nothing of its
/// own.
class TWebPanel : public QWidget, public pages::TPageComponent {
    Q_OBJECT
public:
    explicit TWebPanel(QWidget* parent = nullptr);

    /// A page that couldn't be opened is asked for again with each refresh and return.
    void SetCode(const datacenter::TQuoteCode& code) override;

private:
    TWebPane* page_;
};

}  // namespace news
