#pragma once

#include <QString>

#include <array>
#include <optional>
#include <utility>
#include <vector>

/// What the futures counters can be asked. Three kinds of counters share the operations and differ in the
/// layout of some lines.
namespace trading {

/// The stored number of a counter's kind (JK in the server list); shown as 柜台一, 柜台二, 柜台三.
enum class ECounterType : int { One = 0, Two = 1, Three = 2 };
constexpr int CounterTypeCount = 3;

enum class EOperation {
    Login,
    Logout,
    ChangePassword,
    PlaceOrder,
    CancelOrder,
    GetCodeList,
    GetCodeKinds,
    QueryEntrusts,
    QueryMaxAmount,
    QueryTodayDeals,
    QueryHoldings,
    QueryFunds,
    GetBill,
    QueryHistoryDeals,
};

/// Values by the names in braces that the layouts use.
using TLineValues = std::vector<std::pair<QStringView, QString>>;

/// The request line without its final line end; nothing when a value can't stand in a field.
std::optional<QString> MakeLine(EOperation operation, ECounterType type, const TLineValues& values);

/// Whether the answer says that the operation worked.
bool IsGoodAnswer(EOperation operation, const QString& answer);

}  // namespace trading
