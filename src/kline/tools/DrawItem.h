#pragma once

#include <QByteArray>
#include <QColor>
#include <QString>

#include <array>
#include <vector>

namespace kline {

/// Where an object is held: a bar, by its time on the bars' clock, and a value of the pane.
struct TDrawPoint {
    quint32 Time = 0;
    double Value = 0;
};

/// An object that the user drew on a pane of the chart.
struct TDrawItem {
    int Id = 0;  // within the run of the program
    int Pane = 0;
    int Kind = 0;  // see ToolKinds.h
    QColor Color{Qt::yellow};
    std::array<TDrawPoint, 3> Points;
    QString Text;
    int FontSize = 9;
    QByteArray Record = {};  // as read from the file: what this program doesn't know stays
};

/// Longest text that a record holds, in GBK bytes.
constexpr int LongestDrawText = 49;

/// The records of a file of drawn objects. False: the size is wrong, so it is no such file.
bool ReadDrawItems(QByteArrayView bytes, std::vector<TDrawItem>& items);
QByteArray WriteDrawItems(const std::vector<TDrawItem>& items);

}  // namespace kline
