#include "standin/MarketBook.h"

#include <QDomDocument>

#include <algorithm>

#include "datacenter/Frames.h"
#include "platform/XmlFile.h"

namespace standin {

using datacenter::EServerKind;
using datacenter::TMarket;
using datacenter::TProductTradeTime;

namespace {

constexpr quint8 StockMarket = 0 << 6, FuturesMarket = 1 << 6, SpotMarket = 2 << 6;

TProductTradeTime OfficeHours() {
    TProductTradeTime times;
    times.TradeDays = {1, 1, 1, 1, 1, 0, 0};
    times.CloseTime = times.ClearTime = 900;
    times.Sessions[0] = {540, 690};
    times.Sessions[1] = {810, 900};
    return times;
}

/// Four sessions, the last one in the evening.
TProductTradeTime WithEvening() {
    TProductTradeTime times;
    times.TradeDays = {1, 1, 1, 1, 1, 0, 0};
    times.CloseTime = times.ClearTime = 1380;
    times.Sessions = {{{540, 615}, {630, 690}, {810, 900}, {1260, 1380}}};
    return times;
}

/// Trades through the night until half past two. Friday night belongs to the Monday.
TProductTradeTime ThroughTheNight() {
    TProductTradeTime times;
    times.TradeDays = {1, 1, 1, 1, 1, 1, 0};
    times.TradeJoint = true;
    times.CloseTime = times.ClearTime = 1440;
    times.Sessions = {{{0, 150}, {540, 690}, {810, 900}, {1260, 1440}}};
    return times;
}

TProductTradeTime NearlyAlways() {
    TProductTradeTime times;
    times.WeekendTrade = true;
    times.TradeDays.fill(1);
    times.CloseTime = times.ClearTime = 1435;
    times.Sessions[0] = {5, 1435};
    return times;
}

std::vector<TMarket> BuiltInMarkets() {
    const auto market = [](int id, const QString& name, quint8 kind, const TProductTradeTime& times,
                           const QString& sub) {
        return TMarket{id, name, kind, true, times, {{0, sub, std::nullopt}}};
    };
    return {
        market(0, QStringLiteral("指数期货"), FuturesMarket, OfficeHours(), QStringLiteral("指数")),
        market(1, QStringLiteral("金属期货"), FuturesMarket, OfficeHours(), QStringLiteral("铜")),
        market(2, QStringLiteral("夜盘期货"), FuturesMarket, WithEvening(), QStringLiteral("苹果")),
        market(3, QStringLiteral("连盘期货"), FuturesMarket, ThroughTheNight(), QStringLiteral("红枣")),
        market(5, QStringLiteral("证券"), StockMarket, OfficeHours(), QStringLiteral("样本")),
        market(82, QStringLiteral("现货"), SpotMarket, NearlyAlways(), QStringLiteral("果品")),
        market(datacenter::ArbitrageMarket, QStringLiteral("套利"), FuturesMarket, NearlyAlways(),
               QStringLiteral("套利")),
    };
}

struct TConstants {
    int Decimals;
    qint32 BasePrice, PriceStep;
    quint32 OpenInterest;
};

TInstrument Instrument(EServerKind server, int index, int market, const QString& numeric,
                       const QString& trading, const QString& name, const TConstants& constants) {
    const datacenter::TCodeFileRecord record{
        quint16(index), quint16(market), 0, name, trading, numeric, quint8(constants.Decimals), true};
    return {record, server, constants.BasePrice, constants.PriceStep, constants.OpenInterest};
}

std::vector<TInstrument> BuiltInInstruments() {
    const struct {
        EServerKind Server;
        int Index, Market;
        QString Code, Name;
        TConstants Constants;
    } rows[] = {
        {EServerKind::Futures, 0, 1, QStringLiteral("cu03"), QStringLiteral("铜03"), {0, 50000, 10, 10000}},
        {EServerKind::Futures, 1, 1, QStringLiteral("cu04"), QStringLiteral("铜04"), {0, 50200, 10, 8000}},
        {EServerKind::Futures, 2, 0, QStringLiteral("IF06"), QStringLiteral("指数06"), {1, 35000, 2, 5000}},
        {EServerKind::Futures, 3, 2, QStringLiteral("ap05"), QStringLiteral("苹果05"), {0, 8200, 1, 6000}},
        {EServerKind::Futures, 4, 3, QStringLiteral("cj05"), QStringLiteral("红枣05"), {0, 12400, 5, 4000}},
        {EServerKind::Stock, 0, 5, QStringLiteral("600000"), QStringLiteral("样本股份"), {2, 1000, 1, 0}},
        {EServerKind::Stock, 1, 5, QStringLiteral("600001"), QStringLiteral("样本实业"), {2, 1000, 1, 0}},
    };
    std::vector<TInstrument> list;
    for (const auto& [server, index, market, code, name, constants] : rows)
        list.push_back(Instrument(server, index, market, code, code.toUpper(), name, constants));

    const QStringList numbers = QStringLiteral("一 二 三 四 五 六 七 八 九 十 十一 十二").split(u' ');
    for (int i = 0; i < numbers.size(); ++i) {
        const QString number = QStringLiteral("%1").arg(i + 1, 2, 10, QChar(u'0'));
        list.push_back(Instrument(EServerKind::Spot, i, 82, QStringLiteral("01") + number,
                                  QStringLiteral("GP") + number, QStringLiteral("果品") + numbers[i],
                                  {2, 3000 + 100 * i, 1, 2000}));
    }
    return list;
}

void WriteTradeTime(QDomElement element, const TProductTradeTime& times) {
    QStringList days, sessions;
    for (const qint32 day : times.TradeDays)
        days.append(QString::number(day));
    for (const auto& session : times.Sessions)
        if (session.Stop > session.Start)
            sessions.append(QStringLiteral("%1-%2").arg(session.Start).arg(session.Stop));
    element.setAttribute(QStringLiteral("WeekendTrade"), platform::XmlBoolText(times.WeekendTrade));
    element.setAttribute(QStringLiteral("TradeDays"), days.join(u','));
    element.setAttribute(QStringLiteral("TradeJoint"), platform::XmlBoolText(times.TradeJoint));
    element.setAttribute(QStringLiteral("Timezone"), times.Timezone);
    element.setAttribute(QStringLiteral("CloseTime"), times.CloseTime);
    element.setAttribute(QStringLiteral("ClearTime"), times.ClearTime);
    element.setAttribute(QStringLiteral("isClearTime"), platform::XmlBoolText(times.IsClearTime));
    element.setAttribute(QStringLiteral("AcceptDot"), times.AcceptDot);
    element.setAttribute(QStringLiteral("Sessions"), sessions.join(u','));
}

}  // namespace

TMarketBook::TMarketBook(EMarketKind kind)
    : kind_(kind), markets_(BuiltInMarkets()), instruments_(BuiltInInstruments()) {
    Rebuild();
}

const std::vector<TMarketFormula>& TMarketBook::Codes(EServerKind server) const {
    return codes_[int(server)];
}

const TMarketFormula* TMarketBook::Find(const datacenter::TQuoteCode& code) const {
    for (const auto& codes : codes_)
        for (const TMarketFormula& formula : codes)
            if (const auto& record = formula.Instrument().Record;
                record.Market == code.Market && record.NumericCode == code.Code)
                return &formula;
    return nullptr;
}

int TMarketBook::SetExtraCodes(int market, int count) {
    extraCodes_[market] = count;
    Rebuild();
    int found = 0;
    for (const auto& codes : codes_)
        found += static_cast<int>(std::count_if(codes.begin(), codes.end(), [market](const auto& formula) {
            const auto& record = formula.Instrument().Record;
            return record.Market == market && record.NumericCode.startsWith(u'X');
        }));
    return found;
}

void TMarketBook::ChangeCodes(const std::function<void(std::vector<TInstrument>&)>& change) {
    change(instruments_);
    std::array<quint16, datacenter::ServerKindCount> counts{};
    for (TInstrument& instrument : instruments_)
        instrument.Record.LocalIndex = counts[size_t(instrument.Server)]++;
    Rebuild();
}

void TMarketBook::SetTradeTime(int market, const TProductTradeTime& times) {
    for (TMarket& entry : markets_)
        if (entry.Id == market) entry.TradeTime = times;
    Rebuild();
}

void TMarketBook::Add(const TInstrument& instrument, EMarketKind kind) {
    const auto market = std::find_if(markets_.begin(), markets_.end(), [&](const TMarket& entry) {
        return entry.Id == instrument.Record.Market;
    });
    codes_[int(instrument.Server)].emplace_back(instrument, market->TradeTime, kind);
}

void TMarketBook::Rebuild() {
    for (auto& codes : codes_)
        codes.clear();
    std::map<int, EServerKind> serverOfMarket;
    for (const TInstrument& instrument : instruments_) {
        serverOfMarket[instrument.Record.Market] = instrument.Server;
        Add(instrument, kind_);
    }
    for (const auto& [market, count] : extraCodes_) {
        const auto server = serverOfMarket.find(market);
        if (server == serverOfMarket.end()) continue;
        const int first = static_cast<int>(Codes(server->second).size());
        const int last = std::min(first + count, datacenter::LocalIndexCount(server->second));
        for (int index = first; index < last; ++index) {
            const int number = index - first + 1;
            const QString code =
                QStringLiteral("X%1%2").arg(market, 2, 10, QChar(u'0')).arg(number, 4, 10, QChar(u'0'));
            Add(Instrument(server->second, index, market, code, code, QStringLiteral("样本%1").arg(number),
                           {2, 1000 + 10 * (index % 900), 1, 2000}),
                EMarketKind::Zigzag);
        }
    }
    Touch();
}

void TMarketBook::Touch() {
    ++revision_;
    stamp_ = 0;
    QByteArray all = MarketListFile();
    for (int server = 0; server < datacenter::ServerKindCount; ++server)
        all += CodeTableFile(EServerKind(server));
    stamp_ = quint32(qChecksum(all)) << 16 | revision_;
}

QByteArray TMarketBook::CodeTableFile(EServerKind server) const {
    std::vector<datacenter::TCodeFileRecord> records;
    for (const TMarketFormula& formula : Codes(server))
        records.push_back(formula.Instrument().Record);
    datacenter::TByteWriter writer;
    writer.U32(stamp_).U16(static_cast<quint16>(records.size()));
    return writer.Bytes(datacenter::WriteRecords(std::span<const datacenter::TCodeFileRecord>(records)))
        .Result();
}

QByteArray TMarketBook::MarketListFile() const {
    QDomDocument document;
    QDomElement root = document.createElement(QStringLiteral("Markets"));
    document.appendChild(root);
    root.setAttribute(QStringLiteral("Stamp"), stamp_);
    for (const TMarket& market : markets_) {
        QDomElement element = document.createElement(QStringLiteral("Market"));
        root.appendChild(element);
        element.setAttribute(QStringLiteral("Id"), market.Id);
        element.setAttribute(QStringLiteral("Name"), market.Name);
        element.setAttribute(QStringLiteral("Kind"), market.Kind);
        element.setAttribute(QStringLiteral("Use"), platform::XmlBoolText(market.Use));
        WriteTradeTime(element, market.TradeTime);
        for (const datacenter::TSubMarket& sub : market.Subs) {
            QDomElement child = document.createElement(QStringLiteral("Sub"));
            element.appendChild(child);
            child.setAttribute(QStringLiteral("Id"), sub.Id);
            child.setAttribute(QStringLiteral("Name"), sub.Name);
        }
    }
    return platform::XmlToBytes(document);
}

}  // namespace standin
