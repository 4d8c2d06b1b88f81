#include "Servers.h"

#include <QDirIterator>
#include <QRegularExpression>

#include <sys/mman.h>

#include "foundation/Times.h"
#include "platform/Paths.h"

namespace {

constexpr standin::TSec1900 Morning = 3918622500;  // 2024-03-05 10:15:00, a Tuesday
constexpr int Hour = 3600;

/// The ports in the delivered settings: of the exchange, the news, Tillbrook's server and the counters, and
/// the one to which quotes for other programs are sent.
constexpr int Delivered[]{9100, 9300, 3998, 2302, 3698, 2002, 3798, 2102, 3898, 2202, 4098, 0, 4198, 0, 9106};
/// Those that are used instead, in memory that all processes share.
quint16* const Ports = static_cast<quint16*>(
    mmap(nullptr, sizeof Delivered, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));

void FillFolder(const QString& folder) {
    const QString delivered = QStringLiteral(DEPLOY_FOLDER);
    for (QDirIterator files(delivered, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        const QString file = files.next();
        QString bytes = QString::fromLatin1(platform::ReadWholeFile(file));
        for (size_t i = 0; i < std::size(Delivered); ++i)
            bytes.replace(QRegularExpression(QStringLiteral("(?<=[=\":])%1\\b").arg(Delivered[i])),
                          QString::number(Ports[i]));
        platform::WriteFileSafely(folder + file.mid(delivered.size()), bytes.toLatin1());
    }
}

}  // namespace

TServers::TServers(const QString& folder) {
    exchange_.setNow(Morning);
    foundation::SetPcClock([this] { return exchange_.now(); });
    const bool isFirst = Ports[0] == 0;
    bool isOpen =
        exchange_.start({Ports[0]}) && news_.Server().Listen(Ports[1]) && till_.Listen(Ports[2], Ports[3]);
    servers_ = {&news_.Server(), &till_.TradeServer(), &till_.PushServer()};
    for (int type = 0; type <= standin::ForwardCounter; ++type) {
        auto& counter =
            *counters_.emplace_back(std::make_unique<standin::TTradeCounter>(type, exchange_.book()));
        isOpen = isOpen && counter.Listen(Ports[4 + 2 * type], Ports[5 + 2 * type]);
        servers_.insert(servers_.end(), {&counter.TradeServer(), &counter.PushServer()});
    }
    if (!isOpen) std::_Exit(PortTaken);
    Ports[0] = exchange_.ports().Login;
    for (size_t i = 0; i < servers_.size(); ++i)
        Ports[1 + i] = servers_[i]->GetPort();
    exchange_.setNewsPort(Ports[1]);
    Ports[std::size(Delivered) - 1] = 1;
    if (isFirst) FillFolder(folder);
}

void TServers::ChangeCodes(TMonkey& monkey) {
    exchange_.changeCodes([&](std::vector<standin::TInstrument>& list) {
        for (int i = 0; i < 5; ++i) {
            auto &one = monkey.OneOf(list).Record, &other = monkey.OneOf(list).Record;
            one.InUse = !one.InUse;
            if (one.Market == other.Market) std::swap(one.NumericCode, other.NumericCode);
        }
    });
}

void TServers::Change(TMonkey& monkey) {
    using EKind = standin::TFault::EKind;
    constexpr EKind Faults[]{EKind::Close, EKind::Cut, EKind::Delay, EKind::Delay, EKind::WrongLength};
    standin::TFaultyServer& server = *monkey.OneOf(servers_);
    standin::TTradeCounter& counter = *monkey.OneOf(counters_);
    const std::function<void()> changes[]{
        [&] { exchange_.stop(), isUp_ = false; },
        [&] { exchange_.dropConnections(); },
        [&] { exchange_.delayAnswers(monkey.Random(300)); },
        [&] { ChangeCodes(monkey); },
        [&] { exchange_.setExtraCodes(monkey.Random(2) == 0 ? 1 : 82, monkey.Random(3) * 500); },
        [&] { exchange_.setNow(exchange_.now() + monkey.Random(48) * Hour); },
        [&] { counter.EndDay(); },
        [&] { counter.SetDealFirst(monkey.Random(2) == 0); },
        [&] { counter.Reject(10001 + monkey.Random(20)); },
        [&] { server.Refuse(true); },
        [&] { server.DropConnections(); },
        [&] {
            server.SetFault({monkey.OneOf(Faults), monkey.Random(500)}, {}, 20);
        },
    };
    if (!isUp_) isUp_ = exchange_.start(exchange_.ports());
    if (monkey.Random(3) == 0) return monkey.OneOf(changes)();
    server.Refuse(false);
    exchange_.advance(1 + monkey.Random(60));
    const standin::TSec1900 utc = exchange_.now() - exchange_.ZoneSeconds;
    for (const auto& each : counters_)
        each->FollowMarket(exchange_.book(), utc, true);
    till_.FollowMarket(exchange_.book(), utc, true);
}
