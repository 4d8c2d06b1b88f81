#pragma once

#include "standin/MarketFormula.h"

/// The answers of the quote servers to requests for history and news.
namespace standin {

struct TAnswer {
    qint32 Position = 0;
    QByteArray Records;
};

/// `start` is only used for ticks and minutes; -1 asks for the newest.
TAnswer AnswerHistory(const TMarketFormula& code, datacenter::EPeriodKind kind,
                      const datacenter::THisRequest& request, qint32 start, TSec1900 now);

/// Returns some of the 120 titles kept for each category from 0 to 24, or for all categories together (-1).
TAnswer AnswerNews(qint32 category, const datacenter::THisRequest& request, TSec1900 now);

}  // namespace standin
