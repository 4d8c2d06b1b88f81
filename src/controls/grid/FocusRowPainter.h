#pragma once

#include <QColor>
#include <QRect>
#include <QString>

#include <memory>

namespace controls {

class TXGraphic;

/// Paints the effect of the selected rows over their finished cells.
class TPriceGridDrawFocusRect {
public:
    virtual ~TPriceGridDrawFocusRect() = default;
    /// The graphic's pen is the grid's selection pen; `color` is the grid's background.
    virtual void DrawFocusRect(const QRect& row, const QColor& color, TXGraphic& graphic) const = 0;
};

/// One kind of focus-row painter. Settings files hold the short name, menus and dialogs the description.
struct TFocusRectPainterKind {
    QString Name;
    QString DescriptionKey;  ///< in the table of quote-table texts
    QString Description;     ///< the built-in text
};

int FocusRectPainterCount();
const TFocusRectPainterKind& FocusRectPainterKind(int index);
/// 0 for an unknown name, so a damaged setting gives the default effect.
int IndexOfFocusRectPainter(const QString& name);
/// An index outside the list gives the default effect.
std::unique_ptr<TPriceGridDrawFocusRect> MakeFocusRectPainter(int index);

}  // namespace controls
