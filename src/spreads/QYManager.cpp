#include "spreads/QYManager.h"

#include <QPointer>

#include <algorithm>
#include <limits>

#include "datacenter/FieldTable.h"
#include "feeds/BarFeed.h"
#include "foundation/Log.h"
#include "foundation/Texts.h"
#include "spreads/SpreadRules.h"

namespace spreads {

using datacenter::ArbitrageMarket;
using datacenter::TDailyHQ;
using datacenter::TQuoteCode;
using datacenter::TQuoteRecord;
using foundation::TSec1900;

namespace {

constexpr int ComputeInterval = 10000;
constexpr size_t MaxInstruments = 900;
constexpr int FirstIndex = 8800;
constexpr quint8 TradingState = 1;
/// Limits the ticks, minutes and bars of all spreads together, which then take some hundred megabytes.
constexpr size_t MostRecords = 1000000;
/// Field number that announces the last price of the first member. The other members follow in the order of
/// `MemberLetters`.
constexpr int FirstLetterNotice = 94;

datacenter::TAddCodeV3 EquityItem() {
    return {FirstIndex,
            ArbitrageMarket,
            datacenter::HiddenKind,
            EquityName,
            QStringLiteral("YHQY"),
            QStringLiteral("TLYH"),
            0,
            true};
}

TDailyHQ MakeNotice(const TQuoteCode& code, const TDailyHQ& time, int field, qint32 value) {
    TDailyHQ notice = time;
    notice.Code = code;
    notice.Derived = {};
    notice.Field = static_cast<quint8>(field);
    notice.Value = value;
    return notice;
}

TDailyHQ TimeNow() {
    const TSec1900 second = foundation::PcNow() % foundation::SecondsPerDay;
    TDailyHQ time;
    time.Hour = static_cast<quint8>(second / 3600);
    time.Minute = static_cast<quint8>(second / 60 % 60);
    time.Second = static_cast<quint8>(second % 60);
    return time;
}

/// Whether both spreads always have the same prices, so that the history of one is valid for the other.
bool HaveSamePrices(const TTLItem& a, const TTLItem& b) {
    return a.Decimals == b.Decimals && a.MainCode == b.MainCode && a.Members == b.Members &&
           a.Formulas == b.Formulas;
}

qint32 StoredValue(const TQuoteRecord& record, int field) {
    qint32 value = 0;
    datacenter::VisitField(record, field, [&](const auto& place) { value = static_cast<qint32>(place); });
    return value;
}

}  // namespace

TQYManager::TQYManager(datacenter::TMarketServices& services, datacenter::IMarketDataListener& listeners)
    : services_(services), listeners_(listeners) {
    ReadFile();
    services_.Codes.TLDataIntf = this;
    RegisterCodes();
    connect(&timer_, &QTimer::timeout, this, &TQYManager::TellChanges);
    timer_.start(ComputeInterval);
}

TQYManager::~TQYManager() {
    services_.Codes.TLDataIntf = nullptr;
}

void TQYManager::LoadInstruments() {
    ReadFile();
    listeners_.CodeTablesReloaded();
}

void TQYManager::ReadFile() {
    TSpreadFile file = LoadSpreadFile();
    damage_ = file.Damage;
    if (!damage_.isEmpty()) foundation::WriteLog(damage_);
    std::vector<TInstrument> before = std::exchange(instruments_, {});
    byCode_.clear();
    byMember_.clear();
    isComputed_ = false;
    for (TTLItem& item : file.Items) {
        if (!item.Problem.isEmpty()) foundation::WriteLog(item.Problem);
        if (!item.Problem.isEmpty() || instruments_.size() == MaxInstruments) continue;
        TInstrument instrument;
        instrument.Code = SpreadCode(item.Name);
        QString letters;
        for (const TSpreadMember& member : item.Members) {
            letters += member.Letter;
            std::vector<TQuoteCode>& spreads = byMember_[member.Code];
            if (spreads.empty() || spreads.back() != instrument.Code) spreads.push_back(instrument.Code);
        }
        for (const auto& [field, text] : item.Formulas) {
            QString error;
            std::unique_ptr<TSpreadFormula> expression = TSpreadFormula::Compile(text, letters, &error);
            if (expression && TakesFormula(field))
                instrument.Formulas.push_back({field, std::move(expression)});
            else
                foundation::WriteLog(
                    QStringLiteral("套利“%1”的公式 %2 不能使用：%3").arg(item.Name, text, error));
        }
        instrument.Item = std::move(item);
        instrument.History = std::make_unique<TSpreadHistory>(services_.Codes);
        byCode_.insert(instrument.Code, instruments_.size());
        instruments_.push_back(std::move(instrument));
    }
    KeepHistory(before);
    const size_t limit = MostRecords / std::max<size_t>(instruments_.size(), 1);
    for (const TInstrument& instrument : instruments_)
        instrument.History->SetLimit(std::min<size_t>(limit, feeds::TBarFeed::MaxBars));
}

/// Keeps the history of spreads that still have the same prices: first of those with the same code, then of
/// renamed ones.
void TQYManager::KeepHistory(std::vector<TInstrument>& before) {
    for (const bool isRenamed : {false, true})
        for (TInstrument& instrument : instruments_) {
            const auto old = std::ranges::find_if(before, [&](const TInstrument& candidate) {
                return candidate.History && HaveSamePrices(candidate.Item, instrument.Item) &&
                       (isRenamed ? !byCode_.contains(candidate.Code) : candidate.Code == instrument.Code);
            });
            if (old != before.end()) instrument.History = std::move(old->History);
        }
}

TQuoteCode TQYManager::GetInstrumentCode(const QString& name) const {
    if (name == EquityName) return {ArbitrageMarket, EquityItem().NumericCode};
    const TQuoteCode code = SpreadCode(name);
    const auto at = byCode_.constFind(code);
    return at != byCode_.cend() && instruments_[*at].Item.Name == name ? code : TQuoteCode();
}

void TQYManager::RegisterCodes() {
    std::vector<datacenter::TAddCodeV3> codes;
    // If the file is damaged, no code is registered at all. With a single one, sectors would remove all other
    // codes of the market as if they were deleted.
    if (damage_.isEmpty()) codes.push_back(EquityItem());
    for (TInstrument& instrument : instruments_) {
        const TTLItem& item = instrument.Item;
        codes.push_back({static_cast<quint16>(FirstIndex + codes.size()), ArbitrageMarket, 0, item.Name,
                         SpreadTradingCode(item.Name), instrument.Code.Code,
                         static_cast<quint8>(item.Decimals), true});
        instrument.Sessions.clear();
        for (const TSpreadMember& member : item.Members)
            instrument.Sessions.emplace_back(services_.Codes, member.Code);
    }
    services_.Codes.SetArbitrageCodes(codes);
    // Clears the records, in case a formula was removed.
    for (TInstrument& instrument : instruments_) {
        if (TQuoteRecord* record = FindRecord(instrument)) *record = {};
        instrument.Priced.reset();
        instrument.History->SetCode(instrument.Code);
    }
    isComputed_ = false;
}

// ---- Definition and history ----

const TQYManager::TInstrument* TQYManager::FindInstrument(const TQuoteCode& spread) const {
    const auto at = byCode_.constFind(spread);
    return at == byCode_.cend() || instruments_[*at].Item.Members.empty() ? nullptr : &instruments_[*at];
}

std::optional<int> TQYManager::GetDecimals(const TQuoteCode& spread) {
    const TInstrument* instrument = FindInstrument(spread);
    return instrument ? std::optional(instrument->Item.Decimals) : std::nullopt;
}

std::vector<TQuoteCode> TQYManager::GetMembers(const TQuoteCode& spread) {
    std::vector<TQuoteCode> members;
    if (const TInstrument* instrument = FindInstrument(spread))
        for (const TSpreadMember& member : instrument->Item.Members)
            members.push_back(member.Code);
    return members;
}

std::vector<TQuoteCode> TQYManager::GetSpreadCodes(const TQuoteCode& member) {
    return byMember_.value(member);
}

TQuoteCode TQYManager::GetMainCode(const TQuoteCode& spread) {
    const TInstrument* instrument = FindInstrument(spread);
    return instrument ? instrument->Item.MainCode : TQuoteCode();
}

datacenter::THisData TQYManager::GetHisData(const datacenter::TDataID& id,
                                            const datacenter::THisRequest& request, qint32 start) const {
    const TInstrument* instrument = FindInstrument(id.Code);
    return instrument ? instrument->History->Answer(id, request, start) : datacenter::THisData();
}

// ---- Quotes ----

TQuoteRecord* TQYManager::FindRecord(const TInstrument& instrument) {
    return services_.Prices.GetRecordByIndex(services_.Codes.GetServerIndex(instrument.Code));
}

void TQYManager::RefreshQuotes(const TQuoteCode&) {
    if (!isComputed_) ComputeAll();
}

bool TQYManager::HasPrice(const TQuoteCode& spread, int field) {
    const TInstrument* instrument = FindInstrument(spread);
    return instrument && field >= 0 && size_t(field) < instrument->Priced.size() &&
           instrument->Priced.test(size_t(field));
}

void TQYManager::ComputeAll() {
    isComputed_ = true;
    for (TInstrument& instrument : instruments_)
        ComputeInstrument(instrument);
}

void TQYManager::TellChanges() {
    isComputed_ = true;
    TChanges changes;
    for (TInstrument& instrument : instruments_) {
        const TChanges changed = ComputeInstrument(instrument);
        changes.insert(changes.end(), changed.begin(), changed.end());
    }
    const QPointer<TQYManager> self(this);  // a listener may end the program
    for (const TDailyHQ& change : changes)
        if (self) listeners_.OnRealHQ(change);
}

TQYManager::TChanges TQYManager::ComputeInstrument(TInstrument& instrument) {
    TChanges changes;
    TQuoteRecord* record = FindRecord(instrument);
    if (!record || instrument.Item.Members.empty()) return changes;
    record->State = TradingState;
    const TQuoteTimes times = GetTimes(instrument);
    const bool isTogether = AreTogether(instrument, times);
    if (!isTogether && instrument.Priced.any()) return changes;
    const TDailyHQ now = TimeNow();
    // The first prices may be from different times. They are shown, but have no time themselves, so that no
    // chart begins with them.
    const TSec1900 time = isTogether ? times.Newest : 0;
    if (std::exchange(record->Time, time) != time)
        changes.push_back(MakeNotice(instrument.Code, now, datacenter::FieldTime, static_cast<qint32>(time)));
    for (const TFormula& formula : instrument.Formulas)
        if (Evaluate(instrument, formula, *record))
            changes.push_back(
                MakeNotice(instrument.Code, now, formula.Field, StoredValue(*record, formula.Field)));
    Collect(instrument, *record);
    return changes;
}

bool TQYManager::Evaluate(TInstrument& instrument, const TFormula& formula, TQuoteRecord& record) {
    const double scale = IsCount(formula.Field) ? 1 : foundation::PowerOf10(instrument.Item.Decimals);
    const std::optional<double> result = formula.Expression->Evaluate(
        [&](const TSpreadFormula::TVariable& variable) { return GetVariable(instrument, variable); });
    const double scaled = result.value_or(0) * scale;
    const double least = IsCount(formula.Field) ? 0 : std::numeric_limits<qint32>::min();
    const bool isPrice = result && scaled >= least && scaled <= std::numeric_limits<qint32>::max();
    const auto value = isPrice ? static_cast<qint32>(foundation::RoundHalfEven(scaled)) : 0;

    const auto field = static_cast<size_t>(formula.Field);
    const bool isChanged =
        instrument.Priced.test(field) != isPrice || StoredValue(record, formula.Field) != value;
    instrument.Priced.set(field, isPrice);
    datacenter::TQuotePrices::StoreField(record, formula.Field, value);
    return isChanged;
}

std::optional<double> TQYManager::GetVariable(const TInstrument& instrument,
                                              const TSpreadFormula::TVariable& variable) const {
    const std::vector<TSpreadMember>& members = instrument.Item.Members;
    const auto member = std::find_if(members.begin(), members.end(), [&](const TSpreadMember& candidate) {
        return candidate.Letter == variable.Letter;
    });
    if (member == members.end() || member->Code.Market == ArbitrageMarket) return {};
    const TQuoteRecord* record = services_.Prices.GetQuoteRecord(member->Code);
    if (!record || record->Time == 0) return {};
    const qint32 value = StoredValue(*record, variable.Field);
    if (IsCount(variable.Field)) return static_cast<quint32>(value);
    if (value == 0) return {};
    return value / foundation::PowerOf10(services_.Codes.GetPriceDecimals(member->Code));
}

TQYManager::TQuoteTimes TQYManager::GetTimes(const TInstrument& instrument) const {
    TQuoteTimes times;
    for (const TSpreadMember& member : instrument.Item.Members) {
        if (member.Code.Market == ArbitrageMarket) continue;
        const TQuoteRecord* record = services_.Prices.GetQuoteRecord(member.Code);
        if (!record || !record->Time) continue;
        const TSec1900 time = services_.Codes.ToPcTime(member.Code, record->Time);
        times.Newest = std::max(times.Newest, time);
        times.Oldest = times.Oldest ? std::min(times.Oldest, time) : time;
    }
    if (times.Newest == 0) return times;
    return {services_.Codes.ToLocalTime(instrument.Code, times.Oldest),
            services_.Codes.ToLocalTime(instrument.Code, times.Newest)};
}

TQYManager::TOpenMembers TQYManager::CountOpen(const TInstrument& instrument, TSec1900 pcTime) const {
    TOpenMembers members;
    for (size_t i = 0; i < instrument.Sessions.size(); ++i) {
        const datacenter::TSessionAxis& sessions = instrument.Sessions[i];
        if (sessions.IsEmpty()) continue;
        const TSec1900 there = services_.Codes.ToLocalTime(instrument.Item.Members[i].Code, pcTime);
        ++members.All;
        if (sessions.SlotOf(int(there % foundation::SecondsPerDay / 60)) >= 0) ++members.Open;
    }
    return members;
}

/// Whether the members' prices belong together and give a price of the spread. They don't while only some of
/// the members are in a trading session, or while some are still without new quotes after a reconnection.
bool TQYManager::AreTogether(const TInstrument& instrument, const TQuoteTimes& times) const {
    if (times.Newest == 0) return true;
    const TOpenMembers members =
        CountOpen(instrument, services_.Codes.ToPcTime(instrument.Code, times.Newest));
    return (members.Open == 0 || members.Open == members.All) && AreOfOneDay(instrument, times) &&
           AreAllBack(instrument, times);
}

/// Whether the quotes are of the same day. If a session runs over midnight, they needn't be, as a member may
/// not have been traded since.
bool TQYManager::AreOfOneDay(const TInstrument& instrument, const TQuoteTimes& times) const {
    return foundation::Sec1900DayStart(times.Oldest) == foundation::Sec1900DayStart(times.Newest) ||
           (std::ranges::any_of(instrument.Sessions, &datacenter::TSessionAxis::RunsOverMidnight) &&
            services_.Center.IsLive(instrument.Code));
}

/// Whether all members have been traded since their last break. Prices jump over a break, so in the first
/// minute after it the old ones can't be used.
bool TQYManager::AreAllBack(const TInstrument& instrument, const TQuoteTimes& times) const {
    const TSec1900 pcTime = services_.Codes.ToPcTime(instrument.Code, times.Newest);
    for (size_t i = 0; i < instrument.Sessions.size(); ++i) {
        const TQuoteCode& member = instrument.Item.Members[i].Code;
        const TQuoteRecord* record = services_.Prices.GetQuoteRecord(member);
        const TSec1900 now = services_.Codes.ToLocalTime(member, pcTime);
        const int minute = int(now % foundation::SecondsPerDay / 60);
        const datacenter::TSessionAxis& sessions = instrument.Sessions[i];
        const bool isFirst = sessions.SlotOf(minute) >= 0 && sessions.SlotOf(minute - 1) < 0;
        if (isFirst && record && record->Time / 60 < now / 60) return false;
    }
    return true;
}

/// Whether all members were in a trading session at the time of the change.
bool TQYManager::IsTraded(const TInstrument& instrument, const TDailyHQ& change) const {
    const TOpenMembers members =
        CountOpen(instrument, foundation::Sec1900DayStart(foundation::PcNow()) +
                                  TSec1900(change.Hour * 3600 + change.Minute * 60 + change.Second));
    return members.Open == members.All;
}

void TQYManager::Collect(TInstrument& instrument, const TQuoteRecord& record) {
    const TQuoteCode code = instrument.Code;
    const bool isLive = services_.Center.IsLive(code);
    if (!instrument.History->Take(datacenter::FillSpreadPrices(services_.Codes, code, record), isLive))
        return;
    // Called later, because this function may run while a page reads a quote.
    QMetaObject::invokeMethod(
        this, [this, code] { listeners_.CodeReset(code); }, Qt::QueuedConnection);
}

std::vector<TDailyHQ> TQYManager::DeriveChanges(const TQuoteCode& spread, const TDailyHQ& change) {
    TInstrument* instrument = FindInstrument(spread);
    if (!instrument || !TakesFormula(change.Field) || !IsTraded(*instrument, change)) return {};
    const TQuoteTimes times = GetTimes(*instrument);
    if (!AreOfOneDay(*instrument, times) || !AreAllBack(*instrument, times)) return {};
    TQuoteRecord* record = FindRecord(*instrument);
    if (!record) return {};
    TChanges changes;
    const std::vector<TSpreadMember>& members = instrument->Item.Members;
    for (const TSpreadMember& member : members) {
        const qsizetype place = MemberLetters.indexOf(member.Letter);
        if (member.Code == change.Code && change.Field == datacenter::FieldLast && place >= 0)
            changes.push_back(MakeNotice(spread, change, int(FirstLetterNotice + place), change.Value));
    }
    for (const TFormula& formula : instrument->Formulas) {
        const bool isConcerned =
            std::any_of(members.begin(), members.end(), [&](const TSpreadMember& member) {
                return member.Code == change.Code && formula.Expression->Uses(member.Letter, change.Field);
            });
        if (!isConcerned) continue;
        Evaluate(*instrument, formula, *record);
        changes.push_back(MakeNotice(spread, change, formula.Field, StoredValue(*record, formula.Field)));
    }
    if (changes.empty()) return changes;
    record->Time = times.Newest;
    Collect(*instrument, *record);
    return changes;
}

}  // namespace spreads
