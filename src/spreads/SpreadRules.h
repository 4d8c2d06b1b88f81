#pragma once

#include "datacenter/CodeHandler.h"
#include "spreads/SpreadFile.h"

/// Rules for saving a spread, and the properties that follow from its members.
namespace spreads {

/// Name of the first code in market 88, which is no spread.
inline const QString EquityName = QStringLiteral("我的权益");
/// The letters of the members, unless the user has chosen others.
inline const QString MemberLetters = QStringLiteral("ABCDETXY");

/// Finds the other spread that has the same code as this name; empty if there is none. There are only 256
/// codes.
QString FindSameCode(const QString& name, const QStringList& others);

/// Converts an input to a letter from "A" to "Z"; null if it isn't one.
QChar ToLetter(const QString& text);

/// Returns at least eight rows, each with a letter of its own. Every member is in the row of its letter; the
/// other rows have an empty code.
std::vector<TSpreadMember> MakeMemberRows(const std::vector<TSpreadMember>& members);

/// Sets the main contract, which is the member whose first session begins last. Also sets the decimals,
/// unless the user has entered them. Unknown contracts are ignored.
void TakeFromMembers(TTLItem& item, const datacenter::TCodeHandler& codes);

}  // namespace spreads
