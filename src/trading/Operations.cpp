#include "trading/Operations.h"

#include <algorithm>

#include "trading/LineRequest.h"

namespace trading {

namespace {

/// How a good answer is recognised.
enum class ETest {
    HasSuccess,  // contains 成功
    NoFailure,   // doesn't contain 失败
    Table,       // has text before the first bar, without 失败
    Kinds,       // has text before the first |^|, which separates the product groups
};

struct TOperation {
    EOperation Id;
    ETest Test;
    std::array<const char16_t*, CounterTypeCount> Lines;
};

// A CR LF at the end of a layout is sent in addition to the one that ends every request.
constexpr TOperation Operations[] = {
    {EOperation::Login,
     ETest::HasSuccess,
     {u"0|2|{user}|{password}|", u"0|2|{user}|{password}\r\n", u"0|2|{user}|{password}|"}},
    {EOperation::Logout,
     ETest::NoFailure,
     {u"6|2|{user}|{password}\r\n", u"6|2|{user}|{password}\r\n", u"6|2|{user}|{password}\r\n"}},
    {EOperation::ChangePassword,
     ETest::NoFailure,
     {u"5|2|{user}|{password}|{new}\r\n", u"5|2|{user}|{password}|{new}\r\n",
      u"5|2|{user}|{password}|{new}|"}},
    {EOperation::PlaceOrder,
     ETest::HasSuccess,
     {u"1|{code}|{quantity}|{price}|{bs}|{oc}||{user}|{password}|",
      u"1|{code}|{quantity}|{price}|{bs}|{oc}||{user}|{password}\r\n",
      u"1|{code}|{quantity}|{price}|{bs}|{oc}||{user}|{password}|"}},
    {EOperation::CancelOrder,
     ETest::NoFailure,
     {u"2|{user}|{password}|{flag}||{bs}|{oc}||||{order}||||\r\n", u"2||||||||{order}\r\n",
      u"2|{user}|{password}|{order}|"}},
    {EOperation::GetCodeList,
     ETest::Table,
     {u"16|{user}|{password}\r\n", u"16|{user}|{password}\r\n", u"16|{user}|{password}||"}},
    {EOperation::GetCodeKinds,
     ETest::Kinds,
     {u"1717|{user}|{password}\r\n", u"1717|{user}|{password}\r\n", u"1717|{user}|{password}\r\n"}},
    {EOperation::QueryEntrusts,
     ETest::Table,
     {u"11|{user}|{password}|", u"11|{user}|4|\r\n", u"11|{user}|{password}|"}},
    {EOperation::QueryMaxAmount,
     ETest::NoFailure,
     {u"200|{user}|{password}|{code}|{oc}|{bs}|{price}\r\n", u"200|{user}|{code}|{oc}|{bs}|{price}\r\n",
      u"200|{user}|{password}|{code}|{bs}|{oc}|{price}\r\n"}},
    {EOperation::QueryTodayDeals,
     ETest::Table,
     {u"12|{user}|{password}|0", u"12|{user}|0", u"12|{user}|{password}|0||"}},
    {EOperation::QueryHoldings,
     ETest::Table,
     {u"13|{user}|{password}|", u"13|{user}|{password}|", u"13|{user}|{password}|"}},
    {EOperation::QueryFunds,
     ETest::Table,
     {u"14|{user}|{password}|", u"14|2|{user}|{password}|", u"14|{user}|{password}|"}},
    {EOperation::GetBill,
     ETest::NoFailure,
     {u"20|{user}|{begin}|{end}", u"20|{user}|{begin}|{end}", u"20|{user}|{password}|{begin}|{end}|"}},
    {EOperation::QueryHistoryDeals,
     ETest::Table,
     {u"120|{user}|{password}|{code}||{begin}|{end}|{rows}|\r\n",
      u"120|{user}|{password}|{rows}|{begin}|{end}|{code}|\r\n",
      u"120|{user}|{password}|{begin}|{code}|0||{end}|{rows}|"}},
};

const TOperation& Find(EOperation id) {
    const TOperation& operation = Operations[int(id)];
    Q_ASSERT(operation.Id == id);
    return operation;
}

}  // namespace

std::optional<QString> MakeLine(EOperation operation, ECounterType type, const TLineValues& values) {
    for (const auto& [name, value] : values)
        if (!IsFieldText(value)) return std::nullopt;
    // All values are inserted in one pass, so that braces in a value are not taken for a name.
    const QStringView layout(Find(operation).Lines[int(type)]);
    QString line;
    for (qsizetype at = 0; at < layout.size();) {
        const qsizetype brace = layout.indexOf(u'{', at);
        line += layout.mid(at, brace < 0 ? -1 : brace - at);
        if (brace < 0) break;
        const qsizetype end = layout.indexOf(u'}', brace);
        const QStringView name = layout.mid(brace + 1, end - brace - 1);
        const auto value = std::find_if(values.begin(), values.end(),
                                        [name](const auto& entry) { return entry.first == name; });
        Q_ASSERT(value != values.end());
        line += value->second;
        at = end + 1;
    }
    return line;
}

bool IsGoodAnswer(EOperation operation, const QString& answer) {
    switch (Find(operation).Test) {
        case ETest::HasSuccess:
            return SaysSuccess(answer);
        case ETest::NoFailure:
            return !SaysFailure(answer);
        case ETest::Table:
            return answer.indexOf(u'|') > 0 && !SaysFailure(answer.section(u'|', 0, 0));
        case ETest::Kinds:
            return answer.indexOf(QStringLiteral("|^|")) > 0;
    }
    return false;
}

}  // namespace trading
