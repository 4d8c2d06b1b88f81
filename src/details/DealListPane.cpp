#include "details/DealListPane.h"

#include <QContextMenuEvent>
#include <QMenu>
#include <QTimerEvent>

#include <algorithm>

#include "details/BigOrderForm.h"
#include "details/CellDrawing.h"
#include "details/DealListPopup.h"
#include "details/DetailTexts.h"
#include "dialogs/Keyboard.h"
#include "foundation/ChartState.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "pages/DataNotices.h"

namespace details {

namespace {

constexpr int PageSize = 50;
constexpr int LiveRepaintInterval = 330;
constexpr int DealColumnCount = 7;

}  // namespace

EDealForm NextForm(EDealForm form) {
    return form == EDealForm::Parts    ? EDealForm::Nature
           : form == EDealForm::Nature ? EDealForm::Short
                                       : EDealForm::Parts;
}

std::vector<int> FormColumns(EDealForm form) {
    switch (form) {
        case EDealForm::Parts:
            return {0, 1, 2, 3, 4, 5};
        case EDealForm::Nature:
            return {0, 1, 2, 3, 6};
        case EDealForm::Short:
            break;
    }
    return ShownDealColumns();
}

TAcceptListGraph::TAcceptListGraph(datacenter::TMarketServices& services, QWidget* parent)
    : QWidget(parent), services_(services), feed_(services, PageSize, this) {
    setAttribute(Qt::WA_OpaquePaintEvent);
    feed_.SetMorningOnly(true);
    connect(&feed_, &feeds::TDealFeed::Loaded, this, &TAcceptListGraph::FillHeight);
    connect(&feed_, &feeds::TDealFeed::OlderLoaded, this, &TAcceptListGraph::FillHeight);
    connect(&feed_, &feeds::TDealFeed::Traded, this, [this] {
        if (!repaint_.isActive()) repaint_.start(LiveRepaintInterval, this);
    });
    LoadLook();
    BuildMenu();
}

void TAcceptListGraph::LoadLook() {
    look_ = LoadDealLook(style_);
    fontChanged_ = false;
    if (popup_) popup_->SetLook(look_);
    update();
}

// Interface to the desktop.

QList<datacenter::TQuoteCode> TAcceptListGraph::GetCodes() {
    return feed_.Code().IsEmpty() ? QList<datacenter::TQuoteCode>() : QList{feed_.Code()};
}

void TAcceptListGraph::SetCode(const datacenter::TQuoteCode& code) {
    if (code != feed_.Code() || !valid_) return Load(code);
    feed_.Prioritize();
}

void TAcceptListGraph::Load(const datacenter::TQuoteCode& code) {
    valid_ = services_.Codes.IsValidCode(code);
    texts_ = pages::TDealTexts(services_.Codes, code, DealWords());
    if (code != feed_.Code()) {
        choosesForm_ = !look_.Columns.HasShortForm(code.Market);
        form_ = choosesForm_ ? EDealForm::Parts : EDealForm::Short;
    }
    LoadDeals(code);
    ReadSettlement();
    if (popup_ && popup_->isVisible()) FillPopup();
}

/// Loads the newest trades. If only big orders are shown, loads the whole day, as they are rare.
void TAcceptListGraph::LoadDeals(const datacenter::TQuoteCode& code) {
    if (bigOrders_)
        feed_.LoadAll(code);
    else
        feed_.Load(code);
}

void TAcceptListGraph::OnRealHQ(const datacenter::TDailyHQ& change) {
    if (change.Code != feed_.Code()) return;
    // The market has opened or closed: the list begins again.
    const bool isOtherDay =
        change.Field == datacenter::FieldState && (change.Value == 1 || change.Value == 3);
    if (isOtherDay) return Load(feed_.Code());
    feed_.TakeQuote(change);
    if (popup_ && popup_->isVisible()) popup_->TakeQuote(change);
}

void TAcceptListGraph::OnQuotesUpdated() {
    feed_.QuotesUpdated();
    if (popup_ && popup_->isVisible()) popup_->QuotesUpdated();
    ReadSettlement();
}

void TAcceptListGraph::ReadSettlement() {
    // The colours of the prices depend on the previous settlement price.
    if (const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(feed_.Code()))
        texts_.SetPrevSettlement(quote->PrevSettlement);
    update();
}

void TAcceptListGraph::OnHisData(const datacenter::THisEventParam& answer) {
    feed_.TakeHistory(answer);
    if (popup_) popup_->TakeHistory(answer);
}

void TAcceptListGraph::Reload() {
    Load(feed_.Code());
}

void TAcceptListGraph::CodeReset(const datacenter::TQuoteCode& code) {
    if (code == feed_.Code()) Load(code);
}

void TAcceptListGraph::SaveSettings(QDomElement) {
    QString error;
    fontChanged_ = fontChanged_ && !SaveDealLook(look_, &error);
    if (fontChanged_) foundation::ReportUnsaved(error);
}

void TAcceptListGraph::SetStyle(const QString& style) {
    // Saves the font sizes that the user has chosen, as they apply to every style.
    SaveSettings({});
    style_ = style;
    LoadLook();
}

void TAcceptListGraph::SetActive(bool active) {
    active_ = active;
    update();
}

void TAcceptListGraph::SetUseSelfCode(bool on) {
    hasOwnCode_ = on;
    update();
}

QString TAcceptListGraph::GetCaption() {
    return Text("DealList");
}

qintptr TAcceptListGraph::Notify(QObject*, int code, quintptr data, quintptr param) {
    if (pages::TakeDataNotice(*this, code, data, param)) return 0;
    const bool showsPopup = popup_ && popup_->isVisible();
    switch (code) {
        case pages::NC_HIDE_DEAL_POPUP:
            if (showsPopup) popup_->hide();
            break;
        case pages::NC_KEY:
            if (!showsPopup || pages::NC_KEY.Data(data) != Qt::Key_Escape) break;
            popup_->hide();
            if (bool* handled = pages::NC_KEY.Param(param)) *handled = true;
            break;
        default:
            break;
    }
    return 0;
}

// Actions of the user.

void TAcceptListGraph::BuildMenu() {
    menu_ = new QMenu(this);
    const QString reload = foundation::K("str137");
    menu_->addAction(reload.isEmpty() ? QStringLiteral("刷新") : reload, this, &TAcceptListGraph::Reload);
    menu_->addAction(Text("bigfont"), this, [this] { ChangeFont(1); });
    menu_->addAction(Text("midfont"), this, [this] { ChangeFont(-1); });
    menu_->addSeparator();
    menu_->addAction(Text("astr1"), this, &TAcceptListGraph::ShowDetailList);
    bigOrdersItem_ = menu_->addAction(Text("astr2"), this, &TAcceptListGraph::AskBigOrders);
    bigOrdersItem_->setCheckable(true);
}

void TAcceptListGraph::ChangeFont(int step) {
    look_.FontSize = std::max(TDealLook::SmallestFont, look_.FontSize + step);
    look_.TitleSize = std::max(TDealLook::SmallestFont, look_.TitleSize + step);
    fontChanged_ = true;
    FillHeight();
}

void TAcceptListGraph::AskBigOrders() {
    std::optional<int> lots;
    if (!bigOrders_) lots = AskBigOrderLots(this, lastLots_);
    lastLots_ = lots.value_or(lastLots_);
    SetBigOrders(lots);
}

void TAcceptListGraph::SetBigOrders(std::optional<int> lots) {
    bigOrders_ = lots;
    bigOrdersItem_->setChecked(lots.has_value());
    LoadDeals(feed_.Code());
    update();
}

void TAcceptListGraph::ShowDetailList() {
    if (!popup_) {
        popup_ = new TDetailAcceptListGraph(services_, texts_, this);
        popup_->SetLook(look_);
    }
    const QRect window = this->window()->geometry();
    popup_->setGeometry(window.left() + 2, mapToGlobal(QPoint(0, 0)).y(), window.width() - 4, height());
    FillPopup();
    dialogs::BringToFront(*popup_);
    popup_->setFocus();
}

void TAcceptListGraph::FillPopup() {
    QStringList headings;
    for (int column = 0; column < DealColumnCount; ++column)
        headings.append(Heading(column));
    popup_->ShowCode(feed_.Code(), form_, choosesForm_, headings);
}

void TAcceptListGraph::mousePressEvent(QMouseEvent* event) {
    if (GetMainForm()) GetMainForm()->SetActiveComponent(this);
    if (event->button() != Qt::LeftButton) return;
    const QPoint point = event->position().toPoint();
    if (foundation::PtInTriangle(point.x(), point.y())) {
        SetUseSelfCode(!GetUseSelfCode());
    } else if (valid_ && choosesForm_ && point.y() < HeadingHeight()) {
        form_ = NextForm(form_);
        update();
    }
}

void TAcceptListGraph::contextMenuEvent(QContextMenuEvent* event) {
    if (valid_) menu_->popup(event->globalPos());
}

void TAcceptListGraph::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    FillHeight();
    if (popup_ && popup_->isVisible()) popup_->resize(popup_->width(), height());
}

void TAcceptListGraph::timerEvent(QTimerEvent* event) {
    if (event->timerId() != repaint_.timerId()) return QWidget::timerEvent(event);
    repaint_.stop();
    update();
}

/// Loads older trades until the rows fill the height.
void TAcceptListGraph::FillHeight() {
    update();
    if (static_cast<int>(feed_.Deals().size()) < VisibleRows()) feed_.LoadOlder();
}

}  // namespace details
