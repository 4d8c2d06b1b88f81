#pragma once

#include <QStringList>

#include <optional>
#include <vector>

#include "datacenter/CodeHandler.h"

namespace trading {

/// Products that the order windows offer together.
struct TCodeGroup {
    QString Name;
    QStringList Prefixes;  // what a trading code has before its first digit

    bool operator==(const TCodeGroup&) const = default;
};

/// Trading codes of the counter's code list; nothing when the answer is no such list.
std::optional<QStringList> ParseCodeList(const QString& answer);

/// The counter's answer on product kinds as the text of an INI file.
QString CodeKindsToIniText(const QString& answer);
std::vector<TCodeGroup> ParseCodeGroups(const QString& iniText);

/// -1 when no group lists the code's product.
int FindProductGroup(const std::vector<TCodeGroup>& groups, const QString& tradeCode);
/// In the order of the group's prefixes, and in list order for each.
QStringList GetGroupCodes(const TCodeGroup& group, const QStringList& tradeCodes);

/// The first code of the tables that is traded under this name; an empty one when there is none.
datacenter::TQuoteCode FindQuoteCodeOfTradeCode(const datacenter::TCodeHandler& codes,
                                                const QString& tradeCode);

}  // namespace trading
