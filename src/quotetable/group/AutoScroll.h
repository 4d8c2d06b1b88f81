#pragma once

namespace quotetable {

/// How the selection of a quote table walks down the rows by itself.
struct TAutoScroll {
    static constexpr int ShortestInterval = 100;
    enum EType { ByPage = 0, ByRows = 1 };

    bool Enabled = false;
    int Type = ByRows;
    int Rows = 1;
    int Interval = 2000;  // ms
};

}  // namespace quotetable
