#include "details/DetailPage.h"

#include <QEvent>
#include <QStackedWidget>
#include <QVBoxLayout>

#include "details/DetailTexts.h"
#include "details/DetailWindow.h"
#include "pages/DataNotices.h"

namespace details {

using datacenter::EPeriodKind;

TDetailData::TDetailData(datacenter::TMarketServices& services,
                         std::shared_ptr<const pages::TLastChart> chart, QWidget* parent)
    : QWidget(parent),
      services_(services),
      chart_(std::move(chart)),
      bar_(new TPeriodBar),
      column_(new QVBoxLayout(this)),
      views_(new QStackedWidget),
      deals_(new TDetailAcceptListGraph1(services, views_)),
      bars_(new TDetailKLineData(services, views_)),
      minutes_(new TDetailDailyData(services, views_)),
      live_(services) {
    column_->setContentsMargins(0, 0, 0, 0);
    column_->setSpacing(0);
    column_->addWidget(views_, 1);
    for (TDetailView* view : Views()) {
        views_->addWidget(view);
        view->installEventFilter(this);
    }
    views_->setCurrentWidget(minutes_);
    setFocusProxy(views_);
    connect(bar_, &TPeriodBar::PeriodChosen, this, &TDetailData::ShowPeriod);
    connect(bar_, &TPeriodBar::AllDataClicked, this, &TDetailData::ShowAllData);
    connect(&live_, &pages::TLiveWatch::Changed, this, &TDetailData::ShowTitle);
    ApplyLook();
    bar_->SetPeriod(kind_, multiplier_);
}

TDetailData::~TDetailData() {
    delete allData_;
}

void TDetailData::ApplyLook() {
    const TDealLook look = LoadDealLook(style_);
    bar_->SetNewStyle(look.NewStyle);
    column_->removeWidget(bar_);
    column_->insertWidget(look.NewStyle ? 0 : 1, bar_);
    for (TDetailView* view : Views())
        view->SetLook(look);
    if (allData_) allData_->SetPriceColors(look.PriceColors);
}

TDetailView& TDetailData::View() const {
    return static_cast<TDetailView&>(*views_->currentWidget());
}

// Interface to the desktop.

QList<datacenter::TQuoteCode> TDetailData::GetCodes() {
    return code_.IsEmpty() ? QList<datacenter::TQuoteCode>() : QList{code_};
}

void TDetailData::SetCode(const datacenter::TQuoteCode& code) {
    code_ = code;
    live_.SetCode(code);
    LoadView();
}

void TDetailData::LoadView() {
    View().ShowCode(code_);
    ShowTitle();
}

void TDetailData::ShowTitle() {
    View().SetLost(live_.IsLost());
    bar_->SetTitle(View().Title());
}

void TDetailData::OnRealHQ(const datacenter::TDailyHQ& change) {
    // Hidden tables need quotes, too, while data that they have requested is on its way.
    if (change.Code == code_)
        for (TDetailView* view : Views())
            view->TakeQuote(change);
    if (allData_) allData_->TakeQuote(change);
}

void TDetailData::OnQuotesUpdated() {
    View().QuotesUpdated();
    if (allData_) allData_->QuotesUpdated();
}

void TDetailData::OnHisData(const datacenter::THisEventParam& answer) {
    // Each table takes the answers to its own requests.
    for (TDetailView* view : Views())
        view->TakeHistory(answer);
    if (allData_) allData_->TakeHistory(answer);
    ShowTitle();  // the trades may be those of a new day
}

void TDetailData::Reload() {
    const auto kind = static_cast<EPeriodKind>(chart_->Period.Kind);
    ShowPeriod(kind == EPeriodKind::Minutes ? EPeriodKind::Ticks : kind,
               std::max(1, chart_->Period.Multiplier));
}

void TDetailData::SetStyle(const QString& style) {
    style_ = style;
    ApplyLook();
}

QString TDetailData::GetCaption() {
    return Text("TDetailDataTag");
}

void TDetailData::CodeReset(const datacenter::TQuoteCode& code) {
    if (code == code_) LoadView();
}

qintptr TDetailData::Notify(QObject*, int code, quintptr data, quintptr param) {
    if (pages::TakeDataNotice(*this, code, data, param)) return 0;
    switch (code) {
        case pages::NC_FOCUS:
            View().setFocus();
            break;
        case pages::NC_ADD_TOOLS:
            if (QList<QWidget*>* tools = pages::NC_ADD_TOOLS.Data(data)) tools->append(bar_->Buttons());
            break;
        default:
            break;
    }
    return 0;
}

// Actions of the user.

void TDetailData::ShowPeriod(EPeriodKind kind, int multiplier) {
    kind_ = kind > EPeriodKind::Year ? EPeriodKind::Ticks : kind;
    multiplier_ = multiplier;
    bar_->SetPeriod(kind_, multiplier_);
    if (kind_ == EPeriodKind::Ticks) {
        views_->setCurrentWidget(deals_);
    } else if (kind_ == EPeriodKind::Minutes) {
        views_->setCurrentWidget(minutes_);
    } else {
        bars_->SetPeriod(kind_, multiplier_);
        views_->setCurrentWidget(bars_);
    }
    LoadView();
    View().setFocus();
}

void TDetailData::ShowAllData() {
    if (!allData_) {
        allData_ = new TFrmDetailData(services_);
        allData_->SetPriceColors(deals_->Look().PriceColors);
    }
    allData_->ShowCode(code_, kind_, multiplier_);
}

void TDetailData::mousePressEvent(QMouseEvent*) {
    if (GetMainForm()) GetMainForm()->SetActiveComponent(this);
}

bool TDetailData::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::MouseButtonPress && GetMainForm()) GetMainForm()->SetActiveComponent(this);
    return QWidget::eventFilter(watched, event);
}

}  // namespace details
