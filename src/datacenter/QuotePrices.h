#pragma once

#include <QString>

#include <deque>
#include <utility>
#include <vector>

#include "datacenter/CodeHandler.h"

namespace datacenter {

/// Numbers of the quote fields that are used by name. FieldTable.cpp has the full list with titles.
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
    FieldAskVolume5 = 33,  // the last field of the order book, where prices are even and volumes odd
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
    int Flag = 0;  // 0 not compared; 1 above, 2 below, 3 equal to the reference
};

/// The present quotes of all known codes, and their texts for display.
class TQuotePrices {
public:
    explicit TQuotePrices(const TCodeHandler& codes);
    const TCodeHandler& Codes() const { return codes_; }

    /// The quote record of the code, which stays valid as long as the program runs; nullptr if unknown.
    const TQuoteRecord* GetQuoteRecord(const TQuoteCode& code) const;
    /// The same record, for writing.
    TQuoteRecord* GetRecordByIndex(int globalIndex);

    /// The text of a field; "--" if there is nothing to show.
    TFieldText GetFieldText(const TQuoteCode& code, int field) const;
    double GetFieldValue(const TQuoteCode& code, int field) const;
    QString GetNameText(const TQuoteCode& code) const { return GetFieldText(code, FieldName).Text; }

    /// The title of a column, from the title file if there is one; "Unknown" above 200.
    QString GetFieldTitle(int field) const;
    /// Reads the titles from PriceTitleName.xml or .ini, and the fixed texts from PriceValue.ini.
    void LoadFieldFiles();

    /// Stores one pushed field. Returns false if the record has no such field.
    static bool StoreField(TQuoteRecord& record, int field, qint32 value);

private:
    void FollowTables() const;
    TFieldText QuoteText(const TQuoteRecord& quote, const TCodeItem& item, int field, EFieldForm form) const;

    const TCodeHandler& codes_;
    // Each record always belongs to the same code, even if a new code table gives the code another index.
    mutable std::deque<TQuoteRecord> records_;
    mutable QHash<TQuoteCode, TQuoteRecord*> byCode_;
    mutable std::vector<TQuoteRecord*> byIndex_;  // by global code index
    mutable int generation_ = -1;
    QHash<std::pair<TQuoteCode, int>, QString> fixedTexts_;
    std::vector<QString> titles_;  // empty without a title file
};

}  // namespace datacenter
