#include "foundation/ChartState.h"

#include "platform/Paths.h"

#include <QtEndian>

#include <algorithm>
#include <vector>

namespace foundation {

namespace {

constexpr qsizetype ChartViewSize = sizeof(ChartViewState);
static_assert(ChartViewSize == 42);

std::vector<ChartViewState>& ChartViews() {
    static std::vector<ChartViewState> views(ChartViewCount);
    return views;
}

QString ChartViewPath() {
    return platform::AppPath(QStringLiteral("User/InitKline.dat"));
}

}  // namespace

ChartViewState* GetChartViewState(int serverIndex) {
    return serverIndex >= 0 && serverIndex < ChartViewCount ? &ChartViews()[serverIndex] : nullptr;
}

void LoadChartViewTable() {
    ChartViews().assign(ChartViewCount, {});
    const QByteArray bytes = platform::ReadWholeFile(ChartViewPath());
    if (bytes.size() != ChartViewCount * ChartViewSize) return;
    const char* in = bytes.constData();
    for (ChartViewState& view : ChartViews()) {
        for (quint16& slot : view.Slots) {
            slot = qFromLittleEndian<quint16>(in);
            in += sizeof slot;
        }
    }
}

bool SaveChartViewTable(QString* error) {
    QByteArray bytes(ChartViewCount * ChartViewSize, Qt::Uninitialized);
    char* out = bytes.data();
    for (const ChartViewState& view : ChartViews()) {
        for (const quint16 slot : view.Slots) {
            qToLittleEndian(slot, out);
            out += sizeof slot;
        }
    }
    return platform::WriteFileSafely(ChartViewPath(), bytes, error);
}

std::array<QPoint, 3>& SharedTriangle() {
    static std::array<QPoint, 3> triangle{QPoint(0, 0), QPoint(0, 20), QPoint(20, 0)};
    return triangle;
}

bool PtInTriangle(int x, int y) {
    const auto& corners = SharedTriangle();
    bool inside = false;
    for (int i = 0; i < 3; ++i) {
        const QPoint& a = corners[i];
        const QPoint& b = corners[(i + 1) % 3];
        if ((a.y() > y) == (b.y() > y)) continue;
        const double edge = a.x() + double(b.x() - a.x()) * (y - a.y()) / (b.y() - a.y());
        if (x < edge) inside = !inside;
    }
    return inside;
}

}  // namespace foundation
