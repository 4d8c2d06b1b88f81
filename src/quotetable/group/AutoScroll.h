#pragma once

namespace quotetable {

/// Settings for automatic scrolling, which moves the selection of a quote table down the rows.
struct TAutoScroll {
    static constexpr int ShortestInterval = 100;
    enum EType { ByPage = 0, ByRows = 1 };

    bool Enabled = false;
    int Type = ByRows;
    int Rows = 1;
    int Interval = 2000;  // ms
};

}  // namespace quotetable
