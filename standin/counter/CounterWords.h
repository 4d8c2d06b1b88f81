#pragma once

#include <QStringList>

#include "standin/counter/CounterBank.h"
#include "standin/counter/CounterBook.h"

/// What several kinds of trade servers say in the same words.
namespace standin {

QString BuySellWord(int side);
QString OpenCloseWord(int kind);
QString StateWord(char state);
/// Of the state in a client's filter.
QChar StateLetter(char state);

QString NumberText(double value);
QString MoneyText(double value);
QDate ReadDate(const QString& yyyymmdd);
QString DateText(const QDateTime& time);
QString TimeText(const QDateTime& time, ETimeForm form = ETimeForm::Plain);

/// "...成功", or "...失败：" and why.
QString Outcome(const QString& what, const QString& refusal);
/// Head, titles and rows; cells are joined by ";".
QString TableAnswer(const QString& titles, const QStringList& rows);
QString TransferTable(const TCounterBank& bank, const QString& user, const QString& from, const QString& to);
QString BillText(const TCounterBook& book, const QString& user, const QDate& from, const QDate& to);

/// The request has kind, user, old and new password; the kinds are numbered otherwise from server to server.
QString ChangePassword(const QStringList& fields, bool isTrading, TCounterBook& book, TCounterBank& bank);
QString Transfer(const QStringList& fields, TCounterBook& book, TCounterBank& bank);

/// An answer behind its length.
QByteArray LongAnswer(const QByteArray& body);
/// For TServerRules: changes the length that such an answer names.
void ChangeAnswerLength(QByteArray& answer, int difference);

}  // namespace standin
