#pragma once

#include <QColor>
#include <QCursor>
#include <QRectF>
#include <QRegion>
#include <QString>

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

/// The parts of a chart that react to the mouse. `TSurfaceInput` passes mouse events to them, and
/// `TSurfaceCanvas` is the control that has both.
namespace controls {

class TXGraphic;

/// One mouse event.
struct TPointer {
    QPointF At;
    Qt::MouseButton Button = Qt::NoButton;  // the one that was pressed or released
    Qt::KeyboardModifiers Modifiers = {};
    bool IsSecond = false;  // belongs to the second half of a double click

    bool Has(Qt::KeyboardModifier modifier) const { return Modifiers.testFlag(modifier); }
};

/// How much has to be drawn again.
enum class ERepaint { Nothing, Screen, Everything };

/// A place that does something when it is clicked, which means pressed and released there, whatever the mouse
/// does in between. Painters list their places again with every picture. Functions should refer to a pane by
/// its number, as it may be deleted before the click.
struct THotArea {
    QRectF Rect;
    std::function<void()> Click;
    std::function<void(const QPointF&)> RightClick = {};
    QString Hint = {};
    /// Draws over the picture, within `Rect`, while the mouse is over the place.
    std::function<void(TXGraphic&)> Hover = {};
};

/// A border that can be dragged up and down.
struct TSplitter {
    QRectF Reach;  // where the mouse can grab it
    std::function<void(double y)> Drop;
    QColor Color{192, 192, 192};  // of the line that shows its new position
};

/// What dragging the mouse does. The press creates the object, the release deletes it.
class TChartDrag {
public:
    virtual ~TChartDrag() = default;
    /// Whether the drag begins with the mouse this far from the press. Until then, a release is a click.
    virtual bool IsFarEnough(const QPointF& way) const { return way.manhattanLength() > 1; }
    virtual void Move(const TPointer&) {}
    virtual void Release(const TPointer&) {}
    /// Restores the state before the press, as the user pressed Esc or another button, or the chart was
    /// hidden.
    virtual void Cancel() {}
    /// Whether the drag also gets a release before it has begun, which then isn't a click.
    virtual bool TakesClick() const { return false; }
    virtual QCursor Cursor() const { return Qt::ArrowCursor; }
    /// Draws on the screen layer, within `Area`.
    virtual void Paint(TXGraphic&) const {}
    virtual QRegion Area() const { return {}; }
};

/// A tool, such as a drawing tool, that gets the presses of the left button while it is armed.
class IChartTool {
public:
    virtual ~IChartTool() = default;
    /// Returns what dragging does from here; nullptr if the chart should handle the press as without a tool.
    virtual std::unique_ptr<TChartDrag> Press(const TPointer& pointer) = 0;
    /// The mouse moved without a pressed button.
    virtual void Hover(const TPointer&) {}
    /// True if the tool used the click, so that no menu opens.
    virtual bool RightClick(const TPointer&) { return false; }
    /// Gets a key before the chart does. True if the tool used it.
    virtual bool KeyDown(int /*key*/) { return false; }
    virtual QCursor Cursor(const QPointF&) const { return Qt::ArrowCursor; }
    /// Draws on the screen layer, whenever that is painted.
    virtual void Paint(TXGraphic& graphic) = 0;
};

/// The base of a chart without its window: what `TSurfaceInput` and `TSurfaceCanvas` need of it.
class TChartSurface {
public:
    QSizeF Size;            // of the window
    QPointF Mouse{-1, -1};  // (-1, -1) while outside the window
    bool Active = false;    // only the active chart gets wheel and keys
    std::vector<THotArea> HotAreas;
    std::vector<TSplitter> Splitters;
    IChartTool* Tool = nullptr;  // the armed tool, or nullptr

    ERepaint Repaint = ERepaint::Everything;
    void MarkForRepaint(ERepaint repaint) { Repaint = std::max(Repaint, repaint); }

    /// The first hot area in the list that contains the point, or nullptr.
    const THotArea* HotAreaAt(const QPointF& point) const;
};

}  // namespace controls
