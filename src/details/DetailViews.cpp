#include "details/DetailViews.h"

#include "details/DetailTexts.h"
#include "foundation/TextTables.h"

namespace details {

using feeds::TBarFeed;
using feeds::TDayFeed;
using feeds::TDealFeed;

namespace {

constexpr int DealsPerPage = 200;
constexpr int FewestBars = 80;

QString DayText(foundation::TSec1900 day) {
    if (day == 0) return {};
    const int date = foundation::Sec1900ToYmd(day);
    return QString::asprintf(" %04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100);
}

}  // namespace

TDetailView::TDetailView(datacenter::TMarketServices& services, QWidget* parent)
    : TBlockTable(parent), Services(services) {}

void TDetailView::ShowCode(const datacenter::TQuoteCode& code) {
    code_ = code;
    Texts = pages::TDealTexts(Services.Codes, code, DealWords());
    TDetailView::QuotesUpdated();
    SetValid(Services.Codes.IsValidCode(code));
    Load();
    RefreshTitle();
}

void TDetailView::QuotesUpdated() {
    // The colours of the prices depend on the previous settlement price.
    if (const datacenter::TQuoteRecord* quote = Services.Prices.GetQuoteRecord(code_))
        Texts.SetPrevSettlement(quote->PrevSettlement);
    update();
}

QString TDetailView::CodeCaption(const char* format, const QStringList& more) const {
    return foundation::FormatText(Text(format),
                                  QStringList{Services.Codes.GetCodeName(code_), code_.Code} + more);
}

QString TDetailView::Title() const {
    if (!Services.Codes.IsValidCode(code_)) return {};
    return isLost_ ? Caption() + QStringLiteral("  ") + Text("ConnectionLost") : Caption();
}

void TDetailView::SetLost(bool lost) {
    isLost_ = lost;
    RefreshTitle();
}

void TDetailView::RefreshTitle() {
    SetTitle(Title());
}

// Trades.

TDetailAcceptListGraph1::TDetailAcceptListGraph1(datacenter::TMarketServices& services, QWidget* parent)
    : TDetailView(services, parent), feed_(services, DealsPerPage), rows_(feed_.Deals(), Texts) {
    SetFontFamily(Text("TDetailAcceptListGraphFontName"));
    SetRows(&rows_);
    SetForm(EForm::Full);
    LoadOlder = [this] { return feed_.LoadOlder(); };
    IsLoading = [this] { return !feed_.IsLoaded(); };
    connect(&feed_, &TDealFeed::Loaded, this, [this] {
        day_ = feed_.Day();
        ShowNewest();
    });
    connect(&feed_, &TDealFeed::OlderLoaded, this, &TBlockTable::RowsInserted);
    connect(&feed_, &TDealFeed::Traded, this, &TBlockTable::RowsAppended);
    connect(this, &TBlockTable::RightClicked, this, [this] {
        if (!choosesForm_) return;
        SetForm(form_ == EForm::Full ? EForm::Nature : form_ == EForm::Nature ? EForm::Short : EForm::Full);
    });
}

void TDetailAcceptListGraph1::SetForm(EForm form) {
    form_ = form;
    const TTableColumns all = DealColumns();
    switch (form) {
        case EForm::Full:
            SetColumns(
                Choose(all, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9}, {0, 64, 128, 192, 240, 304, 352, 400, 418, 464}));
            break;
        case EForm::Nature:
            SetColumns(Choose(all, {0, 1, 2, 3, 4, 5, 6, 7, 10}));
            break;
        case EForm::Short:
            SetColumns(Choose(all, {0, 1, 2, 3, 4, 5, 6, 7}));
            break;
    }
}

void TDetailAcceptListGraph1::Load() {
    const bool isOther = feed_.Code() != Code();
    if (isOther) {
        const bool isShort = Look().Columns.HasShortForm(Code().Market);
        if (isShort)
            SetForm(EForm::Short);
        else if (!choosesForm_)
            SetForm(EForm::Full);
        choosesForm_ = !isShort;
    }
    feed_.Load(Code());
    if (!isOther) return;
    day_ = feed_.Day();
    ShowNewest();
}

QString TDetailAcceptListGraph1::Caption() const {
    return CodeCaption("TDetailAcceptListGraphPaintTitle") + DayText(day_);
}

void TDetailAcceptListGraph1::QuotesUpdated() {
    TDetailView::QuotesUpdated();
    feed_.QuotesUpdated();
}

// Minutes.

TDetailDailyData::TDetailDailyData(datacenter::TMarketServices& services, QWidget* parent)
    : TDetailView(services, parent), feed_(services, datacenter::EPeriodKind::Minutes), rows_(feed_, Texts) {
    SetFontFamily(Text("TDetailDailyDataFontName"));
    SetRows(&rows_);
    IsLoading = [this] { return feed_.IsLoading(); };
    connect(&feed_, &TDayFeed::Loaded, this, [this] {
        rows_.Read();
        ShowNewest();
    });
    connect(&feed_, &TDayFeed::Grown, this, [this] {
        rows_.ReadNewest();
        RowsAppended();
    });
}

void TDetailDailyData::Load() {
    const std::vector<int>& offsets = Look().Columns.MinuteOffsets;
    if (pages::HasOpenInterest(Services.Codes, Code()))
        SetColumns(Choose(MinuteColumns(), {0, 1, 2, 3, 4, 5, 6}, offsets));
    else
        SetColumns(Choose(MinuteColumns(), {0, 1, 2, 3, 4, 6}, offsets));
    feed_.Load(Code());
    if (!feed_.Minutes().empty()) return;
    rows_.Read();
    ShowNewest();
}

QString TDetailDailyData::Caption() const {
    return CodeCaption("TDetailDailyDataPaintTitle") + DayText(feed_.Day());
}

void TDetailDailyData::QuotesUpdated() {
    TDetailView::QuotesUpdated();
    feed_.QuotesUpdated();
}

// Bars.

TDetailKLineData::TDetailKLineData(datacenter::TMarketServices& services, QWidget* parent)
    : TDetailView(services, parent), feed_(services), rows_(services, feed_.Bars(), feed_.Id(), Texts) {
    SetFontFamily(Text("TDetailKLineDataFontName"));
    SetRows(&rows_);
    LoadOlder = [this] { return feed_.RequestOlder(LoadedRows()) > 0; };
    IsLoading = [this] { return feed_.IsLoading(); };
    connect(&feed_, &TBarFeed::Loaded, this, [this] {
        barCount_ = Count();
        ShowNewest();
    });
    connect(&feed_, &TBarFeed::Extended, this,
            [this] { RowsInserted(Count() - std::exchange(barCount_, Count())); });
    connect(&feed_, &TBarFeed::Grown, this, [this] {
        barCount_ = Count();
        RowsAppended();
    });
}

void TDetailKLineData::SetPeriod(datacenter::EPeriodKind kind, int multiplier) {
    kind_ = kind;
    multiplier_ = multiplier;
}

void TDetailKLineData::Load() {
    const std::vector<int>& offsets = Look().Columns.BarOffsets;
    TTableColumns columns = pages::HasOpenInterest(Services.Codes, Code())
                                ? Choose(BarColumns(), {0, 1, 2, 3, 4, 5, 6, 7, 8}, offsets)
                                : Choose(BarColumns(), {0, 1, 2, 3, 4, 5, 7, 8});
    // In the new style, an exchange hides a column by removing its heading.
    if (Look().NewStyle)
        std::erase_if(columns, [](const TTableColumn& column) { return column.Heading.isEmpty(); });
    SetColumns(columns);
    feed_.Load({Code(), kind_, multiplier_}, LoadedRows(), true);
    if (feed_.Bars().empty()) ShowNewest();
}

/// Number of bars to load: more than fit, so that the user can scroll at once.
int TDetailKLineData::LoadedRows() const {
    return std::max(PageRows() * 3 / 2, FewestBars);
}

void TDetailKLineData::QuotesUpdated() {
    TDetailView::QuotesUpdated();
    feed_.QuotesUpdated();
}

QString TDetailKLineData::Caption() const {
    return CodeCaption("TDetailKLineDataPaintTitle", {PeriodCaption(kind_, multiplier_)});
}

}  // namespace details
