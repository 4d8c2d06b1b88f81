#pragma once

#include <QStringList>

#include "standin/counter/CounterBook.h"

/// Requests, answers and reports in the words of the three kinds of counters (0, 1, 2).
namespace standin {

/// The fields of a request that this kind of counter reads.
struct TCounterRequest {
    int Operation = -1;
    QString User;
    std::optional<QString> Password;  // nothing when the line has no place for one
    QStringList Fields;               // the whole line, field 0 being the operation

    QString Field(int place) const { return Fields.value(place); }
    int Number(int place) const { return Field(place).toInt(); }
};
TCounterRequest ReadCounterRequest(int type, const QStringList& fields);

/// Answers a request and changes the book. An order that was placed, cancelled or refused later is named in
/// `changed`, for its report.
QString AnswerCounterRequest(int type, const TCounterRequest& request, TCounterBook& book, int& changed);

/// The report of an order's present state; `deal` is the last one for 'p' and 'c'. Only the first kind names
/// a time.
QString CounterReport(int type, const TCounterOrder& order, int dealQuantity = 0, double dealPrice = 0,
                      ETimeForm times = ETimeForm::Plain);

/// A quote as the counters push it.
QString CounterQuote(const TCounterCode& code);

}  // namespace standin
