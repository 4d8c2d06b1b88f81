#pragma once

#include <QColor>
#include <QString>

#include "tradeprog/order/Quotes.h"

/// What the price board shows of a quote: its fields have the numbers that Title.Dat holds.
namespace tradeprog::board {

enum EBoardField : quint16 { FieldName = 0, FieldCode = 1, FieldTime = 3, FieldCount = 201 };

inline constexpr QColor NameColor{165, 229, 255};  // names, codes, and codes without a quote

struct TFieldText {
    QString Text;
    QColor Color;
};

/// Empty for a number that is no field.
QString FieldTitle(int field);
/// "-" where the quote has nothing. Names and codes aren't part of a quote.
TFieldText FormatQuoteField(int field, const TClientQuote& quote);

}  // namespace tradeprog::board
