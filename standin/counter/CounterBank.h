#pragma once

#include <QDateTime>

#include <map>
#include <vector>

namespace standin {

class TCounterBook;

struct TBankTransfer {
    int No = 0;
    QString User;
    bool IsDeposit = true;  // from the bank to the exchange
    qint64 Fen = 0;
    QString Note;
    QDateTime Time;
};

/// What the user of a bank page sends along.
struct TBankKeys {
    QString FundPassword;
    QChar Bank;
    QString BankPassword;  // as the line has it
};

/// The users' bank accounts, and the way between them and the exchange. Everybody begins with 500,000 yuan
/// and the fund-transfer password 123456. Bank 4 wants a password of its own too: 654321.
class TCounterBank {
public:
    bool CheckPassword(const QString& user, const QString& password) const;
    void SetPassword(const QString& user, const QString& password) { passwords_[user] = password; }

    /// Empty when the money has moved, else why not.
    QString Transfer(TCounterBook& book, TBankTransfer transfer, const TBankKeys& keys);
    /// The newest first.
    std::vector<TBankTransfer> Transfers(const QString& user, const QDate& from, const QDate& to) const;
    qint64 Balance(const QString& user) const;

private:
    std::map<QString, QString> passwords_;
    std::vector<TBankTransfer> transfers_;
};

/// The password that a digit field holds: six digits of a seed, then three for each byte.
QByteArray ReadPasswordField(const QString& digits);

}  // namespace standin
