#pragma once

#include <QList>

#include <type_traits>

#include "datacenter/QuoteCode.h"

class QObject;
class QWidget;

namespace datacenter {
struct TDailyHQ;
struct THisEventParam;
}  // namespace datacenter

/// Messages between the main window, its pages and their controls.
namespace pages {

/// Receives notifications. Controls, pages and the main window implement it. The result is 0 unless a code
/// defines another one.
class INotification {
public:
    virtual ~INotification() = default;
    virtual qintptr Notify(QObject* sender, int code, quintptr data, quintptr param) = 0;
    virtual QString GetCaption() { return {}; }
};

/// The code of a notification, with the types of its two values: pointers, numbers or nothing. A pointer is
/// only valid during the call.
///
///     NC_KEY.Send(page, this, key, &handled);                // the sender
///     case NC_KEY: TakeKey(NC_KEY.Data(data), *NC_KEY.Param(param));  // the receiver, in its Notify
template <typename TData = void*, typename TParam = void*>
struct TNotice {
    int Code;
    constexpr operator int() const { return Code; }

    qintptr Send(INotification& target, QObject* sender, TData data = {}, TParam param = {}) const {
        return target.Notify(sender, Code, Pack(data), Pack(param));
    }
    static TData Data(quintptr data) { return Unpack<TData>(data); }
    static TParam Param(quintptr param) { return Unpack<TParam>(param); }

    template <typename TValue>
    static quintptr Pack(TValue value) {
        if constexpr (std::is_pointer_v<TValue>)
            return reinterpret_cast<quintptr>(value);
        else
            return static_cast<quintptr>(value);
    }

private:
    template <typename TValue>
    static TValue Unpack(quintptr value) {
        if constexpr (std::is_pointer_v<TValue>)
            return reinterpret_cast<TValue>(value);
        else
            return static_cast<TValue>(value);
    }
};

// The codes used between libraries.
inline constexpr TNotice<const datacenter::TDailyHQ*> NC_REALTIME{0x1001};  // if direct delivery is off
inline constexpr TNotice<datacenter::EPeriodKind, const datacenter::THisEventParam*> NC_HISDATA{0x1002};
inline constexpr TNotice<> NC_QUOTES_UPDATED{0x1003};
inline constexpr TNotice<> NC_HIDE_DEAL_POPUP{0x100D};
inline constexpr TNotice<const QString*, const QString*> NC_INDICATOR_RENAMED{0x1013};  // old and new name
inline constexpr TNotice<QList<QWidget*>*> NC_ADD_TOOLS{0xA0008};  // filled by the receivers
inline constexpr TNotice<int, bool*> NC_KEY{0x20009};              // Qt::Key, and whether it was used
inline constexpr TNotice<> NC_FOCUS{0x2000D};

}  // namespace pages
