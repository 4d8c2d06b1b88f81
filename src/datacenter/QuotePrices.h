#pragma once

#include <QString>

#include <deque>
#include <utility>
#include <vector>

#include "datacenter/CodeHandler.h"

namespace datacenter {

/// Field numbers of a quote that code refers to by name; the full list with titles stands in FieldTable.cpp.
enum EQuoteField : int {
    FieldName = 0,
    FieldTradingCode = 1,
    FieldNumericCode = 2,
    FieldTime = 3,
    FieldPrevClose = 4,
    FieldOpen = 5,
    FieldPrevSettlement = 6,
    FieldHigh = 7,
    FieldLow = 8,
    FieldLast = 9,
    FieldVolume = 10,
    FieldOpenInterest = 11,
    FieldAmount = 12,
    FieldAverage = 13,
    FieldBid1 = 14,
    FieldBidVolume1 = 15,
    FieldAsk1 = 16,
    FieldAskVolume1 = 17,
    FieldLastVolume = 36,
    FieldChange = 37,
    FieldChangePercent = 38,
    FieldOuterVolume = 46,
    FieldInnerVolume = 47,
    FieldState = 54,
};

enum class EFieldForm : quint8;

struct TFieldText {
    QString Text;
    int Flag = 0;  // 0 nothing compared; 1 above, 2 below, 3 equal to the reference
};

/// Current quotes of every known code, and their display texts. No query fails.
class TQuotePrices {
public:
    explicit TQuotePrices(const TCodeHandler& codes);
    const TCodeHandler& Codes() const { return codes_; }

    /// The code's record, valid for the whole run; nullptr for an unknown code.
    const TQuoteRecord* GetQuoteRecord(const TQuoteCode& code) const;
    /// The same record for those who write quotes.
    TQuoteRecord* GetRecordByIndex(int globalIndex);

    /// "--" when there is nothing to show.
    TFieldText GetFieldText(const TQuoteCode& code, int field) const;
    double GetFieldValue(const TQuoteCode& code, int field) const;
    QString GetNameText(const TQuoteCode& code) const { return GetFieldText(code, FieldName).Text; }

    /// Title of a column from the title file; "Unknown" above 200.
    QString GetFieldTitle(int field) const;
    /// Reads PriceTitleName.xml or .ini, and the fixed texts of PriceValue.ini.
    void LoadFieldFiles();

    /// Stores one pushed field; false for a field that the record has no place for.
    static bool StoreField(TQuoteRecord& record, int field, qint32 value);

private:
    void FollowTables() const;
    TFieldText QuoteText(const TQuoteRecord& quote, const TCodeItem& item, int field, EFieldForm form) const;

    const TCodeHandler& codes_;
    // A record belongs to its code for good, also when a new code table moves the code to another index.
    mutable std::deque<TQuoteRecord> records_;
    mutable QHash<TQuoteCode, TQuoteRecord*> byCode_;
    mutable std::vector<TQuoteRecord*> byIndex_;  // by global code index
    mutable int generation_ = -1;
    QHash<std::pair<TQuoteCode, int>, QString> fixedTexts_;
    std::vector<QString> titles_;  // empty without a title file
};

}  // namespace datacenter
