#include "trading/auto/RuleFile.h"

#include <QSet>

#include "platform/IniFile.h"

namespace trading {

std::vector<TPriceRule> ReadRules(const QByteArray& bytes, QDate day) {
    const auto file = platform::TIniFile::FromBytes(bytes);
    std::vector<TPriceRule> rules;
    QSet<QString> names;
    for (const QString& section : file.ReadSections()) {
        const qsizetype dash = section.lastIndexOf(u'-');
        // If a section occurs twice, only the first one counts, as only that one is written.
        if (dash <= 0 || names.contains(section.toLower())) continue;
        names += section.toLower();
        const auto text = [&](const char16_t* key) {
            return file.ReadString(section, QString::fromUtf16(key));
        };
        TPriceRule rule{section.first(dash), section.mid(dash + 1)};
        rule.Day = day;
        rule.Counter = text(u"Counter");
        rule.Market = text(u"Market");
        rule.Code = text(u"Code");
        // Only a missing kind means buying, not one that can't be read.
        const int kind = text(u"BankerType").isEmpty()
                             ? int(ERuleKind::BuyBelow)
                             : file.ReadInteger(section, QStringLiteral("BankerType"), int(ERuleKind::None));
        if (kind == int(ERuleKind::BuyBelow) || kind == int(ERuleKind::SellAbove))
            rule.Kind = ERuleKind(kind);
        rule.Price = text(u"Price");
        if (const QString orderNo = text(u"EntrustSerial"); !orderNo.isEmpty()) rule.EntrustSerial = orderNo;
        rule.LastChkTime = text(u"LastChkTime").toInt();
        // A rule that can't be read must not send orders. Older versions stored no counter: the rule could
        // belong to any that has an account of this name.
        const QString state = text(u"State");
        if (rule.Counter.isEmpty() || rule.Kind == ERuleKind::None || rule.Price.toDouble() <= 0 ||
            !(state.isEmpty() || state == u'0' || state == u'1'))
            rule.State = ERuleState::Disabled;
        else if (state == u'1')
            rule.State = ERuleState::Working;
        rules.push_back(std::move(rule));
    }
    return rules;
}

QByteArray WriteRules(const QByteArray& bytes, QDate day, const std::vector<TPriceRule>& rules,
                      const QStringList& deletedKeys) {
    auto file = platform::TIniFile::FromBytes(bytes);
    for (const QString& key : deletedKeys)
        file.EraseSection(key);
    for (const TPriceRule& rule : rules) {
        if (rule.Day != day) continue;
        const QString section = rule.Key();
        const ERuleState state = rule.State == ERuleState::Ended ? ERuleState::Disabled : rule.State;
        file.WriteInteger(section, QStringLiteral("State"), int(state));
        file.WriteString(section, QStringLiteral("Market"), rule.Market);
        file.WriteString(section, QStringLiteral("Code"), rule.Code);
        file.WriteInteger(section, QStringLiteral("BankerType"), int(rule.Kind));
        file.WriteString(section, QStringLiteral("Price"), rule.Price);
        file.WriteString(section, QStringLiteral("EntrustSerial"), rule.EntrustSerial);
        file.WriteInteger(section, QStringLiteral("LastChkTime"), rule.LastChkTime);
        file.WriteInteger(section, QStringLiteral("LastEnTime"), 0);
        file.WriteString(section, QStringLiteral("Counter"), rule.Counter);
    }
    return file.ToBytes();
}

}  // namespace trading
