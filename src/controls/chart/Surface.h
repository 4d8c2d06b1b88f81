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

/// What of a chart answers to the mouse. `TSurfaceInput` passes the mouse to it, `TSurfaceCanvas` is the
/// control around both.
namespace controls {

class TXGraphic;

/// One event of the mouse.
struct TPointer {
    QPointF At;
    Qt::MouseButton Button = Qt::NoButton;  // that was pressed or released
    Qt::KeyboardModifiers Modifiers = {};
    bool IsSecond = false;  // press or release of a double click's second half

    bool Has(Qt::KeyboardModifier modifier) const { return Modifiers.testFlag(modifier); }
};

/// How much of the picture is out of date.
enum class ERepaint { Nothing, Screen, Everything };

/// A place that does something when clicked: pressed and released there, however the hand moves in between.
/// Painters list theirs anew with every picture. Name a pane by its number: it may be gone when the click
/// comes.
struct THotArea {
    QRectF Rect;
    std::function<void()> Click;
    std::function<void(const QPointF&)> RightClick = {};
    QString Hint = {};
    /// Draws what is different while the mouse is over the place, within `Rect`. The picture below stays.
    std::function<void(TXGraphic&)> Hover = {};
};

/// A border that can be dragged up and down.
struct TSplitter {
    QRectF Reach;  // where the mouse takes hold of it
    std::function<void(double y)> Drop;
    QColor Color{192, 192, 192};  // of the line that shows where it will be
};

/// What the mouse does from a press to its release. The press creates it.
class TChartDrag {
public:
    virtual ~TChartDrag() = default;
    /// Whether it begins this far from the press. Until then a release is a click.
    virtual bool IsFarEnough(const QPointF& way) const { return way.manhattanLength() > 1; }
    virtual void Move(const TPointer&) {}
    virtual void Release(const TPointer&) {}
    /// Esc, another button, or the chart was hidden: all is to be as before the press.
    virtual void Cancel() {}
    /// True: a release before it has begun is for the drag too, and no click.
    virtual bool TakesClick() const { return false; }
    virtual QCursor Cursor() const { return Qt::ArrowCursor; }
    /// On the screen layer, within `Area`.
    virtual void Paint(TXGraphic&) const {}
    virtual QRegion Area() const { return {}; }
};

/// Takes the left button for itself while it is armed, as drawing tools do.
class IChartTool {
public:
    virtual ~IChartTool() = default;
    /// nullptr: not here, the chart does what it does without a tool.
    virtual std::unique_ptr<TChartDrag> Press(const TPointer& pointer) = 0;
    /// With no button down.
    virtual void Hover(const TPointer&) {}
    /// True: the tool used it and no menu opens.
    virtual bool RightClick(const TPointer&) { return false; }
    /// Before the chart gets it; true: used.
    virtual bool KeyDown(int /*key*/) { return false; }
    virtual QCursor Cursor(const QPointF&) const { return Qt::ArrowCursor; }
    /// On the screen layer, after every change of it.
    virtual void Paint(TXGraphic& graphic) = 0;
};

/// Base of a chart without its window: what input and canvas must know of it.
class TChartSurface {
public:
    QSizeF Size;            // of the window
    QPointF Mouse{-1, -1};  // that: it is outside
    bool Active = false;    // wheel and keys go to the active chart alone
    std::vector<THotArea> HotAreas;
    std::vector<TSplitter> Splitters;
    IChartTool* Tool = nullptr;  // armed

    ERepaint Repaint = ERepaint::Everything;
    void Ask(ERepaint repaint) { Repaint = std::max(Repaint, repaint); }

    /// The first one listed; nullptr elsewhere.
    const THotArea* HotAreaAt(const QPointF& point) const;
};

}  // namespace controls
