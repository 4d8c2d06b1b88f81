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

/// The passwords and the bank that the user enters on a bank page.
struct TBankKeys {
    QString FundPassword;
    QChar Bank;
    QString BankPassword;  // encoded, as in the request: see `ReadPasswordField`
};

/// The users' bank accounts, and transfers between them and the exchange. Each account starts with 500,000
/// yuan and the fund-transfer password 123456. Bank 4 also requires the bank password 654321.
class TCounterBank {
public:
    bool CheckPassword(const QString& user, const QString& password) const;
    void SetPassword(const QString& user, const QString& password) { passwords_[user] = password; }

    /// Returns an empty text if the money was transferred, otherwise the reason for the refusal.
    QString Transfer(TCounterBook& book, TBankTransfer transfer, const TBankKeys& keys);
    /// The newest first.
    std::vector<TBankTransfer> Transfers(const QString& user, const QDate& from, const QDate& to) const;
    qint64 Balance(const QString& user) const;

private:
    std::map<QString, QString> passwords_;
    std::vector<TBankTransfer> transfers_;
};

/// Decodes a password that is sent as digits: a seed of six digits, then three for each byte.
QByteArray ReadPasswordField(const QString& digits);

}  // namespace standin
