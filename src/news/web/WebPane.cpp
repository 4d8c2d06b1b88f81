#include "news/web/WebPane.h"

#include <QCoreApplication>
#include <QLabel>
#include <QPluginLoader>

#include "foundation/Log.h"

namespace news {
namespace {

/// Beside the program's own file, not in a folder that settings or the working folder name.
IWebViewFactory* LoadFactory() {
    static QPluginLoader loader(QCoreApplication::applicationDirPath() + QStringLiteral("/webview"));
    auto* factory = qobject_cast<IWebViewFactory*>(loader.instance());
    if (factory == nullptr) foundation::WriteLog(loader.errorString());
    return factory;
}

}  // namespace

TWebPane::TWebPane(QWidget* parent) : QWidget(parent), layers_(new QStackedLayout(this)), line_(new QLabel) {
    line_->setAlignment(Qt::AlignCenter);
    line_->setWordWrap(true);
    line_->setTextFormat(Qt::PlainText);
    layers_->addWidget(line_);
}

void TWebPane::Load(const QUrl& address) {
    address_ = address;
    pending_ = true;
    ShowLine(QStringLiteral("正在打开网页..."));
    if (isVisible()) Begin();
}

void TWebPane::SetBare(bool on) {
    bare_ = on;
    if (view_) view_->SetBare(on);
}

void TWebPane::ShowLine(const QString& text) {
    line_->setText(text);
    layers_->setCurrentWidget(line_);
}

void TWebPane::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (pending_) QMetaObject::invokeMethod(this, &TWebPane::Begin, Qt::QueuedConnection);
}

void TWebPane::Begin() {
    if (!std::exchange(pending_, false)) return;
    if (view_ == nullptr) {
        IWebViewFactory* factory = LoadFactory();
        if (factory == nullptr) {
            ShowLine(QStringLiteral("网页组件没有安装，无法显示：%1").arg(address_.toDisplayString()));
            return;
        }
        view_ = factory->Create(this);
        view_->SetBare(bare_);
        view_->Loaded = [this](bool ok) {
            if (ok)
                layers_->setCurrentWidget(view_->Widget());
            else
                ShowLine(QStringLiteral("网页打不开，请稍后再试：%1").arg(address_.toDisplayString()));
        };
        layers_->addWidget(view_->Widget());
    }
    view_->Load(address_);
}

}  // namespace news
