#pragma once

#include "standin/MarketFormula.h"

/// What the quote servers answer to requests for history and news.
namespace standin {

struct TAnswer {
    qint32 Position = 0;
    QByteArray Records;
};

/// `start` counts for ticks and minutes alone, and -1 asks for the newest.
TAnswer AnswerHistory(const TMarketFormula& code, datacenter::EPeriodKind kind,
                      const datacenter::THisRequest& request, qint32 start, TSec1900 now);

/// 120 titles of each category 0 to 24, and of all together for -1.
TAnswer AnswerNews(qint32 category, const datacenter::THisRequest& request, TSec1900 now);

}  // namespace standin
