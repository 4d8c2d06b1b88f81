#include "trading/CodeGroups.h"

#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "trading/OrderTexts.h"

namespace trading {

std::optional<QStringList> ParseCodeList(const QString& answer) {
    QString text = answer;
    text.remove(u' ');
    const QStringList parts = text.split(u'|');
    if (parts.size() < 3 || parts[0].isEmpty()) return std::nullopt;
    QStringList codes;
    for (const QString& row : parts.mid(2))
        if (!row.isEmpty()) codes += row.section(u';', 0, 0);
    if (codes.isEmpty()) return std::nullopt;
    return codes;
}

QString CodeKindsToIniText(const QString& answer) {
    QString text = answer;
    return text.replace(QStringLiteral("|^|"), QStringLiteral("\r\n"));
}

std::vector<TCodeGroup> ParseCodeGroups(const QString& iniText) {
    const auto file = platform::TIniFile::FromBytes(platform::ToGbk(iniText));
    std::vector<TCodeGroup> groups;
    for (const QString& section : file.ReadSections())
        if (section != QStringLiteral("品种价格最小变动点"))
            groups.push_back({section, file.ReadSection(section)});
    return groups;
}

int FindProductGroup(const std::vector<TCodeGroup>& groups, const QString& tradeCode) {
    const QString prefix = LeadingNonDigits(tradeCode);
    for (size_t i = 0; i < groups.size(); ++i)
        if (groups[i].Prefixes.contains(prefix)) return int(i);
    return -1;
}

QStringList GetGroupCodes(const TCodeGroup& group, const QStringList& tradeCodes) {
    QStringList codes;
    for (const QString& prefix : group.Prefixes)
        for (const QString& code : tradeCodes)
            if (LeadingNonDigits(code) == prefix) codes += code;
    return codes;
}

datacenter::TQuoteCode FindQuoteCodeOfTradeCode(const datacenter::TCodeHandler& codes,
                                                const QString& tradeCode) {
    if (tradeCode.isEmpty()) return {};  // codes that nobody trades have no trading code
    for (const datacenter::TCodeItem& item : codes.GetTables().GetItems())
        if (item.Record.TradingCode == tradeCode) return item.Code;
    return {};
}

}  // namespace trading
