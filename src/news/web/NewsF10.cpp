#include "news/web/NewsF10.h"

#include <QAbstractButton>
#include <QBoxLayout>
#include <QButtonGroup>
#include <QDir>
#include <QFile>
#include <QLabel>
#include <QPushButton>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "foundation/Log.h"
#include "news/web/WebPane.h"
#include "platform/Gbk.h"
#include "platform/HttpClient.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"

namespace news {
namespace {

constexpr int TopicsTimeout = 10000;
constexpr int TitleHeight = 45, ButtonWidth = 73, ButtonHeight = 24;

/// The file that assigns pages to codes. If an installation has it, no server is asked.
QString LocalTable() {
    return platform::AppPath(QStringLiteral("LocalF10.ini"));
}

/// The title that an installation sets for all codes in F10title.txt. Empty if there is none.
QString OwnTitle() {
    const QString path = platform::AppPath(QStringLiteral("F10title.txt"));
    if (!QFile::exists(path)) {
        platform::WriteFileSafely(path, "Title=\r\n");
        return {};
    }
    for (const TF10Topic& line : ReadTopics(platform::FromGbk(platform::ReadWholeFile(path))))
        if (line.Name.compare(QStringLiteral("Title"), Qt::CaseInsensitive) == 0) return line.Key;
    return {};
}

QWidget* RedLine() {
    auto* line = new QWidget;
    line->setFixedHeight(1);
    line->setAutoFillBackground(true);
    line->setPalette(QPalette(QColor(Qt::red)));
    return line;
}

}  // namespace

TNewsF10::TNewsF10(datacenter::TMarketServices& services, QWidget* parent)
    : QWidget(parent), services_(services), buttons_(new QButtonGroup(this)) {
    setAutoFillBackground(true);
    QPalette colors = palette();
    colors.setColor(QPalette::Window, controls::theme::Ground);
    setPalette(colors);

    title_ = new QLabel(QStringLiteral("品种名称(123456)"));
    title_->setAlignment(Qt::AlignCenter);
    title_->setFixedHeight(TitleHeight);
    title_->setMinimumWidth(0);
    title_->setTextFormat(Qt::PlainText);
    title_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    QFont font = controls::UiFont();
    font.setPixelSize(27);
    title_->setFont(font);
    QPalette aqua = title_->palette();
    aqua.setColor(QPalette::WindowText, QColor(0, 255, 255));
    title_->setPalette(aqua);

    auto* topics = new QWidget;
    topicRows_ = new QGridLayout(topics);
    topicRows_->setContentsMargins(0, 4, 0, 4);
    topicRows_->setSpacing(1);
    topicRows_->setSizeConstraint(QLayout::SetNoConstraint);
    page_ = new TWebPane;
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    for (QWidget* widget : std::initializer_list<QWidget*>{title_, RedLine(), topics})
        layout->addWidget(widget);
    layout->addWidget(page_, 1);
    ShowTopics({});
    page_->ShowLine(QStringLiteral("请选择商品。"));
    connect(buttons_, &QButtonGroup::idClicked, this, [this](int topic) { ShowTopic(topics_[topic].Key); });
    connect(&retry_, &QTimer::timeout, this, &TNewsF10::FetchTopics);
}

QString TNewsF10::TitleOf(const datacenter::TQuoteCode& code) const {
    const QString own = OwnTitle();
    if (!own.isEmpty()) return own;
    return QStringLiteral("%1(%2)").arg(services_.Codes.GetCodeName(code),
                                        services_.Codes.GetTradeCode(code));
}

void TNewsF10::SetCode(const datacenter::TQuoteCode& code) {
    const bool isGood = task_.IsRunning() || (isComplete_ && !page_->HasFailed());
    if (code.IsEmpty() || (code == code_ && isGood)) return;
    code_ = code;
    title_->setText(TitleOf(code));
    task_.Cancel();
    retry_.Reset();
    isComplete_ = false;
    if (QFile::exists(LocalTable()))
        ShowLocalPage();
    else
        AskTopics();
}

void TNewsF10::ShowLocalPage() {
    ShowTopics({});
    isComplete_ = true;
    const QString address = platform::TIniFile(LocalTable()).ReadString(QStringLiteral("F10"), code_.Code);
    if (address.isEmpty()) return page_->ShowLine(QStringLiteral("没有该商品的资料。"));
    const QString file = platform::ResolvePath(QDir(platform::GetAppFolder()).absoluteFilePath(address));
    page_->Load(QFile::exists(file) ? QUrl::fromLocalFile(file) : QUrl::fromUserInput(address));
}

void TNewsF10::AskTopics() {
    ShowTopics({});  // removes the topics of the previous code
    QString damage;
    server_ = GetF10Server(services_.Codes.GetServerType(code_), &damage);
    if (!damage.isEmpty()) foundation::AddNetLog(damage);
    if (server_.Url.isEmpty())
        return page_->ShowLine(damage.isEmpty() ? QStringLiteral("没有设置F10服务器。") : damage);
    page_->ShowLine(QStringLiteral("正在打开网页..."));  // hides the page of the previous code
    isPageShown_ = false;
    FetchTopics();
}

void TNewsF10::FetchTopics() {
    platform::THttpRequest request;
    request.Url = (server_.Url + QStringLiteral("/dir.txt")).toUtf8();
    request.ReadTimeout = TopicsTimeout;
    task_ = platform::RequestInBackground(this, request, [this](const platform::THttpAnswer& answer) {
        const bool isEmpty = answer.IsOk() && answer.Body.isEmpty();  // the server may be starting
        isComplete_ = answer.IsOk() && !isEmpty;
        if (!answer.IsOk()) foundation::AddNetLog(QStringLiteral("F10: ") + answer.Error);
        if (answer.Status == 0 || answer.Status >= 500 || isEmpty) retry_.StartAfterFailure();
        ShowTopics(answer.IsOk() ? ReadTopics(platform::FromGbk(answer.Body)) : QList<TF10Topic>());
        // A server without topics may still have a page. It stays while the topics are requested again.
        if (!std::exchange(isPageShown_, true) || topics_.size() > 1)
            ShowTopic(topics_.size() < 2 ? QString() : topics_.first().Key);
        else
            page_->TryAgain();
    });
}

void TNewsF10::ShowTopics(const QList<TF10Topic>& topics) {
    topics_ = topics;
    for (QAbstractButton* old : buttons_->buttons())
        delete old;
    QWidget* rows = topicRows_->parentWidget();
    rows->setVisible(topics.size() > 1);
    if (topics.size() < 2) return;
    // The topics are in two rows that begin at the same place. If their number is odd, the second row is
    // longer.
    const int upper = int(topics.size()) / 2, longest = int(topics.size()) - upper;
    for (int at = 0; at < topics.size(); ++at) {
        auto* button = new QPushButton(topics[at].Name);
        button->setCheckable(true);
        button->setChecked(at == 0);
        button->setFocusPolicy(Qt::NoFocus);
        button->setMinimumSize(ButtonWidth, ButtonHeight);
        buttons_->addButton(button, at);
        const bool second = at >= upper;
        topicRows_->addWidget(button, second ? 1 : 0, 1 + (second ? at - upper : at));
    }
    for (int column = 0; column < topicRows_->columnCount(); ++column)
        topicRows_->setColumnStretch(column, 0);
    topicRows_->setColumnStretch(0, 1);
    topicRows_->setColumnStretch(longest + 1, 1);
}

void TNewsF10::ShowTopic(const QString& key) {
    page_->Load(QUrl(F10PageAddress(server_, key, code_.Code)));
}

}  // namespace news
