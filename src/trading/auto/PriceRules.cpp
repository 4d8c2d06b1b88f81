#include "trading/auto/PriceRules.h"

#include <QDir>

#include <algorithm>
#include <functional>

#include "foundation/Dialogs.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr int CheckWait = 20;  // seconds between two orders of a rule
constexpr int MaxQuantity = 0xFFFF, WholeShare = 100;
constexpr qint64 SlowestQuote = 3000;    // ms for which a quote may still offer what was just bought
constexpr qint64 LongestDelay = 600000;  // ms by which quotes may be late before their server counts as lost
constexpr qint64 DealPatience = 5000, WriteAgainWait = 10000;
const QString ShareSection = QStringLiteral("Config"), NoOrder = QStringLiteral("0"),
              TimeForm = QStringLiteral("hhmmss"), DayForm = QStringLiteral("yyyyMMdd");

EBuySell SideOf(ERuleKind kind) {
    return kind == ERuleKind::BuyBelow ? EBuySell::Buy : EBuySell::Sell;
}

/// The moment when a rule of that day last sent an order, from the time of day. The day's night session may
/// continue after midnight.
QDateTime CheckedOn(int hhnnss, QDate day, const QDateTime& now) {
    const QTime time = QTime::fromString(QStringLiteral("%1").arg(hhnnss, 6, 10, QChar(u'0')), TimeForm);
    const QDateTime last = MomentOf(time, now);
    return last.date() <= day.addDays(1) ? last : QDateTime(day, time, Qt::UTC);
}

}  // namespace

TPriceRules::TPriceRules(IAutoPort& port, TOrderLedger& ledger, QString folder)
    : port_(port),
      ledger_(ledger),
      folder_(std::move(folder)),
      orders_(ledger, [this](TOrderId order) { OrderChanged(order); }) {
    Reread();
}

QString TPriceRules::PathOf(QDate day) const {
    return platform::ResolvePath(folder_ + day.toString(DayForm) + QStringLiteral(".ini"));
}

TPriceRule* TPriceRules::Find(const QString& key) {
    const auto rule =
        std::ranges::find_if(rules_, [&](const TPriceRule& candidate) { return candidate.Key() == key; });
    return rule == rules_.end() ? nullptr : &*rule;
}

bool TPriceRules::HasOrder(const QString& key) const {
    return std::ranges::any_of(sent_, [&](const auto& sent) {
        const TTrackedOrder& order = orders_.Get(sent.first);
        return sent.second.Key == key && order.Works() && !order.IsMissed;
    });
}

void TPriceRules::FindFiles() {
    today_ = port_.Now().date();
    std::map<QDate, QByteArray> files{{today_, {}}};
    QDate last;
    const QDir folder(platform::ResolvePath(folder_));
    for (const QString& name : folder.entryList({QStringLiteral("????????.ini")}, QDir::Files))
        if (const QDate day = QDate::fromString(name.section(u'.', 0, 0), DayForm); day >= today_)
            files[day];
        else if (day.isValid() && (!last.isValid() || day > last))
            last = day;
    if (last.isValid()) files[last];
    for (auto& [day, known] : files)
        if (const auto before = files_.find(day); before != files_.end()) known = before->second;
    files_ = std::move(files);
    std::erase_if(rules_, [this](const TPriceRule& rule) { return !files_.contains(rule.Day); });
    std::erase_if(sent_, [this](const auto& sent) {
        const TTrackedOrder& order = orders_.Get(sent.first);
        return !order.Works() && !IsListed(order);
    });
}

bool TPriceRules::Reread() {
    const bool isNewDay = today_ != port_.Now().date();
    if (isNewDay) FindFiles();
    const int before = CountArmed();
    bool isNew = false;
    for (const auto& [day, known] : std::map(files_)) {
        bool isRead = false;
        const QByteArray bytes = platform::ReadWholeFile(PathOf(day), &isRead);
        if (!isRead || bytes == known) continue;
        Read(day, bytes);
        isNew = true;
    }
    if (!isNew) return isNewDay;
    FindOrders();
    if (const int count = CountArmed(); count != before)
        port_.Tell(QStringLiteral("庄家控价：规则文件在程序以外被修改，有效的规则原来%1条，现在%2条。")
                       .arg(before)
                       .arg(count));
    return true;
}

void TPriceRules::Read(QDate day, const QByteArray& bytes) {
    files_[day] = bytes;
    std::vector<TPriceRule> rules = ReadRules(bytes, day);
    std::erase_if(rules, [this](const TPriceRule& rule) { return deleted_.contains(rule.Key()); });
    for (TPriceRule& rule : rules) {
        const TPriceRule* const before = Find(rule.Key());
        if (!before || before->Day != day) {
            if (rule.LastChkTime > 0) rule.CheckedAt = CheckedOn(rule.LastChkTime, day, port_.Now());
            continue;
        }
        if (before->State == ERuleState::Ended || (isUnwritten_ && before->State == ERuleState::Disabled))
            rule.State = before->State;
        rule.CheckedAt = before->CheckedAt;
        if (HasOrder(rule.Key())) {
            rule.EntrustSerial = before->EntrustSerial;
            if (rule.State == ERuleState::Armed) rule.State = ERuleState::Working;
        }
    }
    // Disabled rules of an earlier day are not needed any more.
    if (day < today_)
        std::erase_if(rules, [](const TPriceRule& rule) { return rule.State == ERuleState::Disabled; });
    std::erase_if(rules_, [day](const TPriceRule& rule) { return rule.Day == day; });
    rules_.insert(rules_.end(), rules.begin(), rules.end());
    std::ranges::stable_sort(rules_, std::ranges::greater(), &TPriceRule::Day);
    FindCodes();
    port_.NoteChange();
}

void TPriceRules::FindOrders() {
    bool isNew = false;
    for (TPriceRule& rule : rules_) {
        const QString key = rule.Key();
        if (!IsAccountLoggedIn(rule) || HasOrder(key)) continue;
        const bool isKnown = std::ranges::any_of(sent_, [&](const auto& sent) {
            return sent.second.Key == key && orders_.Get(sent.first).Order.OrderNo == rule.EntrustSerial;
        });
        if (rule.EntrustSerial != NoOrder && !isKnown) {
            const TOrderId order = orders_.Adopt(
                {rule.EntrustSerial, rule.Account, rule.Code, SideOf(rule.Kind), EOpenClose::Open},
                port_.Clock(), rule.CheckedAt.isValid() ? rule.CheckedAt : port_.Now());
            sent_[order] = {key};
        } else if (rule.EntrustSerial != NoOrder) {
            rule.EntrustSerial = NoOrder;
            if (rule.State == ERuleState::Working) rule.State = ERuleState::Armed;
            isNew = true;
        }
    }
    if (isNew) Write();
}

bool TPriceRules::Write() {
    port_.NoteChange();
    isUnwritten_ = false;
    writtenAt_ = port_.Clock();
    for (auto& [day, known] : files_) {
        const QByteArray bytes = WriteRules(known, day, rules_, deleted_);
        QString error;
        if (bytes == known) continue;
        if (platform::WriteFileSafely(PathOf(day), bytes, &error)) {
            known = bytes;
            continue;
        }
        isUnwritten_ = true;
        foundation::ReportUnsaved(error);
    }
    if (!isUnwritten_) deleted_.clear();
    return !isUnwritten_;
}

void TPriceRules::EndRules() {
    QStringList ended, keys;
    for (TPriceRule& rule : rules_) {
        if (rule.State == ERuleState::Ended || !IsAccountLoggedIn(rule) || rule.Day >= GetDay(rule.QuoteCode))
            continue;
        if (rule.IsOn()) {
            ended += QStringLiteral("帐户%1 %2 触发价%3").arg(rule.Account, rule.Code, rule.Price);
            keys += rule.Key();
        }
        rule.State = ERuleState::Ended;
    }
    if (ended.isEmpty()) return;
    Write();  // so that the next run doesn't tell it again
    port_.Tell(QStringLiteral("庄家控价：交易日已经结束，这些规则不再下单，需要时请重新添加：%1。")
                   .arg(ended.join(u'、')));
    for (const QString& key : keys)
        LeaveOrders(key);
}

void TPriceRules::LeaveOrders(const QString& key) {
    for (auto& [id, sent] : sent_)
        if (sent.Key == key) sent.LeftAt = port_.Clock();
    port_.AskCounter();
}

void TPriceRules::TellUndealt() {
    for (auto& [id, sent] : sent_) {
        const TTrackedOrder& order = orders_.Get(id);
        if (sent.IsUndealtTold && !order.Works()) {
            sent.IsUndealtTold = false;
            port_.Warn(Describe(id) +
                       QStringLiteral("：委托已经结束，成交%1手，前面的提醒不用再处理。").arg(order.Filled));
        }
        const TPriceRule* const rule = Find(sent.Key);
        const int rest = GetRest(order).value_or(0);
        if (!rule || order.State != ETrackedState::Working || order.IsMissed || rest <= 0) continue;
        if (!rule->IsOn()) {
            if (sent.LeftAt > 0 && !port_.IsOpen(order.Order.Code)) sent.LeftAt = port_.Clock();
            if (sent.LeftAt == 0 || ledger_.Get(order.Known).AskedAt <= sent.LeftAt) continue;
            sent.LeftAt = 0;
            sent.IsUndealtTold = true;
            port_.Warn(Describe(id) +
                       QStringLiteral("：规则不再下单，但这笔委托还在柜台，不需要时请撤消它。"));
        } else if (!sent.IsUndealtTold && port_.Clock() >= order.Answered + DealPatience) {
            sent.IsUndealtTold = true;
            port_.Tell(
                Describe(id) +
                QStringLiteral("：还有%1手没有成交。全部成交或撤消以前，这条规则不再下单。").arg(rest));
        }
    }
}

void TPriceRules::Tick() {
    Reread();
    if (isUnwritten_ && port_.Clock() >= writtenAt_ + WriteAgainWait) Write();
    EndRules();
    TellUndealt();
    if (orders_.IsUnsure()) port_.AskCounter();
}

bool TPriceRules::IsAccountLoggedIn(const TPriceRule& rule) const {
    return accounts_.contains(rule.Account) && (rule.Counter.isEmpty() || rule.Counter == counter_);
}

QString TPriceRules::GetRefusal(const QStringList& accounts, const datacenter::TQuoteCode& quoteCode,
                                const QString& code, ERuleKind kind, const QString& price) {
    if (code.isEmpty()) return QStringLiteral("请选择代码");
    if (quoteCode.IsEmpty()) return QStringLiteral("合约“%1”没有行情，不能控价").arg(code);
    if (accounts.isEmpty()) return QStringLiteral("请选择帐号");
    if (price.trimmed().isEmpty()) return QStringLiteral("请填写开仓触发价格");
    bool isNumber = false;
    if (ToUnits(price.trimmed().toDouble(&isNumber)) <= 0 || !isNumber)
        return QStringLiteral("触发价格必须是大于0的数字");
    if (kind == ERuleKind::None) return QStringLiteral("请选择做多或做空");
    return {};
}

QString TPriceRules::Add(const QStringList& accounts, const QString& market,
                         const datacenter::TQuoteCode& quoteCode, const QString& code, ERuleKind kind,
                         const QString& price) {
    if (const QString refusal = GetRefusal(accounts, quoteCode, code, kind, price); !refusal.isEmpty())
        return refusal;
    const QDate day = GetDay(quoteCode);
    files_[day];
    Tick();
    QDateTime madeAt = port_.Now();
    const auto isTaken = [&] {
        return std::ranges::any_of(accounts, [&](const QString& account) {
            const QString key = account + u'-' + madeAt.toString(TimeForm);
            return Find(key) || deleted_.contains(key);
        });
    };
    while (isTaken())
        madeAt = madeAt.addSecs(1);
    const size_t before = rules_.size();
    for (const QString& account : accounts) {
        TPriceRule rule{account, madeAt.toString(TimeForm)};
        rule.Counter = counter_;
        rule.Market = market;
        rule.Code = code;
        rule.Kind = kind;
        rule.Price = price.trimmed();
        rule.QuoteCode = quoteCode;
        rule.Day = day;
        rules_.push_back(std::move(rule));
    }
    if (Write()) return {};
    // Some of the rules may be in a file already.
    for (size_t i = before; i < rules_.size(); ++i)
        deleted_ += rules_[i].Key();
    rules_.resize(before);
    Write();
    return QStringLiteral("规则文件不能写入，没有添加。请检查程序文件夹的写入权限和磁盘空间。");
}

std::vector<TPriceRule> TPriceRules::FindOpposed(const QString& code, ERuleKind kind, double price) const {
    std::vector<TPriceRule> opposed;
    for (const TPriceRule& rule : rules_) {
        const double other = rule.Price.toDouble();
        if (rule.IsOn() && IsAccountLoggedIn(rule) && rule.Code == code && rule.Kind != kind &&
            rule.Kind != ERuleKind::None && (kind == ERuleKind::BuyBelow ? other < price : other > price))
            opposed.push_back(rule);
    }
    return opposed;
}

void TPriceRules::Enable(const QString& key) {
    Tick();
    TPriceRule* const rule = Find(key);
    if (!rule || rule->State != ERuleState::Disabled) return;
    if (rule->Counter.isEmpty()) rule->Counter = counter_;
    rule->State = rule->EntrustSerial != NoOrder || HasOrder(key) ? ERuleState::Working : ERuleState::Armed;
    Write();
    WarnIfBlind(*rule);
}

void TPriceRules::WarnIfBlind(const TPriceRule& rule) {
    if (rule.QuoteCode.IsEmpty())
        port_.Warn(QStringLiteral("庄家控价%1：帐户%2的合约“%3”没有行情，这条规则不起作用。")
                       .arg(rule.Id, rule.Account, rule.Code));
}

void TPriceRules::Disable(const QString& key) {
    Tick();
    TPriceRule* const rule = Find(key);
    if (!rule || !rule->IsOn()) return;
    rule->State = ERuleState::Disabled;
    if (!Write())
        port_.Warn(QStringLiteral("庄家控价%1已经禁用，但规则文件不能写入：在能写入以前重新启动程序，它会重新"
                                  "生效。请检查程序文件夹的写入权限和磁盘空间。")
                       .arg(rule->Id));
    LeaveOrders(key);
}

void TPriceRules::Delete(const QString& key) {
    Tick();
    std::erase_if(rules_, [&](const TPriceRule& rule) { return rule.Key() == key; });
    deleted_ += key;
    Write();
}

QString TPriceRules::ShareKey(const QString& account) const {
    return account + u'@' + counter_;
}

int TPriceRules::GetShare(const QString& account) const {
    const platform::TIniFile file(folder_ + QStringLiteral("UserCfg.ini"));
    // Older versions stored one percentage for all counters with an account of this name.
    const QString own = ShareKey(account), key = file.ReadString(ShareSection, own).isEmpty() ? account : own;
    // A percentage that can't be read becomes 1, and not the whole offer.
    const int fallback = file.ReadString(ShareSection, key).isEmpty() ? WholeShare : 1;
    return std::clamp(file.ReadInteger(ShareSection, key, fallback), 1, WholeShare);
}

bool TPriceRules::SetShare(const QString& account, int percent) {
    platform::TIniFile file(folder_ + QStringLiteral("UserCfg.ini"));
    file.WriteInteger(ShareSection, ShareKey(account), std::clamp(percent, 1, WholeShare));
    return file.Save();
}

bool TPriceRules::IsListed(const TTrackedOrder& order) const {
    return order.Known != TLedgerId::None &&
           ledger_.Get(order.Known).LastSeenAt >= ledger_.ListedAt(order.Order.Account);
}

std::vector<QStringList> TPriceRules::OrderRows() const {
    std::vector<QStringList> rows;
    for (const auto& [id, sent] : sent_) {
        const TTrackedOrder& order = orders_.Get(id);
        if (!IsListed(order)) continue;
        const TLedgerOrder& told = ledger_.Get(order.Known);
        const bool isRefused = order.State == ETrackedState::Refused;
        const QString state = isRefused                             ? QStringLiteral("废单")
                              : order.State == ETrackedState::Dealt ? QStringLiteral("已成")
                              : order.State != ETrackedState::Cancelled
                                  ? (told.Dealt > 0 ? QStringLiteral("部成") : QStringLiteral("已报"))
                              : told.Dealt > 0 ? QStringLiteral("部撤")
                                               : QStringLiteral("已撤");
        const int cancelled = order.State == ETrackedState::Cancelled ? told.Quantity - told.Dealt : 0;
        rows.push_back({state, told.OrderNo, told.Account, told.Code, OpenCloseText(told.OpenClose),
                        BuySellText(told.BuySell), ShortPriceText(ToUnits(told.Price)),
                        QString::number(told.Quantity), QString::number(told.Dealt),
                        QString::number(cancelled), told.Time.toString(QStringLiteral("hh:mm:ss"))});
    }
    std::ranges::reverse(rows);  // the newest on top
    return rows;
}

void TPriceRules::SetAccounts(const QStringList& accounts, const QString& counter,
                              std::function<datacenter::TQuoteCode(const QString&)> findCode) {
    const QStringList before = std::exchange(accounts_, accounts);
    counter_ = counter;
    findCode_ = std::move(findCode);
    FindCodes();
    FindOrders();
    EndRules();
    for (const TPriceRule& rule : rules_) {
        if (!rule.IsOn() || !IsAccountLoggedIn(rule) || before.contains(rule.Account)) continue;
        WarnIfBlind(rule);
        if (rule.State == ERuleState::Working && rule.EntrustSerial == NoOrder && !HasOrder(rule.Key()))
            port_.Warn(QStringLiteral("庄家控价%1：帐户%2 %3 上次的委托没有得到答复，请核对当日委托，"
                                      "然后禁用再启用这条规则。")
                           .arg(rule.Id, rule.Account, rule.Code));
    }
}

void TPriceRules::FindCodes() {
    for (TPriceRule& rule : rules_)
        if (rule.QuoteCode.IsEmpty() && findCode_) rule.QuoteCode = findCode_(rule.Code);
}

void TPriceRules::RenewCodes() {
    for (TPriceRule& rule : rules_)
        rule.QuoteCode = {};
    FindCodes();
}

QList<datacenter::TQuoteCode> TPriceRules::GetCodes() const {
    QList<datacenter::TQuoteCode> codes;
    for (const TPriceRule& rule : rules_)
        if (rule.IsOn() && IsAccountLoggedIn(rule) && !rule.QuoteCode.IsEmpty() &&
            !codes.contains(rule.QuoteCode))
            codes += rule.QuoteCode;
    return codes;
}

int TPriceRules::CountArmed(const std::function<bool(const datacenter::TQuoteCode&)>& isMeant) const {
    return int(std::ranges::count_if(rules_, [&](const TPriceRule& rule) {
        const bool isStuck = rule.State == ERuleState::Working && !HasOrder(rule.Key());
        return rule.IsOn() && !isStuck && IsAccountLoggedIn(rule) && !rule.QuoteCode.IsEmpty() &&
               (!isMeant || isMeant(rule.QuoteCode));
    }));
}

std::optional<int> TPriceRules::GetRest(const TTrackedOrder& order) const {
    return order.Order.Quantity > 0 ? std::optional(order.Rest()) : std::nullopt;
}

qint64 TPriceRules::GetLeft(const TPriceRule& rule, quint32 offered, quint32 dayVolume) const {
    const EBuySell side = SideOf(rule.Kind);
    qint64 left = offered;
    for (const auto& [id, sent] : sent_) {
        const TTrackedOrder& order = orders_.Get(id);
        if (order.Order.Code != rule.Code || order.Order.BuySell != side) continue;
        if (order.Works() && !order.IsMissed) left -= GetRest(order).value_or(MaxQuantity);
        if (order.Filled == 0) continue;
        // A deal increases the day's volume. A quote whose volume doesn't contain it yet is from before, and
        // still offers what was bought.
        const qint64 more = qint64(dayVolume) - sent.DayVolume,
                     since = port_.Clock() - ledger_.Get(order.Known).DealtAt;
        if (since < SlowestQuote ||
            (since < LongestDelay && dayVolume > 0 && more >= 0 && more < order.Filled))
            left -= order.Filled;
    }
    return left;
}

void TPriceRules::Check(const datacenter::TQuoteCode& code, const TLivePrices& prices) {
    const QDateTime now = port_.Now();
    if (today_ != now.date()) Reread();
    for (size_t i = 0; i < rules_.size(); ++i) {  // by index, as sending may change the rules
        TPriceRule& rule = rules_[i];
        const qint64 passed = rule.CheckedAt.isValid() ? rule.CheckedAt.secsTo(now) : CheckWait;
        // Below 0 if the clock was set back, which must not hold up a rule.
        if (rule.State != ERuleState::Armed || !(rule.QuoteCode == code) || !IsAccountLoggedIn(rule) ||
            rule.Day != GetDay(code) || (passed >= 0 && passed < CheckWait))
            continue;
        const qint64 limit = ToUnits(rule.Price.toDouble());
        const bool isBuy = rule.Kind == ERuleKind::BuyBelow;
        const qint64 price = isBuy ? prices.Ask : prices.Bid;
        if (limit <= 0 || price <= 0 || rule.Kind == ERuleKind::None ||
            (isBuy ? limit <= price : limit >= price))
            continue;
        const quint32 volume = isBuy ? prices.AskVolume : prices.BidVolume;
        const qint64 quantity = std::min(qint64(volume) * GetShare(rule.Account) / WholeShare,
                                         GetLeft(rule, volume, prices.Volume));
        if (quantity <= 0 || HasOrder(rule.Key())) continue;
        if (Reread()) return;  // the rules have changed: they are checked at the next quote
        Send(rule, price, prices, int(std::min<qint64>(quantity, MaxQuantity)));
    }
}

void TPriceRules::Send(TPriceRule& rule, qint64 price, const TLivePrices& prices, int quantity) {
    rule.State = ERuleState::Working;
    rule.CheckedAt = port_.Now();
    rule.LastChkTime = rule.CheckedAt.toString(TimeForm).toInt();
    if (!Write()) {
        // Without the file, the next run would send the order again.
        rule.State = ERuleState::Disabled;
        return port_.Warn(QStringLiteral("庄家控价%1：帐户%2 %3 的规则不能写入文件，没有下单，规则已经禁用。"
                                         "请检查程序文件夹的写入权限和磁盘空间。")
                              .arg(rule.Id, rule.Account, rule.Code));
    }
    const TOrderId id = orders_.Start({{},
                                       rule.Account,
                                       rule.Code,
                                       SideOf(rule.Kind),
                                       EOpenClose::Open,
                                       FixedPriceText(price, std::max(prices.Decimals, 1)),
                                       quantity},
                                      port_.Clock(), port_.Now());
    sent_[id] = {rule.Key(), prices.Volume};
    port_.Send(orders_.Get(id).Order, [this, id](const TTradeAnswer& answer) { Answered(id, answer); });
}

QString TPriceRules::Describe(TOrderId id) const {
    const TPlacedOrder& order = orders_.Get(id).Order;
    const QString text =
        QStringLiteral("庄家控价%1：帐户%2 %3 %4")
            .arg(sent_.at(id).Key.section(u'-', -1), order.Account, order.Code, BuySellText(order.BuySell));
    return text + (order.Quantity > 0
                       ? QStringLiteral("%1手，价格%2").arg(QString::number(order.Quantity), order.Price)
                       : QStringLiteral("，委托号%1").arg(order.OrderNo));
}

void TPriceRules::TellRefused(TOrderId id, const QString& why) {
    const QString& key = sent_.at(id).Key;
    const QString text = Describe(id) + u'：' + why;
    if (refused_.contains(key)) return port_.Log(text);
    refused_ += key;
    port_.Tell(AsSentence(text) + QStringLiteral("规则仍然有效，价格满足时会再次下单。"));
}

void TPriceRules::Answered(TOrderId id, const TTradeAnswer& answer) {
    if (!orders_.TakeAnswer(id, answer, port_.Clock(), port_.Now())) port_.AskCounter();
    const TTrackedOrder& order = orders_.Get(id);
    const QString text = Describe(id) + u'：';
    if (order.State == ETrackedState::Working) {
        refused_ -= sent_[id].Key;
        port_.Placed(order.Order);
        OrderChanged(id);
        orders_.CatchUp(id);
    } else if (order.State == ETrackedState::NumberUnknown) {
        if (!order.IsAnswered) {
            fateless_ += id;
            return port_.Warn(text +
                              QStringLiteral("委托已经发出，但没有收到柜台的完整答复，正在核对当日委托。"
                                             "这条规则暂时不再下单。"));
        }
    } else {
        const QString key = sent_[id].Key;
        TellRefused(id, answer.Text.simplified());
        return Rearm(key);  // which may forget the order
    }
    port_.Log(text + AsSentence(answer.Text));  // no note, as there may be an order every few seconds
}

QString TPriceRules::GetAdvice(const QString& key) {
    const TPriceRule* const rule = Find(key);
    return rule && rule->IsOn() ? QStringLiteral("请核对后禁用再启用这条规则。")
                                : QStringLiteral("请核对委托和持仓。");
}

void TPriceRules::OrderChanged(TOrderId id) {
    if (!sent_.contains(id)) return;  // an old order that was forgotten
    const TTrackedOrder& order = orders_.Get(id);
    const QString key = sent_[id].Key;
    if (order.IsMissed) {
        fateless_ += id;
        Reread();
        if (TPriceRule* const rule = Find(key); rule && !HasOrder(key)) {
            rule->EntrustSerial = NoOrder;  // else the rule could never be armed again
            Write();
        }
        return port_.Warn(Describe(id) + QStringLiteral("：柜台的当日委托里找不到它。") + GetAdvice(key));
    }
    if (fateless_.remove(id)) {
        if (order.Order.OrderNo.isEmpty())
            return port_.Warn(Describe(id) + QStringLiteral("：到收盘也没有在当日委托里找到它。") +
                              GetAdvice(key));
        port_.Warn(Describe(id) + (order.Works() || order.Filled > 0
                                       ? FoundText(order.Order.OrderNo)
                                       : QStringLiteral("：委托已经结束，没有成交。")));
    }
    if (!order.Works()) {
        if (order.State == ETrackedState::Refused) TellRefused(id, QStringLiteral("委托被柜台作废"));
        return Rearm(key);
    }
    Reread();
    TPriceRule* const rule = Find(key);
    if (!rule || order.Order.OrderNo.isEmpty() || rule->State == ERuleState::Ended ||
        (rule->EntrustSerial == order.Order.OrderNo && rule->State != ERuleState::Armed))
        return;
    rule->EntrustSerial = order.Order.OrderNo;
    if (rule->State == ERuleState::Armed) rule->State = ERuleState::Working;
    Write();
}

void TPriceRules::Rearm(const QString& key) {
    Reread();
    TPriceRule* const rule = Find(key);
    if (!rule || HasOrder(key) || rule->State == ERuleState::Ended) return;
    rule->EntrustSerial = NoOrder;
    if (rule->State == ERuleState::Working) rule->State = ERuleState::Armed;
    Write();
}

QString GetRuleStateText(ERuleState state) {
    return state == ERuleState::Ended ? QStringLiteral("已结束") : TriggerStateText(int(state));
}

}  // namespace trading
