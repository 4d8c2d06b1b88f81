#pragma once

#include <QStringList>

#include <optional>
#include <vector>

#include "datacenter/CodeHandler.h"

namespace trading {

/// A group of products that the order windows offer together.
struct TCodeGroup {
    QString Name;
    QStringList Prefixes;  // of the trading codes: the part before the first digit

    bool operator==(const TCodeGroup&) const = default;
};

/// The trading codes in the counter's code list; nullopt if the answer is no such list, or an empty one.
std::optional<QStringList> ParseCodeList(const QString& answer);

/// Converts the counter's answer about product groups to the text of an INI file, for `ParseCodeGroups`.
QString CodeKindsToIniText(const QString& answer);
std::vector<TCodeGroup> ParseCodeGroups(const QString& iniText);

/// The index of the group with this code's product; -1 if there is none.
int FindProductGroup(const std::vector<TCodeGroup>& groups, const QString& tradeCode);
/// The trading codes of a group, sorted by its prefixes, and for each prefix as in `tradeCodes`.
QStringList GetGroupCodes(const TCodeGroup& group, const QStringList& tradeCodes);

/// The quote code that is traded under this name: the first one in the code tables; empty if there is none.
datacenter::TQuoteCode FindQuoteCodeOfTradeCode(const datacenter::TCodeHandler& codes,
                                                const QString& tradeCode);

}  // namespace trading
