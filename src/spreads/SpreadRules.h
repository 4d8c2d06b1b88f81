#pragma once

#include "datacenter/CodeHandler.h"
#include "spreads/SpreadFile.h"

/// What must hold before a spread is saved, and what follows from its members.
namespace spreads {

/// What the market's own first code is called.
inline const QString EquityName = QStringLiteral("我的权益");
/// The letters that members have unless the user chose others.
inline const QString MemberLetters = QStringLiteral("ABCDETXY");

/// The one of these spreads whose code the name would get too; empty when there is none. Only 256 codes
/// exist.
QString FindSameCode(const QString& name, const QStringList& others);

/// "A" to "Z", whatever was typed; null when it is no letter.
QChar ToLetter(const QString& text);

/// Eight rows or more, each with a letter of its own. A member stands in its letter's row; the code of the
/// others is empty.
std::vector<TSpreadMember> MakeMemberRows(const std::vector<TSpreadMember>& members);

/// Sets the main contract, whose first session begins last, and the decimals when the user gave none.
/// Contracts that the code tables don't hold change nothing.
void TakeFromMembers(TTLItem& item, const datacenter::TCodeHandler& codes);

}  // namespace spreads
