#include "trading/OrderLine.h"

namespace trading {

namespace {

enum EField : int {
    CodeField = 1,
    QuantityField,
    PriceField,
    BuySellField,
    OpenCloseField,
    AccountField = 7,
    ModeField = 9
};

}  // namespace

QStringList TOrderLine::ToFields(const QString& password) const {
    return {QStringLiteral("1"),
            Order.Code,
            QString::number(Order.Quantity),
            Order.Price,
            QString::number(int(Order.BuySell)),
            QString::number(int(Order.OpenClose)),
            {},
            Order.Account,
            password,
            Mode};
}

TOrderLine TOrderLine::Read(const QString& line) {
    const QStringList fields = line.split(u'|');
    TOrderLine read{{}, fields.value(ModeField)};
    read.Order.Account = fields.value(AccountField);
    read.Order.Code = fields.value(CodeField);
    read.Order.BuySell = EBuySell(fields.value(BuySellField).toInt());
    read.Order.OpenClose = EOpenClose(fields.value(OpenCloseField).toInt());
    read.Order.Price = fields.value(PriceField);
    read.Order.Quantity = fields.value(QuantityField).toInt();
    return read;
}

}  // namespace trading
