#pragma once

#include <functional>
#include <map>
#include <vector>

#include "datacenter/QuoteCode.h"

/// User\TL.XML, in which the user's spreads are kept.
namespace spreads {

struct TSpreadMember {
    QChar Letter;  // A to Z; begins the names of the member's variables
    datacenter::TQuoteCode Code;

    bool operator==(const TSpreadMember&) const = default;
};

/// One spread as the user defined it.
struct TTLItem {
    QString Name;
    QString Memo;
    int Decimals = 0;
    bool HasOwnDecimals = false;  // entered by the user; else the largest of the members
    datacenter::TQuoteCode MainCode;
    std::vector<TSpreadMember> Members;
    std::map<int, QString> Formulas;  // by quote field
    QString Problem;                  // why it can't be quoted, as a sentence
};

/// Whether the user defined them alike. Two in one file may have the same name.
bool IsSameSpread(const TTLItem& a, const TTLItem& b);

constexpr int MaxDecimals = 6;

struct TSpreadFile {
    /// Without a usable file nothing may be written, nor may the codes of its spreads be given up. Empty when
    /// all is well, otherwise a sentence for the user.
    QString Damage;
    std::vector<TTLItem> Items;  // in file order
};
TSpreadFile LoadSpreadFile();

/// Both read the file anew, so that they touch nothing but the one spread. False with a sentence for the user
/// when the file is as it was.
///
/// The item takes the place of `old`, as that was read; without one it is added. `titleOf` names the column
/// of a field, for those who look into the file.
bool StoreSpread(const TTLItem* old, const TTLItem& item, const std::function<QString(int)>& titleOf,
                 QString* error);
bool RemoveSpread(const TTLItem& item, QString* error);

/// The web form's encoding of the formula's GBK bytes, and back.
QString EncodeFormula(const QString& formula);
QString DecodeFormula(const QString& text);

/// Trading code: eight hex digits that follow from the name.
QString SpreadTradingCode(const QString& name);
/// Numeric code, from the first two of them: some names have the same.
datacenter::TQuoteCode SpreadCode(const QString& name);

}  // namespace spreads
