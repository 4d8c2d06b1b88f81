#include "standin/counter/CounterBank.h"

#include <algorithm>

#include "standin/counter/CounterBook.h"

namespace standin {

namespace {

constexpr qint64 BeginBalance = 50'000'000;  // fen
constexpr quint32 PasswordC1 = 500000, PasswordC2 = 12345;
constexpr int SeedDigits = 6, ByteDigits = 3;

}  // namespace

QByteArray ReadPasswordField(const QString& digits) {
    const quint32 seed = digits.left(SeedDigits).toUInt();
    quint32 key = seed;
    QByteArray password;
    for (qsizetype at = SeedDigits; at + ByteDigits <= digits.size(); at += ByteDigits) {
        const quint32 byte = digits.mid(at, ByteDigits).toUInt() & 0xff;
        password += char(byte ^ (key >> 8 & 0xff));
        key = (key + byte) * (seed + PasswordC1) + PasswordC2;
    }
    return password;
}

bool TCounterBank::CheckPassword(const QString& user, const QString& password) const {
    const auto own = passwords_.find(user);
    return password == (own == passwords_.end() ? QStringLiteral("123456") : own->second);
}

qint64 TCounterBank::Balance(const QString& user) const {
    qint64 balance = BeginBalance;
    for (const TBankTransfer& transfer : transfers_)
        if (transfer.User == user) balance += transfer.IsDeposit ? -transfer.Fen : transfer.Fen;
    return balance;
}

QString TCounterBank::Transfer(TCounterBook& book, TBankTransfer transfer, const TBankKeys& keys) {
    if (!CheckPassword(transfer.User, keys.FundPassword)) return QStringLiteral("资金密码错误");
    if (keys.Bank < u'1' || keys.Bank > u'5') return QStringLiteral("没有该银行");
    if (keys.Bank == u'4' && ReadPasswordField(keys.BankPassword) != "654321")
        return QStringLiteral("银行密码错误");
    if (transfer.Fen <= 0) return QStringLiteral("金额不正确");
    const double yuan = double(transfer.Fen) / 100;
    if (transfer.IsDeposit ? transfer.Fen > Balance(transfer.User)
                           : yuan > book.Funds(transfer.User).Withdrawable())
        return transfer.IsDeposit ? QStringLiteral("银行余额不足") : QStringLiteral("可取资金不足");
    book.MoveMoney(transfer.User, transfer.IsDeposit ? yuan : -yuan);
    transfer.No = int(transfers_.size()) + 1;
    transfer.Time = CounterNow();
    transfers_.push_back(std::move(transfer));
    return {};
}

std::vector<TBankTransfer> TCounterBank::Transfers(const QString& user, const QDate& from,
                                                   const QDate& to) const {
    std::vector<TBankTransfer> list;
    std::copy_if(
        transfers_.rbegin(), transfers_.rend(), std::back_inserter(list), [&](const TBankTransfer& transfer) {
            return transfer.User == user && transfer.Time.date() >= from && transfer.Time.date() <= to;
        });
    return list;
}

}  // namespace standin
