#pragma once

#include "datacenter/DataCenter.h"

/// A data centre whose quotes are live as long as the test says. It sends nothing: the test writes the
/// quotes, which count as the newest ones.
class TLiveCenter : public datacenter::TQDataCenter {
public:
    bool Live = true;
    /// Who asks for fresh quotes is answered at once, or when the test calls what stands here.
    bool IsSlow = false;
    std::vector<std::function<void(bool fresh)>> Asked;

    bool IsLive(const datacenter::TQuoteCode&) const override { return Live; }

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
                       std::function<void(bool)> done) override {
        if (IsSlow) return Asked.push_back(done);
        QMetaObject::invokeMethod(
            receiver, [this, done] { done(Live); }, Qt::QueuedConnection);
    }
};
