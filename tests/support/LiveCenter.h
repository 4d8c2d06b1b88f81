#pragma once

#include "datacenter/DataCenter.h"

/// A data centre without connections. The test writes the quotes, and decides by `Live` and `Current` whether
/// they count as live and up to date.
class TLiveCenter : public datacenter::TQDataCenter {
public:
    bool Live = true, Current = true;

    bool IsLive(const datacenter::TQuoteCode&) const override { return Live; }
    bool IsCurrent(const datacenter::TQuoteCode&) const override { return Current; }

    datacenter::ERequestResult RequestHisData(QObject*, const datacenter::TDataID&,
                                              const datacenter::THisRequest&, qint32) override {
        return datacenter::ERequestResult::Refused;
    }
    datacenter::THisData GetHisData(const datacenter::TDataID&,
                                    const datacenter::THisRequest&) const override {
        return {};
    }
    foundation::TSec1900 GetLastTradeDay(const datacenter::TQuoteCode&) const override { return 0; }
    foundation::TDateTime GetQuoteTime(const datacenter::TQuoteCode&, bool) const override { return 0; }
    void RequestNews(QObject*, qint32, const datacenter::THisRequest&) override {}
    foundation::TSec1900 GetCodeServerTime(const datacenter::TQuoteCode&) const override { return 0; }
    foundation::TSec1900 GetCodeMarketTime(const datacenter::TQuoteCode&) const override { return 0; }
    void Subscribe(const std::vector<datacenter::TQuoteCode>&) override {}
    void RefreshQuotes(const std::vector<datacenter::TQuoteCode>&, QObject* receiver,
                       std::function<void()> done) override {
        QMetaObject::invokeMethod(receiver, done, Qt::QueuedConnection);
    }
};
