#pragma once

#include <QColor>
#include <QString>

#include "tradeprog/order/Quotes.h"

/// The texts in the cells of the price board. The fields have the numbers that Title.Dat contains.
namespace tradeprog::board {

enum EBoardField : quint16 { FieldName = 0, FieldCode = 1, FieldTime = 3, FieldCount = 201 };

inline constexpr QColor NameColor{165, 229, 255};  // for names, codes, and the cells of codes without a quote

struct TFieldText {
    QString Text;
    QColor Color;
};

/// Empty if there is no field with this number.
QString FieldTitle(int field);
/// "-" if the quote has no value. Not for names and codes, which aren't part of a quote.
TFieldText FormatQuoteField(int field, const TClientQuote& quote);

}  // namespace tradeprog::board
