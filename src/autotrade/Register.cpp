#include "autotrade/Register.h"

#include <QAction>
#include <QPointer>

#include "autotrade/ArbitrageForm.h"
#include "autotrade/AutoPages.h"
#include "autotrade/BankerForm.h"
#include "autotrade/TraderForm.h"
#include "dialogs/Note.h"
#include "foundation/ArmedFile.h"
#include "tradedesk/TradeDesk.h"
#include "trading/auto/DataReceive.h"

namespace autotrade {

namespace {

using trading::TDataReceive;

/// Automatic trading with its windows. The program has one such object.
class TAutoTrading : public QObject {
public:
    explicit TAutoTrading(tradedesk::ITradeDesk& desk)
        : desk_(desk), machine_(desk.GetSession(), desk.GetServices()) {
        connect(&machine_, &TDataReceive::CodesChanged, this,
                [this] { desk_.Watch(&machine_, machine_.GetCodes()); });
        connect(&desk_.Quotes(), &tradedesk::TDeskQuotes::Changed, &machine_, &TDataReceive::OnRealHQ);
        connect(&desk_.Quotes(), &tradedesk::TDeskQuotes::Updated, &machine_, &TDataReceive::OnQuotesUpdated);
        connect(&machine_, &TDataReceive::Acted, this, [this](const QString& text) { desk_.AddLog(text); });
        connect(&machine_, &TDataReceive::Warned, this, [this](const QString& text, foundation::ENews news) {
            desk_.AddLog(text);
            desk_.AskOrders();  // the message may be about an order without a report
            Tell(text, news);
        });
        connect(&machine_, &TDataReceive::OrderPlaced, this,
                [this](const trading::TPlacedOrder& order) { desk_.AddPlacedOrder(order); });
        // Queued, so that the trading window is shown first.
        QMetaObject::invokeMethod(this, &TAutoTrading::TellLeft, Qt::QueuedConnection);
        connect(&machine_, &TDataReceive::Changed, this, &TAutoTrading::KeepArmed);
        desk_.AddEndWarning(this, [this] { return machine_.GetEndWarning(); });

        AddTool(trader_, QStringLiteral("交易师"), [this] {
            if (!traderForm_) traderForm_ = new TfrmTrader(desk_, machine_, desk_.GetWindow());
            return traderForm_.data();
        });
        AddTool(arbitrage_, QStringLiteral("套利宝"), [this] {
            if (!arbitrageForm_) arbitrageForm_ = new TfrmArbitrage(desk_, machine_, desk_.GetWindow());
            return arbitrageForm_.data();
        });
        AddTool(banker_, QStringLiteral("庄家控价"), [this] {
            if (!bankerForm_) bankerForm_ = new TfrmClientBanker(desk_, machine_, desk_.GetWindow());
            return bankerForm_.data();
        });
        desk_.AddPages(QStringLiteral("交易师"), MakeTraderPages(machine_));
        desk_.AddPages(QStringLiteral("套利宝"), new TAutoLists(machine_, trading::EAutoKind::Spread));
        desk_.AddPages(QStringLiteral("庄家控价"), new TBankerPages(machine_));
    }

    ~TAutoTrading() override {
        // The windows use `machine_`, so they are deleted before it.
        delete traderForm_;
        delete arbitrageForm_;
        delete bankerForm_;
        delete note_;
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
        QStringList lines = machine_.Tables().DescribeArmed(machine_.Now());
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
        Tell(text, foundation::ENews::Urgent);
    }

    void Tell(const QString& text, foundation::ENews news) {
        if (!note_) note_ = new dialogs::TNote(QStringLiteral("自动交易提醒"), *desk_.GetWindow());
        note_->Add(text, news);
    }

    tradedesk::ITradeDesk& desk_;
    foundation::TArmedFile armed_;
    TDataReceive machine_;
    QAction trader_, arbitrage_, banker_;
    QPointer<TfrmTrader> traderForm_;
    QPointer<TfrmArbitrage> arbitrageForm_;
    QPointer<TfrmClientBanker> bankerForm_;
    QPointer<dialogs::TNote> note_;
};

}  // namespace

void RegisterDesk(tradedesk::TDeskRegistry& registry) {
    registry.Add([](tradedesk::ITradeDesk& desk) { desk.AddService(std::make_unique<TAutoTrading>(desk)); });
}

}  // namespace autotrade
