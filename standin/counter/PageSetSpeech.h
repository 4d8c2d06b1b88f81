#pragma once

#include <QStringList>

#include "standin/counter/CounterBank.h"
#include "standin/counter/CounterBook.h"
#include "standin/counter/CounterDeliveries.h"
#include "standin/counter/CounterStops.h"

/// Requests and answers of the two servers that have their own page sets in the terminal: for market makers
/// and for forward contracts. Both refuse a request with the wrong number of fields.
namespace standin {

struct TCounterOffice {
    TCounterBook Book;
    TCounterBank Bank;
    TCounterStops Stops;
    TCounterDeliveries Deliveries;
};

/// `placed` gets the number of a new order.
QString AnswerMakerRequest(const QStringList& fields, TCounterOffice& office, int& placed);
QString AnswerForwardRequest(const QStringList& fields, TCounterOffice& office, int& placed);

}  // namespace standin
