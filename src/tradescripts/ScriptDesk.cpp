#include "tradescripts/ScriptDesk.h"

#include <cmath>

#include "datacenter/QuotePrices.h"
#include "dialogs/HintAtControl.h"
#include "foundation/Dialogs.h"
#include "foundation/Texts.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "tradedesk/SendOrder.h"
#include "tradescripts/ManageForm.h"

namespace tradescripts {

namespace {

const QString ConfigSection = QStringLiteral("CONFIG"), HintKey = QStringLiteral("ShowScriptHint");

/// Whether a change of this field starts scripts: last and average price, bids and asks, but no volumes.
bool StartsScripts(int field) {
    return field == datacenter::FieldLast || field == datacenter::FieldAverage ||
           (field >= datacenter::FieldBid1 && field <= datacenter::FieldAskVolume5 && field % 2 == 0);
}

TScriptHQ MakeQuote(const datacenter::TQuoteRecord& quote, const QString& tradeCode, int decimals) {
    const double scale = foundation::PowerOf10(decimals);
    TScriptHQ hq;
    hq.TradeCode = tradeCode;
    hq.Open_Price = quote.Open / scale;
    hq.High_Price = quote.High / scale;
    hq.Low_Price = quote.Low / scale;
    hq.Close_Price = quote.PrevClose / scale;
    hq.Last_Price = quote.Last / scale;
    hq.Accept_Vol = qint32(quote.Volume);
    hq.Accept_Money = double(datacenter::ReadAmount(quote.Amount)) / scale;
    hq.Hold_Vol = qint32(quote.OpenInterest);
    hq.Account_Price = quote.Average / scale;
    hq.Fore_Close_Price = quote.PrevSettlement / scale;
    const auto level = [scale](const datacenter::TQuoteLevel& from, double& price, qint32& volume) {
        price = from.Price / scale;
        volume = qint32(from.Volume);
    };
    level(quote.Bid[0], hq.Buy_Price, hq.Buy_Vol);
    level(quote.Bid[1], hq.Buy_Price2, hq.Buy_Vol2);
    level(quote.Bid[2], hq.Buy_Price3, hq.Buy_Vol3);
    level(quote.Ask[0], hq.Sell_Price, hq.Sell_Vol);
    level(quote.Ask[1], hq.Sell_Price2, hq.Sell_Vol2);
    level(quote.Ask[2], hq.Sell_Price3, hq.Sell_Vol3);
    hq.Buy_Num = qint32(quote.OuterVolume);
    hq.Sell_Num = qint32(quote.InnerVolume);
    hq.Current_Accept_Vol = quote.LastVolume;
    hq.Current_Hold_Vol = quote.OpenInterestChange;
    hq.LastCloseHold = qint32(quote.PrevOpenInterest);
    return hq;
}

/// The side whose number in request lines is this digit; `None` for any other character.
template <typename TSide>
TSide ReadSide(QChar letter, TSide last) {
    const int number = letter.unicode() - u'0';
    return number > 0 && number <= int(last) ? TSide(number) : TSide::None;
}

trading::EBuySell BuySellOf(const TScriptOrder& order) {
    return ReadSide(order.BS, trading::EBuySell::Sell);
}

trading::EOpenClose OpenCloseOf(const TScriptOrder& order) {
    return ReadSide(order.KP, trading::EOpenClose::CloseToday);
}

/// Why the order can't be sent; empty if it can.
QString GetRefusal(const TScriptOrder& order) {
    if (order.Code.isEmpty()) return QStringLiteral("没有合约");
    if (order.Amount < 1 || order.Amount > trading::TCommon::LargestQuantity)
        return QStringLiteral("手数不正确");
    if (!std::isfinite(order.Price) || order.Price < 0) return QStringLiteral("价格不正确");
    if (BuySellOf(order) == trading::EBuySell::None)
        return QStringLiteral("买卖方向不正确，应当是 1(买入)或 2(卖出)");
    if (OpenCloseOf(order) == trading::EOpenClose::None)
        return QStringLiteral("开平方向不正确，应当是 1(开仓)、2(平仓)、3(指定平仓)或 4(平今仓)");
    return {};
}

}  // namespace

TScriptDesk::TScriptDesk(tradedesk::ITradeDesk& desk)
    : desk_(desk),
      engine_(
          [this](const TScriptOrder& order, const TAnswered& answered) { PlaceScriptOrder(order, answered); },
          [this](const QString& code) { return GetQuote(tradeCodes_.key(code)); }) {
    manage_.setText(QStringLiteral("程序化交易"));
    run_.setText(QStringLiteral("执行程序化脚本"));
    run_.setCheckable(true);
    desk_.AddTool(&manage_);
    box_ = desk_.AddTool(&run_);
    connect(&manage_, &QAction::triggered, this, &TScriptDesk::ShowManager);
    connect(&run_, &QAction::toggled, this, &TScriptDesk::SwitchOn);
    connect(&engine_, &TScriptEngine::Told, this, [this](const QString& text) { desk_.ShowFailure(text); });
    connect(&engine_, &TScriptEngine::Changed, this, [this] {
        WatchCodes();
        if (engine_.IsOn()) TellIdleScripts();  // a script may have been loaded only now
    });
    using trading::TTradeSession;
    connect(&desk_.GetSession(), &TTradeSession::AccountAdded, this, [this] {
        WatchCodes();
        if (engine_.IsOn())
            TellAccounts(QStringLiteral("程序化脚本正在执行，从现在起也在帐户%1上下单。")
                             .arg(desk_.GetSession().AccountNames().last()),
                         foundation::EMessageKind::UntilClosed);
    });
    connect(&desk_.GetSession(), &TTradeSession::CodesChanged, this, &TScriptDesk::WatchCodes);
    connect(&desk_.GetSession(), &TTradeSession::LoginLost, this, [this](const QString& account) {
        if (engine_.IsAnyReady())
            desk_.AddLog(QStringLiteral("帐户%1重新登录以前，程序化脚本不在它上面下单。").arg(account));
    });
    connect(&desk_.Quotes(), &tradedesk::TDeskQuotes::Changed, this, &TScriptDesk::TakeChange);
    connect(&desk_.Quotes(), &tradedesk::TDeskQuotes::TablesReloaded, this, [this] {
        WatchCodes();
        if (engine_.IsOn()) TellIdleScripts();  // a contract may be missing now
    });
    connect(&desk_.Quotes(), &tradedesk::TDeskQuotes::Updated, this, [this] {
        // The quote server may list a new contract later than the counter.
        const QStringList wanted = engine_.GetCodes(), watched = tradeCodes_.values();
        if (std::ranges::any_of(wanted, [&](const QString& code) { return !watched.contains(code); }))
            WatchCodes();
        changed_ += std::exchange(missed_, {});
        FeedScripts();
    });
    desk_.AddEndWarning(this, [this] {
        return engine_.IsAnyReady() ? QStringLiteral("程序化交易脚本正在执行，退出后不再下单。") : QString();
    });
}

void TScriptDesk::SwitchOn(bool on) {
    if (on) WatchCodes();  // the quote server's codes may have come after the login
    QStringList accounts;
    for (const int account : GetAccounts())
        accounts += desk_.GetSession().Accounts()[size_t(account)].Name;
    if (on && !accounts.isEmpty())
        TellAccounts(QStringLiteral("开始执行程序化脚本，每笔委托都发给帐户%1。").arg(accounts.join(u'、')),
                     foundation::EMessageKind::Passing);
    else
        desk_.AddLog(on ? QStringLiteral("开始执行程序化脚本") : QStringLiteral("停止执行程序化脚本"));
    engine_.SetOn(on);
    toldIdle_.clear();
    if (on) TellIdleScripts();
}

void TScriptDesk::TellAccounts(const QString& text, foundation::EMessageKind kind) {
    desk_.AddLog(text);
    foundation::GetDialogs().Tell(text, kind);
}

void TScriptDesk::TellIdleScripts() {
    for (const auto& script : engine_.Scripts()) {
        const bool isLoading = !script->Loaded.Program && script->Loaded.Problem.isEmpty();
        const QString name = engine_.GetName(*script->Entry);
        if (!script->Entry->YesNo || isLoading || toldIdle_.contains(name)) continue;
        const QStringList codes = CutCodes(script->Entry->Codes());
        QStringList missing = codes;
        missing.removeIf([this](const QString& code) { return tradeCodes_.values().contains(code); });
        QString reason = script->Loaded.Problem;
        const bool isPart = reason.isEmpty() && missing.size() < codes.size();
        if (reason.isEmpty() && !missing.isEmpty())
            reason = QStringLiteral("帐户不能交易合约 ") + missing.join(u',');
        if (reason.isEmpty()) continue;
        toldIdle_ += name;
        desk_.ShowFailure(
            (isPart ? QStringLiteral("脚本“%1”只对其它合约运行：%2") : QStringLiteral("脚本“%1”不会运行：%2"))
                .arg(name, reason));
    }
}

void TScriptDesk::ShowManager() {
    if (desk_.GetSession().Accounts().empty())
        return foundation::GetDialogs().ShowMessage(QStringLiteral("尚未登录帐号!"));
    const bool wasOn = run_.isChecked();
    run_.setChecked(false);
    TForm_manage(engine_, desk_.GetWindow()).exec();

    platform::TIniFile config(platform::AppPath(QStringLiteral("TradeConfig.cfg")));
    if (wasOn) desk_.AddLog(QStringLiteral("程序化脚本已经停止。要继续执行，请重新勾选“执行程序化脚本”。"));
    if (!config.ReadBool(ConfigSection, HintKey, true)) return;
    if (!dialogs::ShowHintAtControl(box_, QStringLiteral("要执行选中脚本请勾选此处!"), true)) return;
    config.WriteInteger(ConfigSection, HintKey, 0);
    QString error;
    if (!config.Save(&error)) foundation::ReportUnsaved(error);
}

void TScriptDesk::WatchCodes() {
    tradeCodes_.clear();
    for (const QString& tradeCode : engine_.GetCodes())
        if (const datacenter::TQuoteCode code = desk_.QuoteCodeOfTradeCode(tradeCode); !code.IsEmpty())
            tradeCodes_[code] = tradeCode;
    engine_.SetTradeCodes(tradeCodes_.values());
    desk_.Watch(this, tradeCodes_.keys());
}

void TScriptDesk::TakeChange(const datacenter::TDailyHQ& change) {
    if (!engine_.IsOn() || !StartsScripts(change.Field) || !tradeCodes_.contains(change.Code)) return;
    // Each field of a quote is reported separately, but scripts run only once for all of them.
    if (changed_.isEmpty()) QMetaObject::invokeMethod(this, &TScriptDesk::FeedScripts, Qt::QueuedConnection);
    changed_ += change.Code;
}

std::vector<int> TScriptDesk::GetAccounts() const {
    const std::vector<trading::TTradeAccount>& accounts = desk_.GetSession().Accounts();
    std::vector<int> numbers;
    for (size_t account = 0; account < accounts.size(); ++account)
        if (!accounts[account].IsLost) numbers.push_back(int(account));
    return numbers;
}

void TScriptDesk::FeedScripts() {
    if (GetAccounts().empty()) return changed_.clear();
    for (const datacenter::TQuoteCode& code : std::exchange(changed_, {}))
        if (const auto quote = GetQuote(code)) engine_.RunForQuote(*quote);
}

std::optional<TScriptHQ> TScriptDesk::GetQuote(const datacenter::TQuoteCode& code) {
    const datacenter::TMarketServices& services = desk_.GetServices();
    if (!tradeCodes_.contains(code)) return {};
    // After an interruption or at the start of a day, the record still has old values, except in the field
    // that has changed.
    if (!services.Center.IsCurrent(code)) {
        missed_ += code;
        return {};
    }
    const datacenter::TQuoteRecord* const quote = services.Prices.GetQuoteRecord(code);
    if (!quote || !services.Center.IsLive(code)) return {};
    return MakeQuote(*quote, tradeCodes_[code], services.Codes.GetPriceDecimals(code));
}

void TScriptDesk::PlaceScriptOrder(const TScriptOrder& order, const TAnswered& answered) {
    desk_.AddLog(
        QStringLiteral("执行脚本委托(合约[%1],手数[%2],价格[%3],止损价[%4],买卖[%5],开平[%6],投套[%7])")
            .arg(order.Code, QString::number(order.Amount), QString::number(order.Price, 'f', 6),
                 QString::number(order.StopPrice, 'f', 2), QString(order.BS), QString(order.KP),
                 QString(order.HD)));
    if (const QString refusal = GetRefusal(order); !refusal.isEmpty()) {
        desk_.ShowFailure(QStringLiteral("脚本委托没有发出：") + refusal);
        return answered(true);  // counts as refused, so that a faulty script reaches its limit
    }
    if (order.Price == 0)
        desk_.ShowFailure(
            QStringLiteral("注意：脚本委托(合约%1)的价格是0，有的柜台会按市价成交。").arg(order.Code));
    const std::vector<int> accounts = GetAccounts();
    if (accounts.empty()) {
        desk_.ShowFailure(QStringLiteral("脚本委托没有发出：没有登录的帐户"));
        return answered(false);
    }
    struct TAnswers {
        size_t Missing;
        bool WasSent = false;
    };
    const auto answers = std::make_shared<TAnswers>(accounts.size());
    for (const int account : accounts)
        tradedesk::SendOrder(
            desk_, account,
            {.OrderNo = {},
             .Account = {},
             .Code = order.Code,
             .BuySell = BuySellOf(order),
             .OpenClose = OpenCloseOf(order),
             .Price = QString::number(order.Price, 'g', 15),
             .Quantity = order.Amount},
            [&desk = desk_, answers, answered](const tradedesk::TSentOrder& sent) {
                if (!sent.Answer.Ok)  // the log has the counter's answer right before this
                    desk.ShowFailure(
                        QStringLiteral("帐户%1的脚本委托没有确认成功，请核对。").arg(sent.Order.Account));
                if (trading::FateOfOrder(sent.Answer) != trading::EFate::NotSent) answers->WasSent = true;
                if (--answers->Missing == 0) answered(answers->WasSent);
            });
}

}  // namespace tradescripts
