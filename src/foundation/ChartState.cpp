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

bool PtInTriangle(int x, int y) {
    constexpr int side = 20;
    return x >= 0 && y >= 0 && x + y < side;
}

}  // namespace foundation
