#include "tradeprog/windows/QuoteLadder.h"

#include <QGridLayout>
#include <QMouseEvent>

#include "controls/skin/Theme.h"

namespace tradeprog {
namespace {

using controls::theme::Buy, controls::theme::Sell, controls::theme::Text;

}  // namespace

TQuoteLadder::TQuoteLadder(QWidget* parent) : QWidget(parent) {
    auto* layout = new QGridLayout(this);
    layout->setContentsMargins(8, 4, 8, 4);
    layout->setVerticalSpacing(1);
    layout->setColumnStretch(1, 1);
    using Q = TClientQuote;
    AddRow(QStringLiteral("卖③"), Q::Ask3, Q::AskVolume3, Sell);
    AddRow(QStringLiteral("卖②"), Q::Ask2, Q::AskVolume2, Sell);
    AddRow(QStringLiteral("卖①"), Q::Ask1, Q::AskVolume1, Sell);
    bestAsk_ = rows_.last().Value;
    AddRow(QStringLiteral("最新"), Q::Last, -1, Text);
    AddRow(QStringLiteral("买①"), Q::Bid1, Q::BidVolume1, Buy);
    bestBid_ = rows_.last().Value;
    AddRow(QStringLiteral("买②"), Q::Bid2, Q::BidVolume2, Buy);
    AddRow(QStringLiteral("买③"), Q::Bid3, Q::BidVolume3, Buy);
    AddRow(QStringLiteral("涨停"), Q::LimitUp, -1, Text);
    AddRow(QStringLiteral("跌停"), Q::LimitDown, -1, Text);
    AddRow(QStringLiteral("涨跌"), Q::Change, -1, Text);
    AddRow(QStringLiteral("均价"), Q::Average, -1, Text);
    layout->setRowStretch(int(rows_.size()), 1);
    bestAsk_->setToolTip(QStringLiteral("左键点击卖行情生成买单"));
    bestBid_->setToolTip(QStringLiteral("左键点击买行情生成卖单"));
    for (QWidget* price : {bestAsk_, bestBid_}) {
        price->setCursor(Qt::PointingHandCursor);
        price->installEventFilter(this);
    }
    ShowQuote(nullptr, {});
}

void TQuoteLadder::AddRow(const QString& caption, TClientQuote::EField price, int volume,
                          const QColor& color) {
    auto* layout = static_cast<QGridLayout*>(this->layout());
    const int line = int(rows_.size());
    const auto label = [&](const QString& text, int column) {
        auto* made = new QLabel(text);
        QPalette colors = made->palette();
        colors.setColor(QPalette::WindowText, color);
        colors.setColor(QPalette::Disabled, QPalette::WindowText, color.darker());
        made->setPalette(colors);
        if (column > 0) made->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        layout->addWidget(made, line, column);
        return made;
    };
    label(caption, 0);
    QLabel* value = label({}, 1);
    value->setMinimumWidth(64);
    QLabel* volumeValue = volume < 0 ? nullptr : label({}, 2);
    if (volumeValue) volumeValue->setMinimumWidth(44);
    rows_.append({price, value, volume, volumeValue});
}

void TQuoteLadder::ShowQuote(const TClientQuote* quote, const TPriceLimits& limits) {
    const QString none = QStringLiteral("—");
    setEnabled(quote == nullptr || quote->IsLive());  // so that no click starts an order at an old price
    for (const TRow& row : rows_) {
        const QString limit = row.Price == TClientQuote::LimitUp     ? limits.UpText
                              : row.Price == TClientQuote::LimitDown ? limits.DownText
                                                                     : QString();
        row.Value->setText(!limit.isEmpty() ? limit : quote ? quote->Price(row.Price) : none);
        if (row.VolumeValue)
            row.VolumeValue->setText(quote ? quote->Text(TClientQuote::EField(row.Volume)) : none);
    }
}

bool TQuoteLadder::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::MouseButtonRelease &&
        static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton) {
        if (watched == bestAsk_) Q_EMIT AskClicked();
        if (watched == bestBid_) Q_EMIT BidClicked();
    }
    return QWidget::eventFilter(watched, event);
}

}  // namespace tradeprog
