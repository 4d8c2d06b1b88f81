#include "tradedesk/PriceButtons.h"

#include <QPushButton>

#include <algorithm>
#include <utility>

#include "controls/skin/Theme.h"
#include "foundation/Texts.h"
#include "foundation/Times.h"
#include "trading/CodeGroups.h"
#include "trading/MarketDay.h"

namespace tradedesk {

namespace {
const QString NoPrice = QStringLiteral("0.0/0"), NoRange = QStringLiteral("0.0");
}

TPriceButtons::TPriceButtons(ITradeDesk& desk, QWidget* window, int decimals)
    : QObject(window),
      btnBuyPrice(MakeButton(NoPrice)),
      btnSellPrice(MakeButton(NoPrice)),
      desk_(desk),
      leastDecimals_(decimals) {
    connect(&desk_.Quotes(), &TDeskQuotes::Updated, this, &TPriceButtons::ShowQuote);
    connect(&desk_.Quotes(), &TDeskQuotes::TablesReloaded, this, &TPriceButtons::FindCode);
    connect(&desk_.Quotes(), &TDeskQuotes::Changed, this, [this](const datacenter::TDailyHQ& change) {
        if (change.Code == code_) ShowQuote();
    });
}

QPushButton* TPriceButtons::MakeButton(const QString& empty) {
    auto* button = new QPushButton(empty, static_cast<QWidget*>(parent()));
    button->setAutoDefault(false);
    button->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);  // a long price moves no order button
    button->setFocusPolicy(Qt::TabFocus);  // a click leaves the focus in the field that it fills
    connect(button, &QPushButton::clicked, this, [this, button] {
        const QString price = button->text().section(u'/', 0, 0);
        if (price != NoRange) Q_EMIT PriceChosen(price);
    });
    return button;
}

QPushButton* TPriceButtons::MakeHighButton() {
    return btnHighPrice = MakeButton(NoRange);
}

QPushButton* TPriceButtons::MakeLowButton() {
    return btnLowPrice = MakeButton(NoRange);
}

void TPriceButtons::MoveBehind(QWidget* last) {
    for (QPushButton* button : {btnBuyPrice, btnSellPrice, btnHighPrice, btnLowPrice})
        if (button) QWidget::setTabOrder(std::exchange(last, button), button);
}

void TPriceButtons::SetContract(const QString& tradeCode) {
    contract_ = tradeCode;
    firstAsk_.clear();
    isAskAwaited_ = true;
    FindCode();
}

void TPriceButtons::FindCode() {
    // Not `QuoteCodeOfTradeCode`: the counter's code list may lack the contract of a position.
    code_ = trading::FindQuoteCodeOfTradeCode(desk_.GetServices().Codes, contract_);
    decimals_ = desk_.GetServices().Codes.GetPriceDecimals(code_);
    desk_.Watch(this, {code_});
    ShowQuote();
}

const datacenter::TQuoteRecord* TPriceButtons::LiveQuote() const {
    const datacenter::TMarketServices& services = desk_.GetServices();
    if (code_.IsEmpty() || !services.Center.IsLive(code_)) return nullptr;
    return services.Prices.GetQuoteRecord(code_);
}

QString TPriceButtons::PriceText(qint32 price) const {
    const QString text = foundation::ScaledIntToText(price, decimals_);
    if (decimals_ >= leastDecimals_) return text;
    return text + (decimals_ == 0 ? QStringLiteral(".") : QString()) +
           QString(leastDecimals_ - decimals_, u'0');
}

void TPriceButtons::Show(QPushButton& button, const QString& text, bool live) {
    button.setText(text);
    QPalette palette = button.palette();
    const QColor color = live ? controls::theme::Text : controls::theme::DimText;
    if (palette.color(QPalette::Active, QPalette::ButtonText) == color) return;
    for (const auto group : {QPalette::Active, QPalette::Inactive})
        palette.setColor(group, QPalette::ButtonText, color);
    button.setPalette(palette);
    button.setToolTip(live ? QString() : QStringLiteral("行情没有连接，价格可能已经过时"));
}

void TPriceButtons::ShowQuote() {
    const datacenter::TQuoteRecord* const quote =
        code_.IsEmpty() ? nullptr : desk_.GetServices().Prices.GetQuoteRecord(code_);
    const bool live = LiveQuote() != nullptr;
    if (quote && quote->Time != 0) {
        const QDateTime now = foundation::FromSec1900(quote->Time), before = std::exchange(quotedAt_, now);
        datacenter::TProductTradeTime times;
        desk_.GetServices().Codes.GetProductTradeTime(code_, times);
        if (trading::NightDay(before) != trading::NightDay(now) || trading::HasClosed(times, before, now))
            isAskAwaited_ = true;
    }
    const auto showLevel = [&](QPushButton& button, const datacenter::TQuoteLevel& level) {
        Show(button,
             level.Price == 0 ? NoPrice
                              : QStringLiteral("%1/%2").arg(PriceText(level.Price)).arg(level.Volume),
             live);
    };
    showLevel(*btnBuyPrice, quote ? quote->Bid[0] : datacenter::TQuoteLevel());
    showLevel(*btnSellPrice, quote ? quote->Ask[0] : datacenter::TQuoteLevel());
    for (const auto& [button, price] :
         {std::pair(btnHighPrice, quote ? quote->High : 0), std::pair(btnLowPrice, quote ? quote->Low : 0)})
        if (button) Show(*button, price == 0 ? NoRange : PriceText(price), live);
    if (isAskAwaited_ && live && quote->Ask[0].Price != 0) {
        isAskAwaited_ = false;
        const QString ask = PriceText(quote->Ask[0].Price);
        Q_EMIT FirstAsk(ask, std::exchange(firstAsk_, ask));
    }
    Q_EMIT Updated();
}

}  // namespace tradedesk
