#pragma once

#include <functional>
#include <map>
#include <vector>

#include "datacenter/QuoteCode.h"

/// Reads and writes User\TL.XML, which contains the user's spreads.
namespace spreads {

struct TSpreadMember {
    QChar Letter;  // A to Z; the names of the member's variables begin with it
    datacenter::TQuoteCode Code;

    bool operator==(const TSpreadMember&) const = default;
};

/// One spread as the user defined it.
struct TTLItem {
    QString Name;
    QString Memo;
    int Decimals = 0;
    bool HasOwnDecimals = false;  // entered by the user; otherwise the largest of the members
    datacenter::TQuoteCode MainCode;
    std::vector<TSpreadMember> Members;
    std::map<int, QString> Formulas;  // by quote field
    QString Problem;                  // why it can't be used, as a sentence; otherwise empty
};

/// Whether both have the same definition. Two spreads in a file may have the same name.
bool IsSameSpread(const TTLItem& a, const TTLItem& b);

constexpr int MaxDecimals = 6;

struct TSpreadFile {
    /// Why the file can't be used, as a sentence for the user; otherwise empty. A damaged file must not be
    /// overwritten, and codes of its spreads must not be removed from the user's lists.
    QString Damage;
    std::vector<TTLItem> Items;  // in file order
};
TSpreadFile LoadSpreadFile();

/// Both functions read the file again and change only this spread. If that fails, they return false and a
/// sentence for the user, and the file is unchanged.
///
/// The item replaces `old`, or is added if there is none. `titleOf` returns the title of a field, which makes
/// the file easier to read.
bool StoreSpread(const TTLItem* old, const TTLItem& item, const std::function<QString(int)>& titleOf,
                 QString* error);
bool RemoveSpread(const TTLItem& item, QString* error);

/// Encode the GBK bytes of a formula like the data of a web form, and decode them.
QString EncodeFormula(const QString& formula);
QString DecodeFormula(const QString& text);

/// The trading code: eight hex digits, computed from the name.
QString SpreadTradingCode(const QString& name);
/// The code with the first two of these digits. Different names may have the same code.
datacenter::TQuoteCode SpreadCode(const QString& name);

}  // namespace spreads
