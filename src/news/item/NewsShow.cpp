#include "news/item/NewsShow.h"

#include <QBoxLayout>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "news/item/ItemView.h"
#include "news/item/NewsText.h"
#include "news/web/WebPane.h"

namespace news {
TFrmNewsShow_Redt::TFrmNewsShow_Redt() {
    setWindowTitle(foundation::GetLanguageText(QStringLiteral("LName_TFrmNewsShow_Redt_Caption"),
                                               QStringLiteral("财经新闻")));
    setWindowFlag(Qt::Window);
    item_ = new TItemView;
    connect(item_, &QTextBrowser::anchorClicked, this, [this](const QUrl& url) { Follow(url.toString()); });
    views_ = new QStackedWidget;
    views_->addWidget(item_);
    auto* layout = new QVBoxLayout(pnlClient);
    layout->setContentsMargins(1, 0, 1, 1);
    layout->addWidget(views_);
    resize(686, 393 + controls::theme::CaptionHeight);
}

void TFrmNewsShow_Redt::SetColors(const QColor& ink, const QColor& ground) {
    ink_ = ink;
    ground_ = ground;
    QPalette colors = item_->palette();
    colors.setColor(QPalette::Base, ground);
    colors.setColor(QPalette::Text, ink);
    item_->setPalette(colors);
}

void TFrmNewsShow_Redt::ShowText(const QString& text) {
    views_->setCurrentWidget(item_);
    const QString html = NewsHtml(text, ink_, ground_);
    if (html == html_) return;
    html_ = html;
    item_->ShowHtml(html);
}

void TFrmNewsShow_Redt::Follow(const QString& address) {
    const TNewsLink link = ReadNewsLink(address);
    if (!std::holds_alternative<TPageLink>(link)) return Obey(link);
    if (page_ == nullptr) {
        views_->addWidget(page_ = new TWebPane);
        // Web pages may have the same kinds of links as items.
        page_->SetLinkRule(
            [](const QUrl& url) { return std::holds_alternative<TPageLink>(ReadNewsLink(url.toString())); },
            [this](const QUrl& url) {
                QMetaObject::invokeMethod(  // a message box of `Obey` would block the browser
                    this, [this, url] { Obey(ReadNewsLink(url.toString())); }, Qt::QueuedConnection);
            });
    }
    views_->setCurrentWidget(page_);
    page_->Load(std::get<TPageLink>(link).Address);
}

void TFrmNewsShow_Redt::Obey(const TNewsLink& link) {
    if (const auto* code = std::get_if<datacenter::TQuoteCode>(&link)) {
        Q_EMIT CodeWanted(*code);
    } else if (const auto* document = std::get_if<TDocumentLink>(&link)) {
        if (!foundation::GetDialogs().OpenDocument(document->Address.toString()))
            foundation::GetDialogs().ShowMessage(
                QStringLiteral("没有可以打开该文件的程序：%1").arg(document->Address.toDisplayString()));
    }
}

}  // namespace news
