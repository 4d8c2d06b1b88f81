#include "kline/tools/DrawItem.h"

#include "controls/Colors.h"
#include "platform/Gbk.h"

#include <QtEndian>

#include <cmath>
#include <limits>

namespace kline {

namespace {

constexpr int RecordSize = 232;
constexpr int PointStart = 8, PointSize = 24, ValueStart = 8;
constexpr int ColorStart = 80, KindStart = 84, TextStart = 173, TextSize = 50, FontSizeStart = 224;

// Values are stored as 80-bit numbers: 64 bits of fraction, then sign and exponent.
constexpr int ExponentBias = 16383 + 63;

double ReadExtended(const char* bytes) {
    const auto fraction = qFromLittleEndian<quint64>(bytes);
    const auto top = qFromLittleEndian<quint16>(bytes + 8);
    const int exponent = top & 0x7FFF;
    if (exponent == 0x7FFF) return std::numeric_limits<double>::quiet_NaN();
    const double value = std::ldexp(double(fraction), exponent - ExponentBias);
    return top & 0x8000 ? -value : value;
}

void WriteExtended(double value, char* bytes) {
    int exponent = 0;
    const double part = std::frexp(std::isfinite(value) ? std::abs(value) : 0, &exponent);
    const auto fraction = quint64(std::ldexp(part, 64));
    quint16 top = fraction == 0 ? 0 : quint16(exponent - 64 + ExponentBias);
    if (value < 0) top |= 0x8000;
    qToLittleEndian(fraction, bytes);
    qToLittleEndian(top, bytes + 8);
}

TDrawItem ReadItem(QByteArrayView record) {
    const char* bytes = record.data();
    TDrawItem item{.Pane = qFromLittleEndian<qint32>(bytes),
                   .Kind = quint8(bytes[KindStart]),
                   .Color = controls::ColorFromRef(qFromLittleEndian<quint32>(bytes + ColorStart)),
                   .Points = {},
                   .Text = platform::FromGbkField(record.sliced(TextStart, TextSize)),
                   .FontSize = std::clamp(qFromLittleEndian<qint32>(bytes + FontSizeStart), 5, 72),
                   .Record = record.toByteArray()};
    for (TDrawPoint& point : item.Points) {
        const char* at = bytes + PointStart + (&point - item.Points.data()) * PointSize;
        point = {qFromLittleEndian<quint32>(at), ReadExtended(at + ValueStart)};
    }
    return item;
}

QByteArray WriteItem(const TDrawItem& item) {
    QByteArray record = item.Record.size() == RecordSize ? item.Record : QByteArray(RecordSize, '\0');
    char* bytes = record.data();
    qToLittleEndian(qint32(item.Pane), bytes);
    for (const TDrawPoint& point : item.Points) {
        char* at = bytes + PointStart + (&point - item.Points.data()) * PointSize;
        qToLittleEndian(point.Time, at);
        WriteExtended(point.Value, at + ValueStart);
    }
    qToLittleEndian(controls::ColorToRef(item.Color), bytes + ColorStart);
    bytes[KindStart] = char(item.Kind);
    const QByteArray text =
        platform::ToGbkField(platform::CutToGbkBytes(item.Text, LongestDrawText), TextSize);
    std::copy(text.begin(), text.end(), bytes + TextStart);
    qToLittleEndian(qint32(item.FontSize), bytes + FontSizeStart);
    return record;
}

}  // namespace

bool ReadDrawItems(QByteArrayView bytes, std::vector<TDrawItem>& items) {
    if (bytes.size() % RecordSize != 0) return false;
    for (; !bytes.isEmpty(); bytes = bytes.sliced(RecordSize))
        items.push_back(ReadItem(bytes.first(RecordSize)));
    return true;
}

QByteArray WriteDrawItems(const std::vector<TDrawItem>& items) {
    std::vector<const TDrawItem*> byPane;
    for (const TDrawItem& item : items)
        byPane.push_back(&item);
    std::stable_sort(byPane.begin(), byPane.end(), [](auto* a, auto* b) { return a->Pane < b->Pane; });
    QByteArray bytes;
    for (const TDrawItem* item : byPane)
        bytes += WriteItem(*item);
    return bytes;
}

}  // namespace kline
