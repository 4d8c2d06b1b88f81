#include "Reader.h"

#include <QRegularExpression>

#include <algorithm>
#include <utility>

namespace {

using EClaim = TReader::EClaim;

QRegularExpression Text(const char* pattern) {
    return QRegularExpression(QString::fromUtf8(pattern), QRegularExpression::DotMatchesEverythingOption);
}

/// The first that fits counts. Its group is lots or an order's number.
const std::pair<QRegularExpression, EClaim> Claims[]{
    {Text("柜台受理了这笔委托，委托号(\\d+)"), EClaim::Accepted},
    {Text("有(\\d+)手不再自动平仓.*没有收到柜台"), EClaim::Unsure},
    {Text("有(\\d+)手不再自动平仓.*持仓查询里少了"), EClaim::Lacking},
    {Text("有(\\d+)手不再自动平仓"), EClaim::Left},
    {Text("到价以后仍有(\\d+)手持仓没有平掉"), EClaim::Working},
    {Text("前面提醒的持仓不用再处理，现在有(\\d+)手继续监控"), EClaim::Watched},
    {Text("前面提醒的持仓已经平掉，不用再处理"), EClaim::Closed},
    {Text("有(\\d+)手被还没有成交的平仓委托占用"), EClaim::Bound},
    {Text("触发单.*条件满足时会再次尝试|庄家控价.*价格满足时会再次下单"), EClaim::GoesOn},
    {Text("触发单.*(?:不再尝试|已经失效|找不到它)|庄家控价.*需要时请重新添加"), EClaim::Over},
    {Text("庄家控价.*禁用再启用这条规则"), EClaim::Stuck},
    {Text("(?:触发单|庄家控价).*还有(\\d+)手没有成交"), EClaim::Undealt},
    {Text("庄家控价.*这笔委托还在柜台，不需要时请撤消它"), EClaim::Cancellable},
};

const QRegularExpression Position = Text("帐户(\\S+) (\\S+) (买入|卖出)(平仓)?"),
                         ToClose = Text("([^\\s、：]+) (\\S+) (买入|卖出)的(\\d+)手"),
                         ToCancel = Text("([^\\s、：]+) \\S+ [^ （]+（委托号(\\d+)");

TReader::TPosition PositionOf(const QRegularExpressionMatch& match) {
    const bool isBuy = match.captured(3) == QStringLiteral("买入");
    return {match.captured(1), match.captured(2), isBuy != (match.captured(4) == QStringLiteral("平仓"))};
}

}  // namespace

TReader::TClaim TReader::Read(const QString& text) {
    TClaim claim;
    for (const auto& [pattern, what] : Claims)
        if (const QRegularExpressionMatch match = pattern.match(text); match.hasMatch()) {
            claim = {what, PositionOf(Position.match(text)), match.captured(1)};
            break;
        }
    if (text.contains(QStringLiteral("套利"))) {
        ReadSpread(text);
        return claim.What == EClaim::Accepted ? claim : TClaim();
    }
    TBelief& belief = beliefs_[claim.Position];
    const int lots = claim.Number.toInt();
    switch (claim.What) {
        case EClaim::None:
        case EClaim::Accepted:
        case EClaim::Cancellable:
            break;
        case EClaim::Unsure:
        case EClaim::Lacking:
        case EClaim::Left:
            belief.Left = lots;
            break;
        case EClaim::Working:
        case EClaim::Watched:
        case EClaim::Closed:
            belief.Left = 0;
            break;
        case EClaim::Bound:
            belief.Bound = lots;
            if (lots <= std::exchange(belief.ToldBound, lots)) repeated_ += text;
            break;
        case EClaim::GoesOn:
            if (std::exchange(plans_.IsPostponed, true)) repeated_ += text;
            break;
        case EClaim::Over:
            if (plans_.Over == plans_.Armed && !plans_.IsStuck) repeated_ += text;
            [[fallthrough]];
        case EClaim::Stuck:
            plans_.IsStuck = claim.What == EClaim::Stuck;
            plans_.Over = std::min(plans_.Over + 1, plans_.Armed);
            break;
        case EClaim::Undealt:
            plans_.Undealt.push_back(lots);
            break;
    }
    return claim;
}

void TReader::ReadSpread(const QString& text) {
    const auto has = [&text](const char* part) { return text.contains(QString::fromUtf8(part)); };
    if (has("不用再处理")) duty_ = {};
    if (has("所有腿都不自动平仓")) duty_.IsLeft = true;
    if (!has("请平掉") && !has("请先撤消")) return;
    duty_ = {.IsLeft = has("不会自动平仓") || has("找不到它")};
    for (auto match = ToClose.globalMatch(text); match.hasNext();) {
        const QRegularExpressionMatch lots = match.next();
        duty_.Close[PositionOf(lots)] = lots.captured(4).toInt();
    }
    for (auto match = ToCancel.globalMatch(text); match.hasNext();) {
        const QRegularExpressionMatch order = match.next();
        duty_.Cancel.push_back({order.captured(1), order.captured(2)});
    }
}

void TReader::HasClosed(const TPosition& position, int left) {
    int& known = beliefs_[position].Left;
    known = std::max(known - left, 0);
}

void TReader::HasBound(const TPosition& position, int lots) {
    int& bound = beliefs_[position].Bound;
    bound = std::min(bound, lots);
}

void TReader::HasCancelled(const TNamed& order) {
    std::erase_if(duty_.Cancel, [&order](const TNamed& other) {
        return other.Account == order.Account && other.No == order.No;
    });
}

TReader::TView TReader::View(const TPosition& position) const {
    const auto known = beliefs_.find(position);
    return known == beliefs_.end() ? TView() : TView{known->second.Left, known->second.Bound};
}
