#pragma once

/// Codes of INotification::Notify that cross the borders of a library.
namespace pages {

enum ENotification : int {
    NC_CLEAR = 1,
    NC_REALTIME = 0x1001,  // TDailyHQ*; only with direct delivery off
    NC_HISDATA = 0x1002,   // period kind, THisEventParam*
    NC_QUOTES_UPDATED = 0x1003,
    NC_TAKE_CODE = 0x1004,      // code or nothing; param 100: from a child page, ignore
    NC_CHANGE_PERIOD = 0x1005,  // period kind, multiplier
    NC_FOLLOW_DESK_CODE = 0x100B,
    NC_HIDE_DEAL_POPUP = 0x100D,
    NC_DESK_CODE_CHANGED = 0x1012,
    NC_INDICATOR_RENAMED = 0x1013,
    NC_SAVE_SETTINGS = 0xA002,  // settings node or 0
    NC_LOAD_SETTINGS = 0xA003,  // settings node, layout number
    NC_RELOAD = 0xA004,         // -, 0xFFFF: even for the same code
    NC_DEFAULT_SETTINGS = 0xA005,
    NC_RELOAD_CHART = 0xA0011,
    NC_ADD_TOOLS = 0xA0008,      // QList<QWidget*>* to fill
    NC_PAGE_KIND = 0xA000A,      // answers 116 for charts, 112 for trade details
    NC_IS_FULL_PAGE = 0xA000B,   // answers 1 for a full page, 0 for a small one
    NC_CAN_TAKE_CODE = 0xA000C,  // a code; answers 1 when the page handles it
    NC_CORNER_PICTURE = 0xA000D,
    NC_SWAP_OVERLAY = 0xA000E,
    NC_HIDE_CROSSHAIR = 0xF013,
    NC_GET_CODE = 0xF018,  // TQuoteCode* to fill; answers 1 when it did
    NC_QUOTE_STATE = 0x10017,
    NC_LAYOUT = 0x10019,
    NC_PANE_INDICATOR = 0x10020,
    NC_CHART_BARS = 0x10021,
    NC_CHART_CANDLES = 0x10022,
    NC_KEY = 0x20009,  // key code, bool* handled
    NC_FOCUS = 0x2000D,
    NC_FOLLOW_AND_RELOAD = 0x100041,
};

}  // namespace pages
