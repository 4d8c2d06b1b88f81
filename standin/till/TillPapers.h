#pragma once

#include "standin/counter/CounterBook.h"

/// The longer texts that Tillbrook's trade server sends.
namespace standin {

/// The settlement bill for these days, as rich text in GBK.
QByteArray TillBill(const TCounterBook& book, const QString& user, const QDate& from, const QDate& to);

/// The exchange guide, which describes the codes and how they are traded.
QString TillGuide(const TCounterBook& book);

/// Compresses the content into the gzip format.
QByteArray PackGzip(const QByteArray& content);

}  // namespace standin
