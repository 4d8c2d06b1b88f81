#include "standin/counter/CounterWords.h"

#include <QtEndian>

namespace standin {

QString BuySellWord(int side) {
    return side == 1 ? QStringLiteral("买入") : QStringLiteral("卖出");
}

QString OpenCloseWord(int kind) {
    return QStringLiteral("开仓;平仓;指定平仓;平今仓").section(u';', kind - 1, kind - 1);
}

QString StateWord(char state) {
    switch (state) {
        case 'a':
            return QStringLiteral("已报");
        case 'b':
            return QStringLiteral("部撤");
        case 'c':
            return QStringLiteral("已成");
        case 'd':
            return QStringLiteral("已撤");
        case 'p':
            return QStringLiteral("部成");
        default:
            return QStringLiteral("废单");
    }
}

QChar StateLetter(char state) {
    switch (state) {
        case 'a':
            return u'8';
        case 'b':
            return u'3';
        case 'c':
            return u'A';
        case 'd':
            return u'4';
        case 'p':
            return u'9';
        default:
            return u'C';
    }
}

QString NumberText(double value) {
    return QString::number(value, 'g', 12);
}

QString MoneyText(double value) {
    return QString::number(value, 'f', 2);
}

QDate ReadDate(const QString& yyyymmdd) {
    return QDate::fromString(yyyymmdd, QStringLiteral("yyyyMMdd"));
}

QString DateText(const QDateTime& time) {
    return time.toString(QStringLiteral("yyyyMMdd"));
}

QString TimeText(const QDateTime& time, ETimeForm form) {
    return time.toString(form == ETimeForm::Plain ? QStringLiteral("HHmmss") : QStringLiteral("HH:mm:ss"));
}

QString Outcome(const QString& what, const QString& refusal) {
    return refusal.isEmpty() ? what + QStringLiteral("成功") : what + QStringLiteral("失败：") + refusal;
}

QString TableAnswer(const QString& titles, const QStringList& rows) {
    return QStringList{QStringLiteral("查询成功"), titles, rows.join(u'|')}.join(u'|');
}

QString TransferTable(const TCounterBank& bank, const QString& user, const QString& from, const QString& to) {
    QStringList rows;
    for (const TBankTransfer& transfer : bank.Transfers(user, ReadDate(from), ReadDate(to)))
        rows += QStringList{QString::number(transfer.No),
                            user,
                            QStringLiteral("已成功"),
                            transfer.IsDeposit ? QStringLiteral("银行转入") : QStringLiteral("转出到银行"),
                            MoneyText(double(transfer.Fen) / 100),
                            QStringLiteral("0.00"),
                            DateText(transfer.Time),
                            TimeText(transfer.Time),
                            transfer.Note.isEmpty() ? QStringLiteral("-") : transfer.Note,
                            QStringLiteral("已入帐")}
                    .join(u';');
    return TableAnswer(QStringLiteral("流水号;客户号;状态;操作;金额;手续费;日期;时间;系统信息;银行信息"),
                       rows);
}

QString BillText(const TCounterBook& book, const QString& user, const QDate& from, const QDate& to) {
    const TCounterFunds funds = book.Funds(user);
    const QString day = QStringLiteral("yyyyMMdd");
    QStringList lines{QStringLiteral("结算帐单"),
                      QStringLiteral("客户号：%1").arg(user),
                      QStringLiteral("日期：%1 - %2").arg(from.toString(day), to.toString(day)),
                      QStringLiteral("当前权益：%1").arg(MoneyText(funds.Equity())),
                      QStringLiteral("占用保证金：%1").arg(MoneyText(funds.Margin)),
                      QStringLiteral("手续费：%1").arg(MoneyText(funds.Fees)),
                      QString(),
                      QStringLiteral("成交明细")};
    for (const TCounterDeal& deal : book.Deals(user, from, to))
        lines += QStringLiteral("%1  %2  %3%4  价格 %5  数量 %6")
                     .arg(deal.Time.toString(QStringLiteral("yyyy-MM-dd hh:mm:ss")), deal.Code,
                          BuySellWord(deal.BuySell), OpenCloseWord(deal.OpenClose), NumberText(deal.Price))
                     .arg(deal.Quantity);
    return lines.join(QStringLiteral("\r\n")) + QStringLiteral("\r\n");
}

QString ChangePassword(const QStringList& fields, bool isTrading, TCounterBook& book, TCounterBank& bank) {
    const QString user = fields.value(2), old = fields.value(3), fresh = fields.value(4);
    const QString what = QStringLiteral("修改密码");
    if (isTrading ? !book.CheckPassword(user, old) : !bank.CheckPassword(user, old))
        return Outcome(what, QStringLiteral("原始密码不正确"));
    if (fresh.isEmpty()) return Outcome(what, QStringLiteral("新密码为空"));
    if (isTrading)
        book.SetPassword(user, fresh);
    else
        bank.SetPassword(user, fresh);
    return Outcome(what, {});
}

QString Transfer(const QStringList& fields, TCounterBook& book, TCounterBank& bank) {
    TBankTransfer transfer;
    transfer.User = fields.value(1);
    transfer.Fen = fields.value(4).toLongLong();
    transfer.IsDeposit = fields.value(5) == u'1';
    transfer.Note = fields.value(8);
    const QString number = fields.value(6);
    const TBankKeys keys{fields.value(3), number.size() == 1 ? number[0] : QChar(), fields.value(7)};
    return Outcome(QStringLiteral("转帐申请"), bank.Transfer(book, transfer, keys));
}

QByteArray LongAnswer(const QByteArray& body) {
    QByteArray length(4, '\0');
    qToBigEndian(qint32(body.size()), length.data());
    return length + body;
}

void ChangeAnswerLength(QByteArray& answer, int difference) {
    if (answer.size() >= 4)
        qToBigEndian(qFromBigEndian<qint32>(answer.constData()) + difference, answer.data());
}

}  // namespace standin
