#include "standin/till/TillPapers.h"

#include <zlib.h>
#include <QtEndian>

#include "foundation/Texts.h"
#include "platform/Gbk.h"
#include "standin/counter/CounterWords.h"

namespace standin {

namespace {

QByteArray RichText(const QString& text) {
    QByteArray rich;
    for (const char byte : platform::ToGbk(text)) {
        if (byte == '\t')
            rich += "\\tab ";
        else if (byte == '\\' || byte == '{' || byte == '}')
            rich += QByteArray("\\") + byte;
        else if (static_cast<unsigned char>(byte) < 0x80)
            rich += byte;
        else
            rich += "\\'" + QByteArray(1, byte).toHex();
    }
    return rich;
}

}  // namespace

QByteArray TillBill(const TCounterBook& book, const QString& user, const QDate& from, const QDate& to) {
    const auto money = [](double value) { return foundation::FixedText(value, 2); };
    const TCounterFunds funds = book.Funds(user);
    const QString format = QStringLiteral("yyyy-MM-dd");
    QByteArray bill =
        "{\\rtf1\\ansi\\ansicpg936\\deff0{\\fonttbl{\\f0\\fnil\\fcharset134 SimSun;}}"
        "{\\colortbl;\\red192\\green0\\blue0;\\red0\\green112\\blue0;}\\f0\\fs18\r\n";
    bill += "{\\b\\fs28 " + RichText(QStringLiteral("交易结算单")) + "}\\par\r\n";
    bill += RichText(QStringLiteral("客户号：%1\t日期：%2 至 %3")
                         .arg(user, from.toString(format), to.toString(format))) +
            "\\par\\par\r\n{\\b " + RichText(QStringLiteral("资金状况")) + "}\\par\r\n";
    const std::pair<QString, double> rows[] = {
        {QStringLiteral("期初权益"), funds.Begin},       {QStringLiteral("出入金"), funds.Moved},
        {QStringLiteral("转让盈亏"), funds.Closed},      {QStringLiteral("浮动盈亏"), funds.Floating},
        {QStringLiteral("手续费"), funds.Fees},          {QStringLiteral("保证金"), funds.Margin},
        {QStringLiteral("可用资金"), funds.Available()},
    };
    for (const auto& [name, value] : rows)
        bill += RichText(name + u'\t' + money(value)) + "\\par\r\n";

    bill += "\\par\r\n{\\b " + RichText(QStringLiteral("成交明细")) + "}\\par\r\n";
    const std::vector<TCounterDeal> deals = book.Deals(user, from, to);
    if (deals.empty()) bill += RichText(QStringLiteral("没有成交")) + "\\par\r\n";
    for (const TCounterDeal& deal : deals) {
        const TCounterCode* const code = book.FindCode(deal.Code);
        bill +=
            RichText(deal.Time.toString(QStringLiteral("yyyy-MM-dd HH:mm:ss")) + u'\t' + deal.Code + u'\t') +
            (deal.BuySell == 1 ? "{\\cf1 " : "{\\cf2 ") + RichText(BuySellWord(deal.BuySell)) + '}' +
            RichText(u'\t' + foundation::FixedText(deal.Price, code ? code->Decimals : 2) + u'\t' +
                     QString::number(deal.Quantity)) +
            "\\par\r\n";
    }
    return bill + '}';
}

QString TillGuide(const TCounterBook& book) {
    QStringList lines{
        QStringLiteral("交易所指南"),
        QString(),
        QStringLiteral("一、每个合约的价格按最小变动价位报出，超出当日涨跌停板的委托无效。"),
        QStringLiteral("二、订货时按成交金额的十分之一占用保证金，转让后退还。"),
        QStringLiteral("三、没有成交的委托可以撤单，部分成交的委托撤去其余数量。"),
        QString(),
        QStringLiteral("合约\t名称\t最小变动价位"),
    };
    for (const TCounterCode& code : book.Codes())
        lines += code.Code + u'\t' + code.Name + u'\t' + foundation::FixedText(code.Step, code.Decimals);
    return lines.join(QStringLiteral("\r\n")) + QStringLiteral("\r\n");
}

QByteArray PackGzip(const QByteArray& content) {
    // Parts of the qCompress format around the compressed data.
    constexpr qsizetype LengthAndHeader = 6, Checksum = 4;
    const QByteArray packed = qCompress(content);
    QByteArray end(8, '\0');
    qToLittleEndian(
        quint32(crc32(0, reinterpret_cast<const Bytef*>(content.constData()), uInt(content.size()))),
        end.data());
    qToLittleEndian(quint32(content.size()), end.data() + 4);
    return QByteArray("\x1f\x8b\x08\0\0\0\0\0\0\x03", 10) +
           packed.sliced(LengthAndHeader, packed.size() - LengthAndHeader - Checksum) + end;
}

}  // namespace standin
