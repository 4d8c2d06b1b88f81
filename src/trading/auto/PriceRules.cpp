#include "trading/auto/PriceRules.h"

#include <algorithm>

#include "foundation/Dialogs.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr int CheckWait = 20;  // seconds between two orders of a rule
constexpr int MaxQuantity = 0xFFFF, WholeShare = 100;
const QString ShareSection = QStringLiteral("Config"), NoOrder = QStringLiteral("0"),
              TimeForm = QStringLiteral("hhmmss");

}  // namespace

TPriceRules::TPriceRules(IAutoPort& port, QString folder)
    : port_(port),
      folder_(std::move(folder)),
      path_(folder_ + port.Now().toString(QStringLiteral("yyyyMMdd")) + QStringLiteral(".ini")),
      orders_([this](int order) { OrderChanged(order); }) {
    Read();
}

TPriceRule* TPriceRules::Find(const QString& key) {
    const auto rule =
        std::ranges::find_if(rules_, [&](const TPriceRule& candidate) { return candidate.Key() == key; });
    return rule == rules_.end() ? nullptr : &*rule;
}

bool TPriceRules::HasOrder(const QString& key) const {
    for (int id = 0; id < orders_.Count(); ++id)
        if (keys_[id] == key && orders_.Get(id).Works() && !orders_.Get(id).IsMissed) return true;
    return false;
}

void TPriceRules::Read() {
    bool isRead = false;
    const QByteArray bytes = platform::ReadWholeFile(platform::ResolvePath(path_), &isRead);
    if (!isRead) return;
    known_ = bytes;
    const auto file = platform::TIniFile::FromBytes(bytes);
    std::vector<TPriceRule> rules;
    for (const QString& section : file.ReadSections()) {
        const qsizetype dash = section.lastIndexOf(u'-');
        if (dash <= 0) continue;
        const auto text = [&](const char16_t* key) {
            return file.ReadString(section, QString::fromUtf16(key));
        };
        TPriceRule rule{section.first(dash), section.mid(dash + 1)};
        rule.State = ERuleState(std::clamp(text(u"State").toInt(), 0, 2));
        rule.Market = text(u"Market");
        rule.Code = text(u"Code");
        const int kind = file.ReadInteger(section, QStringLiteral("BankerType"), int(ERuleKind::BuyBelow));
        if (kind == int(ERuleKind::BuyBelow) || kind == int(ERuleKind::SellAbove))
            rule.Kind = ERuleKind(kind);
        rule.Price = text(u"Price");
        if (const QString orderNo = text(u"EntrustSerial"); !orderNo.isEmpty()) rule.EntrustSerial = orderNo;
        rule.LastChkTime = text(u"LastChkTime").toInt();
        if (const TPriceRule* const before = Find(section)) {
            rule.CheckedAt = before->CheckedAt;
            if (HasOrder(section)) {
                rule.EntrustSerial = before->EntrustSerial;
                if (rule.State == ERuleState::Armed) rule.State = ERuleState::Working;
            }
        } else {
            const QTime time =
                QTime::fromString(QStringLiteral("%1").arg(rule.LastChkTime, 6, 10, QChar(u'0')), TimeForm);
            if (rule.LastChkTime > 0) rule.CheckedAt = QDateTime(port_.Now().date(), time, Qt::UTC);
            if (rule.EntrustSerial != NoOrder) {
                keys_.push_back(section);
                orders_.Adopt({rule.EntrustSerial, rule.Account, rule.Code}, port_.Now());
            }
        }
        rules.push_back(std::move(rule));
    }
    rules_ = std::move(rules);
    FindCodes();
}

void TPriceRules::Write(const QString& deletedKey) {
    auto file = platform::TIniFile::FromBytes(known_);
    if (!deletedKey.isEmpty()) file.EraseSection(deletedKey);
    for (const TPriceRule& rule : rules_) {
        const QString section = rule.Key();
        file.WriteInteger(section, QStringLiteral("State"), int(rule.State));
        file.WriteString(section, QStringLiteral("Market"), rule.Market);
        file.WriteString(section, QStringLiteral("Code"), rule.Code);
        file.WriteInteger(section, QStringLiteral("BankerType"), int(rule.Kind));
        file.WriteString(section, QStringLiteral("Price"), rule.Price);
        file.WriteString(section, QStringLiteral("EntrustSerial"), rule.EntrustSerial);
        file.WriteInteger(section, QStringLiteral("LastChkTime"), rule.LastChkTime);
        file.WriteInteger(section, QStringLiteral("LastEnTime"), 0);
    }
    const QByteArray bytes = file.ToBytes();
    QString error;
    if (platform::WriteFileSafely(platform::ResolvePath(path_), bytes, &error))
        known_ = bytes;
    else
        foundation::ReportUnsaved(error);
}

bool TPriceRules::Tick() {
    bool isRead = false;
    const QByteArray bytes = platform::ReadWholeFile(platform::ResolvePath(path_), &isRead);
    if (!isRead || bytes == known_) return false;
    Read();
    return true;
}

QString TPriceRules::Add(const QStringList& accounts, const QString& market,
                         const datacenter::TQuoteCode& quoteCode, const QString& code, ERuleKind kind,
                         const QString& price) {
    if (code.isEmpty()) return QStringLiteral("请选择代码");
    if (quoteCode.IsEmpty()) return QStringLiteral("合约“%1”没有行情，不能控价").arg(code);
    if (accounts.isEmpty()) return QStringLiteral("请选择帐号");
    if (price.trimmed().isEmpty()) return QStringLiteral("请填写开仓触发价格");
    bool isNumber = false;
    if (ToUnits(price.trimmed().toDouble(&isNumber)) <= 0 || !isNumber)
        return QStringLiteral("触发价格必须是大于0的数字");
    if (kind == ERuleKind::None) return QStringLiteral("请选择做多或做空");
    Tick();
    const QDateTime now = port_.Now();
    const auto isTaken = [&](const QString& id) {
        return std::ranges::any_of(accounts,
                                   [&](const QString& account) { return Find(account + u'-' + id); });
    };
    QDateTime madeAt = now;
    while (isTaken(madeAt.toString(TimeForm)))
        madeAt = madeAt.addSecs(1);
    for (const QString& account : accounts) {
        TPriceRule rule{account, madeAt.toString(TimeForm)};
        rule.Market = market;
        rule.Code = code;
        rule.Kind = kind;
        rule.Price = price.trimmed();
        rule.QuoteCode = quoteCode;
        rules_.push_back(std::move(rule));
    }
    Write();
    return {};
}

void TPriceRules::Enable(const QString& key) {
    Tick();
    TPriceRule* const rule = Find(key);
    if (!rule || rule->State != ERuleState::Disabled) return;
    rule->State = rule->EntrustSerial != NoOrder || HasOrder(key) ? ERuleState::Working : ERuleState::Armed;
    Write();
}

void TPriceRules::Disable(const QString& key) {
    Tick();
    TPriceRule* const rule = Find(key);
    if (!rule) return;
    rule->State = ERuleState::Disabled;
    Write();
}

void TPriceRules::Delete(const QString& key) {
    Tick();
    std::erase_if(rules_, [&](const TPriceRule& rule) { return rule.Key() == key; });
    Write(key);
}

int TPriceRules::GetShare(const QString& account) const {
    const platform::TIniFile file(folder_ + QStringLiteral("UserCfg.ini"));
    return std::clamp(file.ReadInteger(ShareSection, account, WholeShare), 1, WholeShare);
}

void TPriceRules::SetShare(const QString& account, int percent) {
    platform::TIniFile file(folder_ + QStringLiteral("UserCfg.ini"));
    file.WriteInteger(ShareSection, account, std::clamp(percent, 1, WholeShare));
    QString error;
    if (!file.Save(&error)) foundation::ReportUnsaved(error);
}

void TPriceRules::SetAccounts(const QStringList& accounts,
                              std::function<datacenter::TQuoteCode(const QString&)> findCode) {
    for (const TPriceRule& rule : rules_)
        if (rule.State == ERuleState::Working && rule.EntrustSerial == NoOrder && !HasOrder(rule.Key()) &&
            accounts.contains(rule.Account) && !accounts_.contains(rule.Account))
            port_.Warn(QStringLiteral("庄家控价%1：帐户%2 %3 上次的委托没有得到答复，请核对当日委托，"
                                      "然后禁用再启用这条规则。")
                           .arg(rule.Id, rule.Account, rule.Code));
    accounts_ = accounts;
    findCode_ = std::move(findCode);
    FindCodes();
}

void TPriceRules::FindCodes() {
    for (TPriceRule& rule : rules_)
        if (rule.QuoteCode.IsEmpty() && findCode_) rule.QuoteCode = findCode_(rule.Code);
}

QList<datacenter::TQuoteCode> TPriceRules::GetCodes() const {
    QList<datacenter::TQuoteCode> codes;
    for (const TPriceRule& rule : rules_)
        if (rule.State != ERuleState::Disabled && accounts_.contains(rule.Account) &&
            !rule.QuoteCode.IsEmpty() && !codes.contains(rule.QuoteCode))
            codes += rule.QuoteCode;
    return codes;
}

int TPriceRules::CountArmed() const {
    return int(std::ranges::count_if(rules_, [this](const TPriceRule& rule) {
        return rule.State != ERuleState::Disabled && accounts_.contains(rule.Account);
    }));
}

void TPriceRules::Check(const datacenter::TQuoteCode& code, const TLivePrices& prices) {
    const QDateTime now = port_.Now();
    for (size_t i = 0; i < rules_.size(); ++i) {  // sending may change them
        TPriceRule& rule = rules_[i];
        const qint64 passed = rule.CheckedAt.isValid() ? rule.CheckedAt.secsTo(now) : CheckWait;
        // Below 0 the clock was set back: that must not hold a rule up.
        if (rule.State != ERuleState::Armed || !(rule.QuoteCode == code) ||
            !accounts_.contains(rule.Account) || (passed >= 0 && passed < CheckWait))
            continue;
        const qint64 limit = ToUnits(rule.Price.toDouble());
        const bool isBuy = rule.Kind == ERuleKind::BuyBelow;
        const qint64 price = isBuy ? prices.Ask : prices.Bid;
        if (limit <= 0 || price <= 0 || rule.Kind == ERuleKind::None ||
            (isBuy ? limit <= price : limit >= price))
            continue;
        const qint64 quantity =
            qint64(isBuy ? prices.AskVolume : prices.BidVolume) * GetShare(rule.Account) / WholeShare;
        if (quantity == 0 || HasOrder(rule.Key())) continue;
        if (Tick()) return;  // the next quote finds other rules
        Send(rule, isBuy ? EBuySell::Buy : EBuySell::Sell, price, prices.Decimals,
             int(std::min<qint64>(quantity, MaxQuantity)));
    }
}

void TPriceRules::Send(TPriceRule& rule, EBuySell side, qint64 price, int decimals, int quantity) {
    rule.State = ERuleState::Working;
    rule.CheckedAt = port_.Now();
    rule.LastChkTime = rule.CheckedAt.toString(TimeForm).toInt();
    const int id = orders_.Start({{},
                                  rule.Account,
                                  rule.Code,
                                  side,
                                  EOpenClose::Open,
                                  FixedPriceText(price, std::max(decimals, 1)),
                                  quantity},
                                 port_.Now());
    keys_.push_back(rule.Key());
    Write();
    port_.Send(orders_.Get(id).Order, [this, id](const TTradeAnswer& answer) { Answered(id, answer); });
}

QString TPriceRules::Describe(int id) const {
    const TPlacedOrder& order = orders_.Get(id).Order;
    return QStringLiteral("庄家控价%1：帐户%2 %3 %4%5手，价格%6")
        .arg(keys_[id].section(u'-', -1), order.Account, order.Code, BuySellText(order.BuySell),
             QString::number(order.Quantity), order.Price);
}

void TPriceRules::Answered(int id, const TTradeAnswer& answer) {
    if (!orders_.TakeAnswer(id, port_.Type(), answer, port_.Now())) port_.AskCounter();
    const TMachineOrder& order = orders_.Get(id);
    const QString key = keys_[id], text = Describe(id) + u'：';
    if (order.State == EMachineState::Working) {
        port_.Placed(order.Order);
        OrderChanged(id);
    } else if (order.State == EMachineState::Nameless) {
        if (!order.IsAnswered) {
            fateless_ += id;
            return port_.Warn(text +
                              QStringLiteral("委托已经发出，但没有收到柜台的完整答复，正在核对当日委托。"
                                             "这条规则暂时不再下单。"));
        }
    } else
        Rearm(key);
    port_.Log(text + answer.Text);
}

void TPriceRules::OrderChanged(int id) {
    const TMachineOrder& order = orders_.Get(id);
    if (order.IsMissed) {
        fateless_ += id;
        Tick();
        if (TPriceRule* const rule = Find(keys_[id]); rule && !HasOrder(rule->Key())) {
            rule->EntrustSerial = NoOrder;  // or the rule could never be armed again
            Write();
        }
        return port_.Warn(Describe(id) +
                          QStringLiteral("：柜台的当日委托里找不到它。请核对后禁用再启用这条规则。"));
    }
    if (fateless_.remove(id))
        port_.Log(Describe(id) + QStringLiteral("：柜台受理了这笔委托，委托号%1。").arg(order.Order.OrderNo));
    if (!order.Works()) return Rearm(keys_[id]);
    Tick();
    TPriceRule* const rule = Find(keys_[id]);
    if (!rule || order.Order.OrderNo.isEmpty() ||
        (rule->EntrustSerial == order.Order.OrderNo && rule->State != ERuleState::Armed))
        return;
    rule->EntrustSerial = order.Order.OrderNo;
    if (rule->State == ERuleState::Armed) rule->State = ERuleState::Working;
    Write();
}

void TPriceRules::Rearm(const QString& key) {
    Tick();
    TPriceRule* const rule = Find(key);
    if (!rule || HasOrder(key)) return;
    rule->EntrustSerial = NoOrder;
    if (rule->State == ERuleState::Working) rule->State = ERuleState::Armed;
    Write();
}

}  // namespace trading
