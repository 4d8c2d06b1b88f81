#include "details/MinuteFeed.h"

#include "datacenter/LiveRecords.h"
#include "datacenter/SessionAxis.h"

namespace details {

using datacenter::TMinuteRecord;

namespace {

qint32 PriceOf(const TMinuteRecord& record, int field) {
    switch (field) {
        case 14:
            // Without a bid the distance is the price itself, cut to its 16 bits.
            return record.BidOffset == static_cast<qint16>(record.Last) ? 0 : record.Last - record.BidOffset;
        case 16:
            return record.Last + record.AskOffset;
        case 13:
            return record.Last + record.AverageOffset;
        default:
            return record.Last;
    }
}

}  // namespace

TMinuteFeed::TMinuteFeed(datacenter::TMarketServices& services, QObject* parent)
    : QObject(parent), services_(services) {}

void TMinuteFeed::Load(const datacenter::TQuoteCode& code) {
    if (code != code_) {
        rows_.clear();
        day_ = 0;
    }
    code_ = code;
    firstOfDay_ = 0;
    isLoaded_ = false;
    if (!services_.Codes.IsValidCode(code)) return;
    runsOverMidnight_ = datacenter::TSessionAxis(services_.Codes, code).RunsOverMidnight();
    const datacenter::TDaysToAsk days =
        datacenter::GetDaysToAsk(services_.Codes, code, services_.Center.GetCodeMarketTime(code));
    day_ = days.Day;
    nightBefore_ = days.NightBefore;
    Ask(nightBefore_.value_or(day_));
}

void TMinuteFeed::Ask(foundation::TSec1900 day) {
    asked_ = {0, static_cast<qint32>(day), 0};
    const datacenter::TDataID id{code_, datacenter::EPeriodKind::Minutes, 1};
    isRefused_ = services_.Center.RequestHisData(this, id, asked_) == datacenter::ERequestResult::Refused;
}

void TMinuteFeed::LoadIfRefused() {
    if (isRefused_ && !isLoaded_) Load(code_);
}

void TMinuteFeed::AppendRows(std::vector<TMinuteRow>& rows, std::span<const TMinuteRecord> records) {
    quint32 before = 0;
    for (const TMinuteRecord& record : records) {
        if (record.Time == 0 || record.Last == -1) continue;  // header and placeholder
        if (record.Volume >= before) rows.push_back({record, record.Volume - before});
        before = record.Volume;
    }
}

void TMinuteFeed::TakeAnswer(const datacenter::THisEventParam& answer) {
    if (answer.Requester != this || answer.Id.Code != code_ || answer.Request != asked_) return;
    const datacenter::THisData data = services_.Center.GetHisData(answer.Id, answer.Request);
    if (nightBefore_) {
        nightBefore_.reset();
        rows_.clear();
        AppendRows(rows_, data.Minutes);
        firstOfDay_ = rows_.size();
        Ask(day_);
        return;
    }
    rows_.resize(firstOfDay_);
    records_ = data.Minutes;
    AppendRows(rows_, records_);
    isLoaded_ = true;
    Q_EMIT Loaded();
}

void TMinuteFeed::TakeQuote(const datacenter::TDailyHQ& change) {
    if (!isLoaded_ || change.Code != code_) return;
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code_);
    if (!quote) return;
    const foundation::TSec1900 newest = records_.empty() ? 0 : records_.back().Time;
    const bool isNewDay =
        newest && foundation::Sec1900DayStart(quote->Time) > foundation::Sec1900DayStart(newest);
    if (isNewDay && (!runsOverMidnight_ || quote->Volume < records_.back().Volume)) {
        records_.clear();
        firstOfDay_ = rows_.size();
    }
    const datacenter::EMinuteChange changed = datacenter::WriteMinute(records_, *quote);
    if (changed == datacenter::EMinuteChange::None) return;
    const size_t count = records_.size();
    const TMinuteRecord& record = records_.back();
    const quint32 before = count > 1 ? records_[count - 2].Volume : 0;
    const TMinuteRow row{record, record.Volume > before ? record.Volume - before : 0};
    if (changed == datacenter::EMinuteChange::NewMinute || rows_.empty())
        rows_.push_back(row);
    else
        rows_.back() = row;
    Q_EMIT Traded();
}

pages::TDealText TMinuteRows::Cell(int row, int field) const {
    const TMinuteRow& minute = At(row);
    switch (field) {
        case 3:
            return {texts_.Time(minute.Record.Time), 3};
        case 36:
            return {texts_.Volume(minute.Volume)};
        case 11:
            return {texts_.Volume(minute.Record.OpenInterest)};
        default: {
            const qint32 price = PriceOf(minute.Record, field);
            return price ? texts_.Price(price) : pages::TDealText{QStringLiteral("0"), 2};
        }
    }
}

std::optional<double> TMinuteRows::Value(int row, int field) const {
    const TMinuteRow& minute = At(row);
    switch (field) {
        case 3:
            return minute.Record.Time;
        case 36:
            return minute.Volume;
        case 11:
            return minute.Record.OpenInterest;
        default:
            return PriceOf(minute.Record, field);
    }
}

int TMinuteRows::Group(int row) const {
    return static_cast<int>(At(row).Record.Time / 3600);
}

}  // namespace details
