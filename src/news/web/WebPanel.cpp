#include "news/web/WebPanel.h"

#include <QVBoxLayout>

#include "foundation/ValueFile.h"
#include "news/web/WebPane.h"

namespace news {

TWebPanel::TWebPanel(QWidget* parent) : QWidget(parent), page_(new TWebPane) {
    page_->SetBare(true);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(page_);
    const QString address = foundation::GetConfig().ReadText(QStringLiteral("WebPanelPage"));
    if (address.isEmpty())
        page_->ShowLine(QStringLiteral("没有设置网页地址。"));
    else
        page_->Load(QUrl(address));
}

void TWebPanel::SetCode(const datacenter::TQuoteCode&) {
    page_->TryAgain();
}

}  // namespace news
