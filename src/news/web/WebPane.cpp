#include "news/web/WebPane.h"

#include <QCoreApplication>
#include <QLabel>
#include <QOpenGLContext>
#include <QPluginLoader>

#include "foundation/Log.h"

// Qt exports these functions for its own modules.
Q_GUI_EXPORT void qt_gl_set_global_share_context(QOpenGLContext* context);
Q_GUI_EXPORT QOpenGLContext* qt_gl_global_share_context();

namespace news {
namespace {

/// Sets a global OpenGL context, as the browser refuses to start without one. The context is never
/// initialised: the browser draws without OpenGL, which this computer may not have.
void SatisfyBrowser() {
    if (qt_gl_global_share_context() == nullptr)
        qt_gl_set_global_share_context(new QOpenGLContext(QCoreApplication::instance()));
}

/// Loads the plug-in from the program's own folder, whatever the settings and the working folder are.
IWebViewFactory* LoadFactory() {
    static QPluginLoader loader(QCoreApplication::applicationDirPath() + QStringLiteral("/webview"));
    SatisfyBrowser();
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
    ShowLine(QStringLiteral("正在打开网页..."));
    pending_ = true;
    if (isVisible()) Begin();
}

void TWebPane::SetBare(bool on) {
    bare_ = on;
    if (view_) view_->SetBare(on);
}

void TWebPane::SetLinkRule(std::function<bool(const QUrl&)> isPage,
                           std::function<void(const QUrl&)> pressed) {
    isPage_ = std::move(isPage);
    pressed_ = std::move(pressed);
}

void TWebPane::TryAgain() {
    if (failed_) Load(address_);
}

void TWebPane::ShowLine(const QString& text) {
    pending_ = failed_ = false;
    if (view_) view_->Stop();
    Say(text);
}

void TWebPane::Say(const QString& text) {
    line_->setText(text);
    layers_->setCurrentWidget(line_);
}

void TWebPane::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (pending_) QMetaObject::invokeMethod(this, &TWebPane::Begin, Qt::QueuedConnection);
}

void TWebPane::Begin() {
    if (!std::exchange(pending_, false)) return;
    if (address_.isEmpty() || !address_.isValid()) return Say(QStringLiteral("网页地址无法识别。"));
    if (view_ == nullptr) {
        IWebViewFactory* factory = LoadFactory();
        if (factory == nullptr) {
            Say(QStringLiteral("网页组件没有安装，无法显示：%1").arg(address_.toDisplayString()));
            return;
        }
        view_ = factory->Create(this);
        view_->SetBare(bare_);
        view_->IsPage = isPage_;
        view_->Pressed = pressed_;
        view_->Loaded = [this](const QUrl& address, bool ok) {
            failed_ = !ok;
            if (ok)
                layers_->setCurrentWidget(view_->Widget());
            else
                Say(QStringLiteral("网页打不开，请稍后再试：%1").arg(address.toDisplayString()));
        };
        layers_->addWidget(view_->Widget());
    }
    view_->Load(address_);
}

}  // namespace news
