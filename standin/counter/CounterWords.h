#pragma once

#include <QStringList>

#include "standin/counter/CounterBank.h"
#include "standin/counter/CounterBook.h"

/// Texts that several kinds of trade servers have in common.
namespace standin {

QString BuySellWord(int side);
QString OpenCloseWord(int kind);
QString StateWord(char state);
/// The letter for this state in a client's filter of orders.
QChar StateLetter(char state);

QString NumberText(double value);
QString MoneyText(double value);
QDate ReadDate(const QString& yyyymmdd);
QString DateText(const QDateTime& time);
QString TimeText(const QDateTime& time, ETimeForm form = ETimeForm::Plain);

/// The result of an action: "...成功", or "...失败：" with the reason.
QString Outcome(const QString& what, const QString& refusal);
/// An answer with a table: a head, the titles and the rows. Cells are joined with ";".
QString TableAnswer(const QString& titles, const QStringList& rows);
QString TransferTable(const TCounterBank& bank, const QString& user, const QString& from, const QString& to);
QString BillText(const TCounterBook& book, const QString& user, const QDate& from, const QDate& to);

/// The request has the kind of password, the user, the old and the new password. The numbers of the kinds
/// differ between the servers.
QString ChangePassword(const QStringList& fields, bool isTrading, TCounterBook& book, TCounterBank& bank);
QString Transfer(const QStringList& fields, TCounterBook& book, TCounterBank& bank);

/// Puts its length in front of an answer.
QByteArray LongAnswer(const QByteArray& body);
/// For `TServerRules::ChangeLength`: changes the length in front of such an answer.
void ChangeAnswerLength(QByteArray& answer, int difference);

}  // namespace standin
