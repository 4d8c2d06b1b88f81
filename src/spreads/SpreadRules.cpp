#include "spreads/SpreadRules.h"

#include <algorithm>

namespace spreads {

QString FindSameCode(const QString& name, const QStringList& others) {
    const auto other =
        std::find_if(others.begin(), others.end(),
                     [code = SpreadCode(name)](const QString& spread) { return SpreadCode(spread) == code; });
    return other == others.end() ? QString() : *other;
}

QChar ToLetter(const QString& text) {
    const QString letter = text.trimmed().toUpper();
    return letter.size() == 1 && letter[0] >= u'A' && letter[0] <= u'Z' ? letter[0] : QChar();
}

std::vector<TSpreadMember> MakeMemberRows(const std::vector<TSpreadMember>& members) {
    std::vector<TSpreadMember> rows;
    for (const QChar letter : MemberLetters)
        rows.push_back({letter, {}});
    const auto rowOf = [&](QChar letter) {
        return std::find_if(rows.begin(), rows.end(),
                            [letter](const TSpreadMember& row) { return row.Letter == letter; });
    };
    std::vector<TSpreadMember> others;
    for (const TSpreadMember& member : members) {
        const auto row = rowOf(member.Letter);
        if (row == rows.end())
            others.push_back(member);
        else if (row->Code.IsEmpty())
            row->Code = member.Code;
    }
    // Members with other letters get the last free rows.
    for (const TSpreadMember& member : others) {
        if (rowOf(member.Letter) != rows.end()) continue;
        const auto free = std::find_if(rows.rbegin(), rows.rend(),
                                       [](const TSpreadMember& row) { return row.Code.IsEmpty(); });
        if (free == rows.rend())
            rows.push_back(member);
        else
            *free = member;
    }
    return rows;
}

void TakeFromMembers(TTLItem& item, const datacenter::TCodeHandler& codes) {
    int latest = -1, decimals = 0;
    bool isKnown = false;
    for (const TSpreadMember& member : item.Members) {
        if (!codes.IsValidCode(member.Code)) continue;
        isKnown = true;
        decimals = std::max(decimals, codes.GetPriceDecimals(member.Code));
        datacenter::TProductTradeTime times;
        codes.GetProductTradeTime(member.Code, times);
        if (times.Sessions[0].Start < latest) continue;
        latest = times.Sessions[0].Start;
        item.MainCode = member.Code;
    }
    if (isKnown && !item.HasOwnDecimals) item.Decimals = std::min(decimals, MaxDecimals);
}

}  // namespace spreads
