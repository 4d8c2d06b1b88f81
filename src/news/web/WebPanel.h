#pragma once

#include "pages/PageInterfaces.h"

namespace news {

/// A desktop page that shows one web page of the exchange (config.xml, "WebPanelPage") and nothing of its
/// own.
class TWebPanel : public QWidget, public pages::TPageComponent {
    Q_OBJECT
public:
    explicit TWebPanel(QWidget* parent = nullptr);
};

}  // namespace news
