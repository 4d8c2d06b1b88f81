#include "autotrade/Register.h"

#include <QAction>
#include <QPointer>

#include "autotrade/ArbitrageForm.h"
#include "autotrade/AutoPages.h"
#include "autotrade/BankerForm.h"
#include "autotrade/TraderForm.h"
#include "foundation/ArmedFile.h"
#include "foundation/Dialogs.h"
#include "tradedesk/TradeDesk.h"
#include "trading/auto/DataReceive.h"

namespace autotrade {

namespace {

using trading::TDataReceive;

/// Automatic trading with its windows. The program has one such object.
class TAutoTrading : public QObject {
public:
    explicit TAutoTrading(tradedesk::ITradeDesk& desk)
        : desk_(desk), autoTrading_(desk.GetSession(), desk.GetServices()) {
        connect(&autoTrading_, &TDataReceive::CodesChanged, this,
                [this] { desk_.Watch(&autoTrading_, autoTrading_.GetCodes()); });
        connect(&desk_.Quotes(), &tradedesk::TDeskQuotes::Changed, &autoTrading_, &TDataReceive::OnRealHQ);
        connect(&desk_.Quotes(), &tradedesk::TDeskQuotes::Updated, &autoTrading_,
                &TDataReceive::OnQuotesUpdated);
        connect(&desk_.Quotes(), &tradedesk::TDeskQuotes::TablesReloaded, &autoTrading_,
                &TDataReceive::FindCodes);
        connect(&autoTrading_, &TDataReceive::Acted, this,
                [this](const QString& text) { desk_.AddLog(text); });
        connect(&autoTrading_, &TDataReceive::Warned, this,
                [this](const QString& text, foundation::EMessageKind kind) {
                    desk_.AddLog(text);
                    desk_.AskOrders();  // the message may be about an order without a report
                    foundation::GetDialogs().Tell(text, kind);
                });
        connect(&autoTrading_, &TDataReceive::OrderPlaced, this,
                [this](const trading::TPlacedOrder& order) { desk_.AddPlacedOrder(order); });
        // Queued, so that the trading window is shown first.
        QMetaObject::invokeMethod(this, &TAutoTrading::TellLeft, Qt::QueuedConnection);
        connect(&autoTrading_, &TDataReceive::Changed, this, &TAutoTrading::KeepArmed);
        desk_.AddEndWarning(this, [this] { return autoTrading_.GetEndWarning(); });

        AddTool(trader_, QStringLiteral("交易师"), [this] {
            if (!traderForm_) traderForm_ = new TfrmTrader(desk_, autoTrading_, desk_.GetWindow());
            return traderForm_.data();
        });
        AddTool(arbitrage_, QStringLiteral("套利宝"), [this] {
            if (!arbitrageForm_) arbitrageForm_ = new TfrmArbitrage(desk_, autoTrading_, desk_.GetWindow());
            return arbitrageForm_.data();
        });
        AddTool(banker_, QStringLiteral("庄家控价"), [this] {
            if (!bankerForm_) bankerForm_ = new TfrmClientBanker(desk_, autoTrading_, desk_.GetWindow());
            return bankerForm_.data();
        });
        desk_.AddPages(QStringLiteral("交易师"), MakeTraderPages(autoTrading_));
        desk_.AddPages(QStringLiteral("套利宝"), new TAutoLists(autoTrading_, trading::EAutoKind::Spread));
        desk_.AddPages(QStringLiteral("庄家控价"), new TBankerPages(autoTrading_));
    }

    ~TAutoTrading() override {
        // The windows use `autoTrading_`, so they are deleted before it.
        delete traderForm_;
        delete arbitrageForm_;
        delete bankerForm_;
    }

private:
    template <typename TOpen>
    void AddTool(QAction& tool, const QString& caption, TOpen open) {
        tool.setText(caption);
        connect(&tool, &QAction::triggered, this, [open] {
            QWidget* const window = open();
            window->show();
            dialogs::BringToFront(*window);
        });
        desk_.AddTool(&tool);
    }

    void KeepArmed() {
        QStringList lines = autoTrading_.Tables().DescribeArmed(autoTrading_.Now());
        // Names the counter, as the next run may log in at another one, with an account of the same name.
        const QString counter = desk_.GetSession().Servers().GetLast() + u' ';
        for (QString& line : lines)
            line.prepend(counter);
        armed_.Write(lines);
    }

    void TellLeft() {
        const QStringList left = armed_.TakeLeft();
        KeepArmed();
        if (left.isEmpty()) return;
        const QString text =
            QStringLiteral("上次运行结束时，自动交易监控着下面这些。现在没有人监控，请核对持仓和委托：\r\n") +
            left.join(QStringLiteral("；\r\n"));
        desk_.AddLog(text);
        foundation::GetDialogs().Tell(text, foundation::EMessageKind::Urgent);
    }

    tradedesk::ITradeDesk& desk_;
    foundation::TArmedFile armed_;
    TDataReceive autoTrading_;
    QAction trader_, arbitrage_, banker_;
    QPointer<TfrmTrader> traderForm_;
    QPointer<TfrmArbitrage> arbitrageForm_;
    QPointer<TfrmClientBanker> bankerForm_;
};

}  // namespace

void RegisterDesk(tradedesk::TDeskRegistry& registry) {
    registry.Add([](tradedesk::ITradeDesk& desk) { desk.AddService(std::make_unique<TAutoTrading>(desk)); });
}

}  // namespace autotrade
