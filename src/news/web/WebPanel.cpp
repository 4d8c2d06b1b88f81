#include "news/web/WebPanel.h"

#include <QVBoxLayout>

#include "foundation/ValueFile.h"
#include "news/web/WebPane.h"

namespace news {

TWebPanel::TWebPanel(QWidget* parent) : QWidget(parent) {
    auto* page = new TWebPane;
    page->SetBare(true);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(page);
    const QString address = foundation::GetConfig().ReadText(QStringLiteral("WebPanelPage"));
    if (address.isEmpty())
        page->ShowLine(QStringLiteral("没有设置网页地址。"));
    else
        page->Load(QUrl(address));
}

}  // namespace news
