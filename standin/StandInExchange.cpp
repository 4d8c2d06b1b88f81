#include "standin/StandInExchange.h"

#include <QDateTime>
#include <QDomDocument>
#include <QTcpSocket>

#include <array>

#include "platform/XmlFile.h"
#include "standin/QuoteServer.h"
#include "standin/SlowLine.h"

namespace standin {

using datacenter::EServerKind;

namespace {

constexpr std::array ServerPorts{&TPorts::Futures, &TPorts::Stock, &TPorts::Spot};

}  // namespace

StandInExchange::StandInExchange(EMarketKind kind, QObject* parent) : QObject(parent), book_(kind) {
    for (size_t kind = 0; kind < ServerPorts.size(); ++kind) {
        servers_.push_back(std::make_unique<TQuoteServer>(EServerKind(kind), book_, utc_, nullptr));
        connect(servers_.back().get(), &TQuoteServer::Noted, this, &StandInExchange::noted);
    }
    connect(&login_, &QTcpServer::newConnection, this, &StandInExchange::TakeLogin);
    connect(&tick_, &QTimer::timeout, this,
            [this] { MoveTo(runFrom_ + static_cast<TSec1900>(running_.elapsed() * speed_ / 1000)); });
    run(foundation::ToSec1900(QDateTime::currentDateTimeUtc()) + ZoneSeconds);
}

StandInExchange::~StandInExchange() {
    stop();
}

bool StandInExchange::start(const TPorts& ports, QString* error) {
    stop();
    bool ok = login_.listen(QHostAddress::LocalHost, ports.Login);
    QString reason = login_.errorString();
    ports_.Login = login_.serverPort();
    for (size_t kind = 0; ok && kind < servers_.size(); ++kind) {
        ok = servers_[kind]->Listen(ports.*ServerPorts[kind]);
        reason = servers_[kind]->Error();
        ports_.*ServerPorts[kind] = servers_[kind]->Port();
    }
    if (!ok) stop();
    if (!ok && error) *error = reason;
    return ok;
}

void StandInExchange::stop() {
    login_.close();
    for (QTcpSocket* socket : login_.findChildren<QTcpSocket*>())
        socket->abort();
    for (const auto& server : servers_)
        server->Close();
}

void StandInExchange::setNow(TSec1900 time) {
    tick_.stop();
    utc_ = time - ZoneSeconds;
    for (const auto& server : servers_)
        server->PushResets();
}

void StandInExchange::run(TSec1900 from, double speed) {
    setNow(from);
    runFrom_ = utc_;
    speed_ = speed;
    running_.start();
    tick_.start(std::clamp(static_cast<int>(1000 / speed), 20, 1000));
}

void StandInExchange::advance(int seconds) {
    if (tick_.isActive()) runFrom_ += seconds;
    MoveTo(utc_ + seconds);
}

void StandInExchange::MoveTo(TSec1900 utc) {
    const auto step = static_cast<TSec1900>(book_.Pace());
    while (utc_ < utc) {
        const TSec1900 before = utc_;
        utc_ = std::min(utc, utc_ - utc_ % step + step);
        if (utc_ % step != 0) continue;
        for (const auto& server : servers_)
            server->PushChanges(before);
    }
}

void StandInExchange::dropConnections() {
    for (const auto& server : servers_)
        server->DropConnections();
}

void StandInExchange::resetCode(const datacenter::TQuoteCode& code) {
    if (const TMarketFormula* formula = book_.Find(code))
        servers_[int(formula->Instrument().Server)]->PushReset(formula->Instrument().Record.LocalIndex);
}

void StandInExchange::changeFiles() {
    book_.Touch();
    TellChange();
}

void StandInExchange::changeCodes(const std::function<void(std::vector<TInstrument>&)>& change, bool isTold) {
    book_.ChangeCodes(change);
    if (isTold) TellChange();
}

void StandInExchange::TellChange() {
    for (const auto& server : servers_)
        server->PushFilesChanged();
}

void StandInExchange::delayAnswers(int milliseconds) {
    delay_ = milliseconds;
    for (const auto& server : servers_)
        server->SetDelay(milliseconds);
}

int StandInExchange::setExtraCodes(int market, int count) {
    const int added = book_.SetExtraCodes(market, count);
    changeFiles();
    return added;
}

void StandInExchange::setTradeTime(int market, const datacenter::TProductTradeTime& times) {
    book_.SetTradeTime(market, times);
    changeFiles();
}

void StandInExchange::TakeLogin() {
    while (QTcpSocket* socket = login_.nextPendingConnection()) {
        connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
        connect(socket, &QTcpSocket::readyRead, this, [this, socket] {
            const QByteArray bytes = socket->peek(socket->bytesAvailable());
            const qint64 length = datacenter::LoginMessageLength(bytes);
            if (length < 0) return socket->abort();
            if (length == 0 || bytes.size() < length) return;
            socket->readAll();
            QTimer::singleShot(delay_, socket, [this, socket, request = bytes.first(length)] {
                AnswerLogin(*socket, request);
            });
        });
    }
}

void StandInExchange::AnswerLogin(QTcpSocket& socket, const QByteArray& request) {
    QString user, password;
    for (const auto& block :
         datacenter::DecodeLoginBlocks(request).value_or(QList<datacenter::TLoginBlock>())) {
        if (block.Tag != datacenter::AccountTag) continue;
        datacenter::TByteReader reader(block.Data);
        user = reader.ShortText();
        password = reader.ShortText();
    }
    const bool accepted = user == QLatin1String("demo") && password == QLatin1String("demo");
    Q_EMIT noted(QStringLiteral("Login of \"%1\" %2").arg(user, accepted ? "accepted" : "refused"));
    const QByteArray answer = datacenter::PlainForm + LoginDocument(user, accepted);
    SendOverLine(&socket, datacenter::EncodeLoginBlocks({{datacenter::AnswerTag, answer}}), true);
}

QByteArray StandInExchange::LoginDocument(const QString& user, bool accepted) const {
    QDomDocument document;
    QDomElement root = document.createElement(QStringLiteral("Login"));
    document.appendChild(root);
    root.setAttribute(QStringLiteral("Result"), accepted ? 0 : 1);
    root.setAttribute(QStringLiteral("Message"), accepted ? QString() : QStringLiteral("用户名或密码错误"));
    if (!accepted) return platform::XmlToBytes(document);

    root.setAttribute(QStringLiteral("User"), user);
    root.setAttribute(QStringLiteral("Ticket"), TicketOf(user));
    QDomElement rights = document.createElement(QStringLiteral("Rights"));
    rights.setAttribute(QStringLiteral("Trade"), platform::XmlBoolText(true));
    root.appendChild(rights);
    QDomElement servers = document.createElement(QStringLiteral("Servers"));
    root.appendChild(servers);
    const auto add = [&](int type, const QString& name, const QString& host, quint16 port) {
        QDomElement server = document.createElement(QStringLiteral("Server"));
        server.setAttribute(QStringLiteral("Type"), type);
        if (!name.isEmpty()) server.setAttribute(QStringLiteral("Name"), name);
        server.setAttribute(QStringLiteral("Host"), host);
        server.setAttribute(QStringLiteral("Port"), port);
        servers.appendChild(server);
    };
    const QStringList names{QStringLiteral("期货"), QStringLiteral("证券"), QStringLiteral("现货")};
    for (size_t kind = 0; kind < servers_.size(); ++kind)
        add(static_cast<int>(kind), names[kind], QStringLiteral("127.0.0.1"), ports_.*ServerPorts[kind]);
    const QString newsHost = newsPort_ == 0 ? QString() : QStringLiteral("127.0.0.1");
    for (const int type : {11, 12})  // titles, single items
        add(type, {}, newsHost, newsPort_);
    return platform::XmlToBytes(document);
}

}  // namespace standin
