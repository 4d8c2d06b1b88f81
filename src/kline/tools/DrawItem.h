#pragma once

#include <QByteArray>
#include <QColor>
#include <QString>

#include <array>
#include <vector>

namespace kline {

/// A point of a drawn object: the time of a bar, without `TChartBars::TimeShift`, and a value of the pane.
struct TDrawPoint {
    quint32 Time = 0;
    double Value = 0;
};

/// An object that the user drew on a pane of the chart.
struct TDrawItem {
    int Id = 0;  // unique until the program ends
    int Pane = 0;
    int Kind = 0;  // see ToolKinds.h
    QColor Color{Qt::yellow};
    std::array<TDrawPoint, 3> Points;
    QString Text;
    int FontSize = 9;
    QByteArray Record = {};  // as read from the file, to keep what this program doesn't know
};

/// Longest text that a record holds, in GBK bytes.
constexpr int LongestDrawText = 49;

/// Reads the objects from the contents of a file. False if its size can't be that of such a file.
bool ReadDrawItems(QByteArrayView bytes, std::vector<TDrawItem>& items);
QByteArray WriteDrawItems(const std::vector<TDrawItem>& items);

}  // namespace kline
