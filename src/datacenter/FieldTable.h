#pragma once

#include <QString>

#include "datacenter/Records.h"

/// The quote fields by number: title, format, and place in the quote record.
namespace datacenter {

constexpr int FieldTitleCount = 201;

enum class EFieldForm : quint8 {
    None,  // no value
    Name,  // names from the code table
    TradingCode,
    NumericCode,
    Time,
    Price,
    ComparedPrice,  // with a flag: above or below the previous settlement
    Count,
    Change,  // difference from a reference, with an arrow
    ChangePercent,
    Percent,
    Whole,       // a whole number computed from several fields
    BothPrices,  // bid and ask in one text
    BothVolumes,
};

EFieldForm GetFieldForm(int field);
/// The title of a field; empty without one.
QString GetBuiltInTitle(int field);

/// Calls `visit` with the member of the record that belongs to a field number. Returns false if there is
/// none.
template <typename TRecord, typename TVisit>
bool VisitField(TRecord& record, int field, TVisit&& visit) {
    // Each level has four field numbers: bid price, bid volume, ask price, ask volume.
    const auto visitLevel = [&](int offset, int firstLevel) {
        auto& level = (offset & 2 ? record.Ask : record.Bid)[static_cast<size_t>(firstLevel + offset / 4)];
        if (offset & 1)
            visit(level.Volume);
        else
            visit(level.Price);
        return true;
    };
    if (field >= 14 && field <= 33) return visitLevel(field - 14, 0);
    if (field >= 176 && field <= 194) return visitLevel(field - 176, 5);

    switch (field) {
        case 3:
            visit(record.Time);
            break;
        case 4:
            visit(record.PrevClose);
            break;
        case 5:
            visit(record.Open);
            break;
        case 6:
            visit(record.PrevSettlement);
            break;
        case 7:
            visit(record.High);
            break;
        case 8:
            visit(record.Low);
            break;
        case 9:
            visit(record.Last);
            break;
        case 10:
            visit(record.Volume);
            break;
        case 11:
            visit(record.OpenInterest);
            break;
        case 12:
            visit(record.Amount);
            break;
        case 13:
            visit(record.Average);
            break;
        case 34:
            visit(record.LimitUp);
            break;
        case 35:
            visit(record.LimitDown);
            break;
        case 36:
            visit(record.LastVolume);
            break;
        case 46:
            visit(record.OuterVolume);
            break;
        case 47:
            visit(record.InnerVolume);
            break;
        case 48:
            visit(record.PrevOpenInterest);
            break;
        case 54:
            visit(record.State);
            break;
        case 63:
            visit(record.TurnoverBase1);
            break;
        case 64:
            visit(record.TurnoverBase2);
            break;
        default:
            return false;
    }
    return true;
}

}  // namespace datacenter
