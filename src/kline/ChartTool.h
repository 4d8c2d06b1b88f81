#pragma once

#include "controls/XGraphic.h"
#include "kline/SubGraphic.h"

namespace kline {

/// Takes the left button in the plots for itself while it is armed (`TChart::Tool`), as drawing tools do.
class IChartTool {
public:
    virtual ~IChartTool() = default;
    virtual void Press(TSubGraphic& pane, const QPointF& point) = 0;
    virtual void Move(const QPointF& point) = 0;
    virtual void Release(const QPointF& point) = 0;
    /// True: the tool used it and no menu opens.
    virtual bool RightClick() = 0;
    /// Esc or Delete.
    virtual void KeyDown(int key) = 0;
    /// On the screen layer, after every change of it.
    virtual void Paint(controls::TXGraphic& graphic) = 0;
};

}  // namespace kline
