#include "datacenter/MarketList.h"

#include <algorithm>

#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace datacenter {

namespace {

void ReadSessions(const QString& text, TProductTradeTime& times) {
    times.Sessions = {};
    size_t count = 0;
    for (const QString& part : text.split(u',', Qt::SkipEmptyParts)) {
        const qsizetype dash = part.indexOf(u'-');
        const auto start = QStringView(part).first(std::max<qsizetype>(dash, 0)).toUShort();
        const auto stop = QStringView(part).sliced(dash + 1).toUShort();
        if (dash > 0 && start != stop && count < times.Sessions.size())
            times.Sessions[count++] = {start, stop};
    }
}

// Missing attributes leave the value in `times` unchanged: a sub-market inherits from its market.
void ReadTradeTime(const QDomElement& element, TProductTradeTime& times) {
    times.WeekendTrade = platform::XmlBool(element, QStringLiteral("WeekendTrade"), times.WeekendTrade);
    times.TradeJoint = platform::XmlBool(element, QStringLiteral("TradeJoint"), times.TradeJoint);
    times.Timezone =
        static_cast<qint8>(platform::XmlInt(element, QStringLiteral("Timezone"), times.Timezone));
    times.CloseTime =
        static_cast<quint16>(platform::XmlInt(element, QStringLiteral("CloseTime"), times.CloseTime));
    times.ClearTime =
        static_cast<quint16>(platform::XmlInt(element, QStringLiteral("ClearTime"), times.ClearTime));
    times.IsClearTime = platform::XmlBool(element, QStringLiteral("isClearTime"), times.IsClearTime);
    times.AcceptDot = platform::XmlInt(element, QStringLiteral("AcceptDot"), times.AcceptDot);
    if (element.hasAttribute(QStringLiteral("Sessions")))
        ReadSessions(element.attribute(QStringLiteral("Sessions")), times);
    if (element.hasAttribute(QStringLiteral("TradeDays"))) {
        times.TradeDays = {};
        const QStringList days = element.attribute(QStringLiteral("TradeDays")).split(u',');
        for (qsizetype day = 0; day < std::min<qsizetype>(days.size(), 7); ++day)
            times.TradeDays[static_cast<size_t>(day)] = days[day].toInt();
    }
}

bool HasTradeTime(const QDomElement& element) {
    static const char* const names[] = {"WeekendTrade", "TradeDays",   "TradeJoint", "Timezone", "CloseTime",
                                        "ClearTime",    "isClearTime", "AcceptDot",  "Sessions"};
    return std::any_of(std::begin(names), std::end(names),
                       [&](const char* name) { return element.hasAttribute(QLatin1String(name)); });
}

TMarket ReadMarket(const QDomElement& element) {
    TMarket market;
    market.Id = platform::XmlInt(element, QStringLiteral("Id"), -1);
    market.Name = element.attribute(QStringLiteral("Name"));
    market.Kind = static_cast<quint8>(platform::XmlInt(element, QStringLiteral("Kind")));
    market.Use = platform::XmlBool(element, QStringLiteral("Use"));
    ReadTradeTime(element, market.TradeTime);
    for (QDomElement child = element.firstChildElement(QStringLiteral("Sub")); !child.isNull();
         child = child.nextSiblingElement(QStringLiteral("Sub"))) {
        TSubMarket sub;
        sub.Id = platform::XmlInt(child, QStringLiteral("Id"));
        sub.Name = child.attribute(QStringLiteral("Name"));
        if (HasTradeTime(child)) {
            sub.TradeTime = market.TradeTime;
            ReadTradeTime(child, *sub.TradeTime);
        }
        market.Subs.push_back(std::move(sub));
    }
    return market;
}

}  // namespace

bool TMarketList::SetDocument(const QByteArray& xml, QString* error) {
    const platform::TXmlLoadResult result = platform::ParseXml(xml);
    const QDomElement root = result.Document.documentElement();
    if (result.State != platform::EXmlLoad::Loaded || root.tagName() != QLatin1String("Markets")) {
        if (error) *error = result.Error.isEmpty() ? QStringLiteral("不是市场列表") : result.Error;
        return false;
    }
    stamp_ = root.attribute(QStringLiteral("Stamp")).toUInt();
    markets_.clear();
    for (QDomElement element = root.firstChildElement(QStringLiteral("Market")); !element.isNull();
         element = element.nextSiblingElement(QStringLiteral("Market"))) {
        TMarket market = ReadMarket(element);
        if (market.Id >= 0 && market.Id < NoMarket && !Find(market.Id)) markets_.push_back(std::move(market));
    }
    return true;
}

QString TMarketList::FilePath() {
    return platform::AppPath(QStringLiteral("MarInfo.xml"));
}

void TMarketList::LoadFile() {
    SetDocument(platform::ReadWholeFile(FilePath()));
}

const TMarket* TMarketList::Find(int id) const {
    const auto at = std::find_if(markets_.begin(), markets_.end(),
                                 [id](const TMarket& market) { return market.Id == id; });
    return at == markets_.end() ? nullptr : &*at;
}

}  // namespace datacenter
