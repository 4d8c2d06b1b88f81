#pragma once

#include <QStringList>

#include "standin/counter/CounterBook.h"

/// Requests, answers and reports in the formats of the three kinds of counters (0, 1, 2).
namespace standin {

/// A request line, split into its fields.
struct TCounterRequest {
    int Operation = -1;
    QString User;
    std::optional<QString> Password;  // none if the operation has no field for it
    QStringList Fields;               // the whole line; field 0 is the operation

    QString Field(int place) const { return Fields.value(place); }
    int Number(int place) const { return Field(place).toInt(); }
};
TCounterRequest ReadCounterRequest(int type, const QStringList& fields);

/// Answers a request and changes the book. `changed` gets the number of an order that was placed, cancelled
/// or rejected, so that it can be reported.
QString AnswerCounterRequest(int type, const TCounterRequest& request, TCounterBook& book, int& changed);

/// The report of an order's current state. For the states 'p' and 'c', the last two arguments describe the
/// newest deal. Only counters of kind 0 include a time.
QString CounterReport(int type, const TCounterOrder& order, int dealQuantity = 0, double dealPrice = 0,
                      ETimeForm times = ETimeForm::Plain);

/// A quote in the format in which counters push it.
QString CounterQuote(const TCounterCode& code);

}  // namespace standin
