#pragma once

#include <QList>

#include <type_traits>

#include "datacenter/QuoteCode.h"

class QDomElement;
class QObject;
class QWidget;

namespace datacenter {
struct TDailyHQ;
struct THisEventParam;
}  // namespace datacenter

/// Small messages between the main window, its pages and their controls.
namespace pages {

/// Sent to a control, its page or the main window; the answer is 0 unless the code asks for one.
class INotification {
public:
    virtual ~INotification() = default;
    virtual qintptr Notify(QObject* sender, int code, quintptr data, quintptr param) = 0;
    virtual void SetCaller(QObject*) {}
    virtual QString GetCaption() { return {}; }
};

/// A notification's code with the types of its two values: pointers, numbers or nothing. A pointer is valid
/// during the call only.
///
///     NC_KEY.Send(page, this, keyCode, &handled);            // the sender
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

/// Param of NC_TAKE_CODE and NC_DESK_CODE_CHANGED: the page's own child sent it.
inline constexpr int FromChildPage = 100;
/// Param of NC_RELOAD: load even when the code is still the same.
inline constexpr int ReloadAnyway = 0xFFFF;

using TCodePointer = const datacenter::TQuoteCode*;

// The codes that cross the border of a library.
inline constexpr TNotice<> NC_CLEAR{1};
inline constexpr TNotice<const datacenter::TDailyHQ*> NC_REALTIME{0x1001};  // only with direct delivery off
inline constexpr TNotice<datacenter::EPeriodKind, const datacenter::THisEventParam*> NC_HISDATA{0x1002};
inline constexpr TNotice<> NC_QUOTES_UPDATED{0x1003};
inline constexpr TNotice<TCodePointer, int> NC_TAKE_CODE{0x1004};                 // nullptr: the desk's code
inline constexpr TNotice<datacenter::EPeriodKind, int> NC_CHANGE_PERIOD{0x1005};  // kind, multiplier
inline constexpr TNotice<> NC_FOLLOW_DESK_CODE{0x100B};
inline constexpr TNotice<> NC_HIDE_DEAL_POPUP{0x100D};
inline constexpr TNotice<void*, int> NC_DESK_CODE_CHANGED{0x1012};
inline constexpr TNotice<> NC_INDICATOR_RENAMED{0x1013};
inline constexpr TNotice<QDomElement*> NC_SAVE_SETTINGS{0xA002};       // the node may be missing
inline constexpr TNotice<QDomElement*, int> NC_LOAD_SETTINGS{0xA003};  // and the layout's number
inline constexpr TNotice<void*, int> NC_RELOAD{0xA004};
inline constexpr TNotice<> NC_DEFAULT_SETTINGS{0xA005};
inline constexpr TNotice<> NC_RELOAD_CHART{0xA0011};
inline constexpr TNotice<QList<QWidget*>*> NC_ADD_TOOLS{0xA0008};  // to fill; nullptr: only take the focus
inline constexpr TNotice<> NC_PAGE_KIND{0xA000A};     // answers 116 for charts, 112 for trade details
inline constexpr TNotice<> NC_IS_FULL_PAGE{0xA000B};  // answers 1 for a full page, 0 for a small one
inline constexpr TNotice<TCodePointer> NC_CAN_TAKE_CODE{0xA000C};  // answers 1 when the page handles it
inline constexpr TNotice<bool> NC_CORNER_PICTURE{0xA000D};
inline constexpr TNotice<> NC_SWAP_OVERLAY{0xA000E};
inline constexpr TNotice<bool> NC_HIDE_CROSSHAIR{0xF013};
inline constexpr TNotice<datacenter::TQuoteCode*> NC_GET_CODE{0xF018};  // to fill; answers 1 when it did
inline constexpr TNotice<> NC_QUOTE_STATE{0x10017};
inline constexpr TNotice<const QString*, const QString*> NC_LAYOUT{0x10019};  // name, pane names between "|"
inline constexpr TNotice<const QString*, const QString*> NC_PANE_INDICATOR{0x10020};  // pane, indicator
inline constexpr TNotice<> NC_CHART_BARS{0x10021};
inline constexpr TNotice<> NC_CHART_CANDLES{0x10022};
inline constexpr TNotice<int, bool*> NC_KEY{0x20009};  // key code, whether somebody used it
inline constexpr TNotice<> NC_FOCUS{0x2000D};
inline constexpr TNotice<> NC_FOLLOW_AND_RELOAD{0x100041};
inline constexpr TNotice<const QString*, const QString*> NC_NEWS_COMMAND{0x100049};  // from a link in an item

}  // namespace pages
