#pragma once

#include <QString>

#include <array>
#include <optional>
#include <utility>
#include <vector>

/// The requests to the futures counters. The three kinds of counters have the same operations, but some of
/// their request lines differ.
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

/// Values for the names in braces in a line's layout, such as {user}.
using TLineValues = std::vector<std::pair<QStringView, QString>>;

/// The request line without its final line end; nullopt if a value contains characters that can't be sent.
std::optional<QString> MakeLine(EOperation operation, ECounterType type, const TLineValues& values);

/// Whether the answer says that the operation worked.
bool IsGoodAnswer(EOperation operation, const QString& answer);

}  // namespace trading
