#include "intraday/page/DailyView.h"

#include <QRegularExpression>

#include "datacenter/SessionAxis.h"
#include "foundation/Files.h"
#include "foundation/Texts.h"
#include "intraday/ChartTexts.h"
#include "intraday/page/IndicatorSet.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"

namespace intraday {

using datacenter::TKLineBar;
using datacenter::TQuoteCode;
using datacenter::TQuoteRecord;
using foundation::TSec1900;
using EType = TDailySubGraphic::EType;

TDailyView::TDailyView(datacenter::TMarketServices& services, TDailyChart& chart)
    : services_(services), chart_(chart), days_(services), comparedDays_(services) {}

void TDailyView::SetGroups(std::vector<TPaneGroup> groups, const QString& name) {
    EndCompare();
    chart_.Panes.clear();
    groups_ = std::move(groups);
    groupName_.clear();
    if (groups_.empty()) return;
    UsePanes(HasGroup(name) ? name : groups_.front().Name);
}

bool TDailyView::HasGroup(const QString& name) const {
    return std::any_of(groups_.begin(), groups_.end(),
                       [&](const TPaneGroup& group) { return group.Name == name; });
}

void TDailyView::UsePanes(const QString& name) {
    groupName_ = name;
    chart_.Panes.clear();
    for (const TPaneGroup& group : groups_) {
        if (group.Name != name) continue;
        for (const auto& pane : group.Panes)
            chart_.Panes.push_back(pane.get());
    }
    ApplyMarket();
    ApplyBasePrice();
    Update(0, 0);
}

bool TDailyView::SwitchGroup(const QString& name) {
    if (!HasGroup(name) || name == groupName_) return false;
    const TQuoteCode compared = comparedCode_;
    EndCompare();
    UsePanes(name);
    if (!compared.IsEmpty()) StartCompare(compared);
    return true;
}

QStringList TDailyView::LowerIndicators() const {
    QStringList captions;
    if (allowedLower_.size() == 1 || IsReduced()) return captions;
    for (const TDailySubGraphic* pane : chart_.Panes) {
        const bool isAllowed = allowedLower_.isEmpty() || allowedLower_.contains(pane->Caption);
        if (pane->Type == EType::Lower && isAllowed) captions += pane->Caption;
    }
    return captions;
}

void TDailyView::ChooseLowerIndicator(const QString& caption) {
    chosenLower_ = caption;
    ShowLowerIndicator();
}

void TDailyView::ShowLowerIndicator() {
    TDailySubGraphic* wanted = chart_.Find(allowedLower_.size() == 1 ? allowedLower_.front()
                                           : IsReduced()             ? Text(daily::VolumePane)
                                                                     : chosenLower_);
    if (!wanted || wanted->Type != EType::Lower || wanted->Visible) return;
    for (TDailySubGraphic* pane : chart_.Panes) {
        if (pane->Type == EType::Lower) pane->Visible = pane == wanted;
    }
    UpdateLines(*wanted, 0, 0);
    chart_.MarkForRepaint(controls::ERepaint::Everything);
}

bool TDailyView::Has(const QString& name) const {
    return chart_.Find(name) ||
           std::ranges::any_of(chart_.Panes, [&](const auto* pane) { return pane->Find(name) != nullptr; });
}

bool TDailyView::IsShown(const QString& name) const {
    if (const TDailySubGraphic* pane = chart_.Find(name)) return pane->Visible;
    for (const TDailySubGraphic* pane : chart_.Panes) {
        if (const TDailySeries* series = pane->Find(name)) return series->Visible;
    }
    return false;
}

void TDailyView::Toggle(const QString& name) {
    const bool shown = !IsShown(name);
    if (shown)
        hidden_.removeAll(name);
    else
        hidden_ += name;
    Show(name, shown);
}

void TDailyView::SetHidden(const QStringList& names) {
    hidden_ = names;
    ApplyMarket();
}

void TDailyView::Show(const QString& name, bool shown) {
    if (TDailySubGraphic* pane = chart_.Find(name)) {
        pane->Visible = shown;
        UpdateLines(*pane, 0, 0);
    } else {
        for (TDailySubGraphic* one : chart_.Panes) {
            for (const TDailySubGraphic* each : {one, one->Overlay.get()}) {
                if (TDailySeries* series = each ? each->Find(name) : nullptr) series->Visible = shown;
            }
        }
    }
    chart_.MarkForRepaint(controls::ERepaint::Everything);
}

void TDailyView::PrepareCode(TDailyChart::TCode& shown, const TQuoteCode& code) const {
    shown.Title = services_.Prices.GetNameText(code);
    shown.PriceDecimals = services_.Codes.GetPriceDecimals(code);
    shown.VolumeDecimals = services_.Codes.GetVolumeDecimals(code);
    shown.Minutes.Clear();
    shown.Minutes.IsSpread = code.Market == datacenter::ArbitrageMarket;
}

void TDailyView::ShowCode(const TQuoteCode& code, TSec1900 day, bool ask) {
    if (!services_.Codes.IsValidCode(code)) return;
    if (code != code_) {
        customPrice_.reset();
        if (basePrice_ == EBasePrice::Custom) basePrice_ = EBasePrice::Settlement;
    }
    code_ = code;
    PrepareCode(chart_.Main, code);
    chart_.Sessions = datacenter::TSessionAxis(services_.Codes, code).Sessions();
    chart_.Ladder.clear();
    days_.Start(code, day, ask);
    chart_.ShowDate = !days_.IsLive();
    if (Compares()) comparedDays_.Start(comparedCode_, day, ask);
    UpdateTimeShift();
    ApplyMarket();
    if (chart_.ValueCount() == 0) chart_.ResetScales();
    if (TDailySubGraphic* price = chart_.PricePane()) {
        // Until the first minute is there, the scale shows the prices that are allowed today.
        const TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code);
        const double middle = quote ? quote->PrevSettlement : 0;
        price->Left.Max = quote && quote->LimitUp ? quote->LimitUp : middle + 200;
        price->Left.Min = quote && quote->LimitDown ? quote->LimitDown : middle - 200;
    }
    ApplyBasePrice();
    Update(0, 0);
    chart_.SetCrosshairShown(false);
}

void TDailyView::ShowAgain(bool ask) {
    const int days = days_.Count();
    ShowCode(code_, IsHistory() ? ShownDay() : 0, ask);
    while (days_.Count() < days && AddDay()) {
    }
}

void TDailyView::StepDay(int direction) {
    if (code_.IsEmpty()) return;
    datacenter::TProductTradeTime times;
    services_.Codes.GetProductTradeTime(code_, times);
    const TSec1900 day = datacenter::StepTradingDay(times, ShownDay(), direction);
    ShowCode(code_, day >= CurrentDay() ? 0 : day);
}

bool TDailyView::AddDay() {
    if (Compares() || code_.Market >= datacenter::ArbitrageMarket || !days_.AddDay()) return false;
    ApplyMarket();
    Update(0, 0);
    return true;
}

bool TDailyView::RemoveDay() {
    if (!days_.RemoveDay()) return false;
    ApplyMarket();
    Update(0, 0);
    return true;
}

void TDailyView::StartCompare(const TQuoteCode& code) {
    if (!services_.Codes.IsValidCode(code) || chart_.Panes.empty() || code_.IsEmpty()) return;
    while (days_.RemoveDay()) {
    }
    chart_.CompareShown = false;
    comparedCode_ = code;
    comparedCustomPrice_.reset();
    PrepareCode(chart_.Compared, code);
    comparedDays_.Start(code, days_.IsLive() ? 0 : ShownDay());
    ApplyMarket();
    for (TDailySubGraphic* pane : chart_.Panes)
        pane->Overlay = pane->CloneEmpty();
    UpdateTimeShift();
    ApplyBasePrice();
    Update(0, 0);
}

void TDailyView::EndCompare() {
    if (!Compares()) return;
    comparedCode_ = {};
    comparedDays_.Clear();
    comparedMinutes_.Clear();
    chart_.Compared = {};
    chart_.CompareShown = false;
    for (TDailySubGraphic* pane : chart_.Panes)
        pane->Overlay.reset();
    UpdateTimeShift();
    ApplyMarket();
    Update(0, 0);
}

void TDailyView::ApplyMarket() {
    options_.clear();
    if (chart_.Panes.empty() || code_.IsEmpty()) return;
    const TIndicatorSet set;
    const auto isListed = [&](daily::EText name) { return set.HasKey(Text(name), code_.Market); };
    const auto isLeftOut = [&](daily::EText name) {
        return name == daily::AveragesPane ? IsReduced()
                                           : name == daily::AveragePrice && isListed(daily::SmoothLine);
    };
    for (const auto name : {daily::TendencyPane, daily::AveragesPane, daily::AveragePrice, daily::SmoothLine,
                            daily::OpenInterest}) {
        const bool isOffered = isListed(name) && !isLeftOut(name) && Has(Text(name));
        if (isOffered) options_ += name;
        const bool isWanted = isOffered && !hidden_.contains(Text(name));
        if (IsShown(Text(name)) != isWanted) Show(Text(name), isWanted);
    }
    for (const auto name : {daily::BidPrice, daily::AskPrice})
        if (Has(Text(name))) options_ += name;
    for (const QString& name : hidden_)
        if (IsShown(name)) Show(name, false);
    chart_.ShowValueTexts = !isListed(daily::HideValueTexts);
    allowedLower_ = set.LowerIndicators();
    ShowLowerIndicator();
}

std::optional<double> TDailyView::ReferenceOf(const TQuoteCode& code, const TShownDays& days,
                                              std::optional<double> custom) const {
    if (basePrice_ == EBasePrice::Custom && custom) return custom;
    const TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code);
    const auto priceOf = [&](int field, const auto* record, auto price) {
        const bool isThere = record && services_.Codes.HasPrice(code, field, record->*price);
        return isThere ? std::optional<double>(record->*price) : std::nullopt;
    };
    // Quotes only have today's prices.
    const bool isLive = days.IsLive();
    std::optional<double> price;
    if (basePrice_ == EBasePrice::Open)
        price = isLive ? priceOf(datacenter::FieldOpen, quote, &TQuoteRecord::Open)
                       : priceOf(datacenter::FieldOpen, days.DayBar(0), &TKLineBar::Open);
    if (basePrice_ == EBasePrice::Close)
        price = isLive ? priceOf(datacenter::FieldPrevClose, quote, &TQuoteRecord::PrevClose)
                       : priceOf(datacenter::FieldPrevClose, days.DayBar(1), &TKLineBar::Close);
    if (price) return price;
    // The settlement price before an earlier day came with its minutes.
    const std::optional<double> settlement =
        priceOf(datacenter::FieldPrevSettlement, quote, &TQuoteRecord::PrevSettlement);
    if (isLive && settlement) return settlement;
    if (days.HeaderPrice() > 0) return days.HeaderPrice();
    return settlement;
}

void TDailyView::ApplyBasePrice() {
    TDailySubGraphic* price = chart_.PricePane();
    if (!price || code_.IsEmpty()) return;
    price->RefPrice = ReferenceOf(code_, days_, customPrice_);
    price->CountsZero = chart_.Main.Minutes.IsSpread;
    if (!price->Overlay) return;
    price->Overlay->RefPrice = ReferenceOf(comparedCode_, comparedDays_, comparedCustomPrice_);
    price->Overlay->CountsZero = chart_.Compared.Minutes.IsSpread;
}

void TDailyView::SetBasePrice(EBasePrice kind, double custom) {
    basePrice_ = kind;
    if (kind == EBasePrice::Custom) (chart_.CompareShown ? comparedCustomPrice_ : customPrice_) = custom;
    ApplyBasePrice();
    chart_.MarkForRepaint(controls::ERepaint::Everything);
}

double TDailyView::ReferenceAt(int minute) const {
    const qint32 earlier = basePrice_ == EBasePrice::Custom ? 0 : days_.EarlierHeaderPrice(minute);
    return earlier > 0 ? earlier : chart_.PricePane()->RefPrice.value_or(0);
}

void TDailyView::SetLocalTime(bool on) {
    localTime_ = on;
    UpdateTimeShift();
    chart_.MarkForRepaint(controls::ERepaint::Everything);
}

void TDailyView::UpdateTimeShift() {
    chart_.TimeShift = localTime_ || Compares() ? services_.Codes.BeijingShift(code_) : 0;
}

bool TDailyView::TakeHistory(const datacenter::THisEventParam& answer) {
    const int main = days_.TakeHistory(answer), compared = comparedDays_.TakeHistory(answer);
    if (main < 0 && compared < 0) return false;
    ApplyBasePrice();
    Update(0, 0);
    return true;
}

TDailyView::EChange TDailyView::TakeNotice(const datacenter::TDailyHQ& notice) {
    const bool isMain = notice.Code == code_, isCompared = Compares() && notice.Code == comparedCode_;
    const int field = notice.Field;
    // Only the ladder shows the volumes, which are the odd fields.
    const bool isLevel = field >= datacenter::FieldBid1 && field <= datacenter::FieldAskVolume5 &&
                         (field % 2 == 0 || chart_.ShowLadder);
    const bool isReference = field == datacenter::FieldPrevSettlement || field == datacenter::FieldOpen;
    const bool counts = isReference || field == datacenter::FieldLast || field == datacenter::FieldVolume ||
                        field == datacenter::FieldOpenInterest || isLevel;
    if (!(isMain || isCompared) || !counts || chart_.Panes.empty()) return EChange::Nothing;
    if (!days_.IsLive()) {
        // An earlier day that the user has chosen stays. Otherwise the day that is shown has just ended.
        return chart_.ShowDate ? EChange::Nothing : EChange::NewDay;
    }
    if (isReference) ApplyBasePrice();
    const int count = chart_.ValueCount(), comparedCount = chart_.Compared.Minutes.GetRecordCount();
    const int from = isMain ? days_.TakeQuote(notice) : -1;
    const int comparedFrom = isCompared ? comparedDays_.TakeQuote(notice) : -1;
    const bool changes = from >= 0 || comparedFrom >= 0;
    if (changes)
        Update(from < 0 ? count : from, comparedFrom);  // also reads the order book
    else if (chart_.ShowLadder && isLevel)
        ReadLadder();
    const bool isNew =
        count != chart_.ValueCount() || comparedCount != chart_.Compared.Minutes.GetRecordCount();
    return isNew ? EChange::NewMinute : changes || chart_.ShowLadder ? EChange::Minute : EChange::Nothing;
}

TDailyView::EChange TDailyView::TakeQuotes() {
    if (code_.IsEmpty() || chart_.Panes.empty()) return EChange::Nothing;
    const auto reference = chart_.PricePane()->RefPrice;
    ApplyBasePrice();  // first: the compared code may have a new day before this one
    const TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code_);
    if (!quote || quote->Time == 0) return EChange::Nothing;
    if (!days_.IsLive()) {
        if (!chart_.ShowDate) return EChange::NewDay;
        days_.QuotesUpdated();  // asks again, as answers may have been lost
        comparedDays_.QuotesUpdated();
        return EChange::Nothing;
    }
    const int from = days_.QuotesUpdated(), comparedFrom = comparedDays_.QuotesUpdated();
    if (from >= 0 || comparedFrom >= 0) Update(from < 0 ? chart_.ValueCount() : from, comparedFrom);
    const bool changes = from >= 0 || comparedFrom >= 0 || reference != chart_.PricePane()->RefPrice;
    return changes ? EChange::Minute : EChange::Nothing;
}

bool TDailyView::FollowClock() {
    if (code_.IsEmpty() || chart_.Panes.empty() || !services_.Center.IsLive(code_)) return false;
    const int from = days_.FollowClock(), comparedFrom = Compares() ? comparedDays_.FollowClock() : -1;
    if (from < 0 && comparedFrom < 0) return false;
    Update(from < 0 ? chart_.ValueCount() : from, comparedFrom);
    return true;
}

void TDailyView::Update(int from, int comparedFrom) {
    const bool hasNewMinutes = from == 0 || int(days_.Minutes().size()) != chart_.ValueCount();
    chart_.DayStarts = days_.DayStarts();
    if (chart_.DayStarts.empty()) chart_.DayStarts = {0};
    chart_.Dates = days_.Dates();
    const bool isLoading = days_.IsLoading() || (Compares() && comparedDays_.IsLoading());
    chart_.Note = isLoading ? Text(tick::Loading) : QString();
    chart_.Main.Minutes.LoadMinuteStream(days_.Minutes(), days_.DayStarts(), from);
    if (hasNewMinutes) ReadMarkers();
    if (Compares()) {
        const auto zone = [this](const TQuoteCode& code) { return services_.Codes.BeijingShift(code); };
        comparedMinutes_.IsSpread = chart_.Compared.Minutes.IsSpread;
        comparedMinutes_.LoadMinuteStream(comparedDays_.Minutes(), comparedDays_.DayStarts(), 0);
        comparedFrom = chart_.Compared.Minutes.AlignCompareCode(chart_.Main.Minutes, comparedMinutes_,
                                                                zone(comparedCode_) - zone(code_));
    }
    for (TDailySubGraphic* pane : chart_.Panes) {
        if (pane->Visible) UpdateLines(*pane, from, comparedFrom);
    }
    if (chart_.ShowLadder) ReadLadder();
    chart_.OffersIndicators = LowerIndicators().size() > 1;
}

void TDailyView::UpdateLines(TDailySubGraphic& pane, int from, int comparedFrom) const {
    pane.Lines.Update(pane.Series, chart_.Main.Minutes.Records(), from);
    if (pane.Overlay)
        pane.Overlay->Lines.Update(pane.Overlay->Series, chart_.Compared.Minutes.Records(),
                                   std::max(comparedFrom, 0));
}

void TDailyView::ReadLadder() {
    chart_.Ladder.clear();
    if (!days_.IsLive()) return;
    const TQuoteRecord* quote = services_.Prices.GetQuoteRecord(chart_.CompareShown ? comparedCode_ : code_);
    if (!quote) return;
    for (const bool isBid : {true, false}) {
        for (size_t level = 0; level < 5; ++level) {
            const datacenter::TQuoteLevel& entry = (isBid ? quote->Bid : quote->Ask)[level];
            if (entry.Price != 0) chart_.Ladder.push_back({entry.Price, entry.Volume, isBid});
        }
    }
}

void TDailyView::ReadMarkers() {
    chart_.Markers.clear();
    const QString name = foundation::SafeFileName(services_.Codes.MakeCodeKey(code_, u'#'));
    const QByteArray bytes = platform::ReadWholeFile(
        platform::AppPath(QStringLiteral("KLineString/") + name + QStringLiteral(".Str")));
    for (const QString& line : platform::FromGbk(bytes).split(u'\n', Qt::SkipEmptyParts)) {
        const QStringList items = foundation::SplitTrimmedText(line, QStringLiteral("|"));
        if (items.size() < 4) continue;
        bool hasKind = false;
        const int kind = items[2].toInt(&hasKind);
        // Windows programs write "2026/1/5 9:30:00".
        static const QRegularExpression singleDigit(QStringLiteral("\\b(?=\\d\\b)"));
        QString moment = items[1];
        moment.replace(singleDigit, QStringLiteral("0")).replace(u'/', u'-').replace(u' ', u'T');
        const QDateTime time = QDateTime::fromString(moment, Qt::ISODate);
        if (!hasKind || !time.isValid()) continue;
        const TSec1900 seconds = foundation::ToSec1900(time);
        chart_.Markers.push_back(
            {kind, chart_.Main.Minutes.FindMinuteIndex(seconds - seconds % 60), items.value(4)});
    }
}

}  // namespace intraday
