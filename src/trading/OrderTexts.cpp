#include "trading/OrderTexts.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <limits>
#include <utility>

#include "foundation/Texts.h"

namespace trading {

namespace {

const QString Unknown = QStringLiteral("未知");

template <typename TKey>
using TWords = std::initializer_list<std::pair<TKey, const char16_t*>>;

template <typename TKey>
QString FindWord(TKey key, TWords<TKey> words, const QString& other = Unknown) {
    for (const auto& [candidate, word] : words)
        if (candidate == key) return QString::fromUtf16(word);
    return other;
}

int FindNumber(const QString& text, TWords<int> words) {
    const QString trimmed = text.trimmed();
    for (const auto& [number, word] : words)
        if (trimmed == QStringView(word)) return number;
    return 0;
}

}  // namespace

QString OrderName(const TOrderWords& order) {
    // Lists have the price 0 for a market order.
    bool isNumber = false;
    const bool isMarket = order.Price.toDouble(&isNumber) == 0 && isNumber;
    return QStringLiteral("委托号%1 %2 %3%4 价格%5 数量%6")
        .arg(order.OrderNo, order.Code, order.BuySell, order.OpenClose,
             isMarket ? QStringLiteral("市价") : order.Price, order.Quantity);
}

QString CancelQuestion(const QString& account, const TOrderWords& order) {
    return QStringLiteral("你确认要撤消该委托吗？\r\n\r\n帐户%1 %2").arg(account, OrderName(order));
}

QString FoundText(const QString& orderNo) {
    return QStringLiteral("：柜台受理了这笔委托，委托号%1。如果它是您在别处下的同样的委托，请核对持仓。")
        .arg(orderNo);
}

QString AsSentence(const QString& answer) {
    QString text = answer.simplified();
    while (text.endsWith(u'-') || text.endsWith(u'|'))  // messages of `SendRequest`, and answers
        text.chop(1);
    return text.isEmpty() || QStringLiteral("。！？.!?").contains(text.back()) ? text : text + u'。';
}

QString BuySellText(EBuySell buySell) {
    return FindWord(int(buySell), {{1, u"买入"}, {2, u"卖出"}});
}

QString OpenCloseText(EOpenClose openClose) {
    return FindWord(int(openClose), {{1, u"开仓"}, {2, u"平仓"}, {3, u"指定平仓"}, {4, u"平今仓"}});
}

QString OrderModeText(const QString& mode) {
    return FindWord(mode.isEmpty() ? u' ' : mode[0].unicode(), {{u'0', u"普通下单"}, {u'1', u"低顶下单"}},
                    QStringLiteral("?"));
}

QString YesNoText(bool yes) {
    return yes ? QStringLiteral("是") : QStringLiteral("否");
}

QString TriggerStateText(int state) {
    return FindWord(state, {{0, u"未触发"}, {1, u"正委托"}, {2, u"已禁用"}});
}

QString PriceLimitKindText(int kind) {
    return FindWord(kind, {{1, u"做多(限制卖价高于)"}, {2, u"做空(限制买价低于)"}});
}

QString AutoOrderStateText(int state) {
    return FindWord(state, {{0, u"未报"}, {1, u"已报"}, {2, u"已成"}, {3, u"已持仓"}, {4, u"已平仓"}});
}

QString ArbitrageKindText(int kind) {
    return FindWord(kind, {{1, u"牛市套利"}, {2, u"熊市套利"}});
}

QString EntrustStateText(const QString& state) {
    if (state.isEmpty()) return {};
    return FindWord(state[0].unicode(),
                    {{u'a', u"已报"},
                     {u'b', u"部撤"},
                     {u'c', u"已成"},
                     {u'd', u"已撤"},
                     {u'f', u"正撤"},
                     {u'm', u"废单"},
                     {u'n', u"待报"},
                     {u'p', u"部成"},
                     {u'q', u"撤销"},
                     {u's', u"正报"}},
                    state);
}

QString ReportStateText(const QString& report) {
    if (report == QStringLiteral("撤单成功")) return QStringLiteral("已撤");
    if (report.contains(QStringLiteral("回报"))) return QStringLiteral("已成");
    if (report.contains(QStringLiteral("废单"))) return QStringLiteral("废单");
    if (report == QStringLiteral("下单成功")) return QStringLiteral("已报");
    return Unknown;
}

EOrderState ReadOrderState(const QString& word) {
    // 撤废 is a refused cancel: the order itself is still working.
    static constexpr std::pair<const char16_t*, EOrderState> Words[]{
        {u"撤废", EOrderState::Reported},   {u"未报", EOrderState::Waiting},
        {u"待报", EOrderState::Waiting},    {u"正报", EOrderState::Waiting},
        {u"已报", EOrderState::Reported},   {u"部成", EOrderState::PartDealt},
        {u"已成", EOrderState::Dealt},      {u"待撤", EOrderState::Cancelling},
        {u"正撤", EOrderState::Cancelling}, {u"部撤", EOrderState::PartCancelled},
        {u"已撤", EOrderState::Cancelled},  {u"撤销", EOrderState::Cancelled},
        {u"废单", EOrderState::Refused}};
    for (const auto& [known, state] : Words)
        if (word.contains(QStringView(known))) return state;
    return EOrderState::Unknown;
}

bool HasEnded(EOrderState state, qint64 quantity, qint64 dealt, qint64 cancelled) {
    return state == EOrderState::Dealt || state == EOrderState::Cancelled || state == EOrderState::Refused ||
           (quantity > 0 && dealt + cancelled >= quantity);
}

bool CanBeCancelled(EOrderState state) {
    return state == EOrderState::Reported || state == EOrderState::PartDealt;
}

EBuySell ParseBuySell(const QString& text) {
    return EBuySell(FindNumber(text, {{1, u"买入"}, {1, u"买"}, {2, u"卖出"}, {2, u"卖"}}));
}

EOpenClose ParseOpenClose(const QString& text) {
    return EOpenClose(FindNumber(text, {{1, u"开仓"},
                                        {1, u"开单"},
                                        {1, u"订货"},
                                        {2, u"平仓"},
                                        {2, u"平单"},
                                        {2, u"转让"},
                                        {3, u"指定平仓"},
                                        {4, u"平今仓"}}));
}

std::optional<int> ReadLots(const QString& text) {
    const std::optional<double> lots = foundation::ReadNumber(text);
    const bool isWhole =
        lots && std::abs(*lots) <= std::numeric_limits<int>::max() && *lots == std::trunc(*lots);
    return isWhole ? std::optional(int(*lots)) : std::nullopt;
}

double ReadPrice(const QString& text) {
    return foundation::ReadNumber(text).value_or(0);
}

QString LeadingNonDigits(const QString& code) {
    const auto digit = std::find_if(code.begin(), code.end(),
                                    [](QChar character) { return character >= u'0' && character <= u'9'; });
    return code.first(digit - code.begin());
}

}  // namespace trading
