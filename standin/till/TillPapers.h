#pragma once

#include "standin/counter/CounterBook.h"

/// The longer texts that Tillbrook's trade server hands out.
namespace standin {

/// The settlement of some days as rich text, its letters in GBK.
QByteArray TillBill(const TCounterBook& book, const QString& user, const QDate& from, const QDate& to);

/// The exchange guide: what is traded, and how.
QString TillGuide(const TCounterBook& book);

/// A gzip file with that content.
QByteArray PackGzip(const QByteArray& content);

}  // namespace standin
