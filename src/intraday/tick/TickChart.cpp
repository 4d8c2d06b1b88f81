#include "intraday/tick/TickChart.h"

#include <cmath>

#include "controls/TextFont.h"

namespace intraday {

namespace {

constexpr int FreeSlots = 10;    // after the newest trade, at least
constexpr double TagWidth = 48;  // of the tag with the newest price, which is there
constexpr int SmallestCapacity = 20, LargestCapacity = 35010;

}  // namespace

void TTickChart::Zoom(bool in) {
    const int step = Capacity / 20;
    if (in)
        Capacity = std::max(Capacity - step, SmallestCapacity);
    else if (Window().First > 0)
        Capacity = std::min(Capacity + std::max(step, 10), LargestCapacity);
    MarkForRepaint(controls::ERepaint::Everything);
}

TSlotChart::TWindow TTickChart::Window() const {
    const int room = Frame.width() > 4 * TagWidth ? int(std::ceil(TagWidth * Capacity / Frame.width())) : 0;
    const int end = std::max(ValueCount() + std::max(room, FreeSlots), SmallestCapacity);
    return {std::max(end - Capacity, 0), end};
}

std::vector<TTimeMark> TTickChart::TimeMarks() const {
    const double room = 2.5 * controls::TTextFont::Get(TimeFont())->Width(QStringLiteral("00:00"));
    int step = 10;
    for (const int factor : {3, 2, 2, 5, 2, 2, 5}) {
        if (step * Slots.Step() < room) step *= factor;
    }
    std::vector<TTimeMark> marks;
    const TWindow window = Window();
    for (int slot = (window.First + step - 1) / step * step; slot <= window.Last; slot += step)
        marks.push_back({slot, SlotTime(slot)});
    return marks;
}

void TTickChart::PrepareScales() {
    TDailySubGraphic& pane = *PricePane();
    for (const auto& series : pane.Series) {
        const auto* line = dynamic_cast<const TDailySeries*>(series.get());
        if (!line || !line->Visible) continue;
        for (int slot = Window().First; slot < line->GetCount(); ++slot) {
            const double price = line->Values.GetValue(slot);
            if (!controls::HasValue(price)) continue;
            pane.RefPrice = price;
            return;
        }
    }
}

}  // namespace intraday
