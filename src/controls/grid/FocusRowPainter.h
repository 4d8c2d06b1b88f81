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
    /// `graphic` has the grid's selection pen; `color` is the grid's background.
    virtual void DrawFocusRect(const QRect& row, const QColor& color, TXGraphic& graphic) const = 0;
};

/// One kind of focus-row painter. Settings files hold the short name, menus and dialogs the description.
struct TFocusRectPainterKind {
    QString Name;
    QString DescriptionKey;  ///< in the texts of the quote table
    QString Description;     ///< the built-in text
};

int FocusRectPainterCount();
const TFocusRectPainterKind& FocusRectPainterKind(int index);
/// Returns 0, the default effect, for an unknown name, as from a damaged settings file.
int IndexOfFocusRectPainter(const QString& name);
/// An index outside the list gives the default effect.
std::unique_ptr<TPriceGridDrawFocusRect> MakeFocusRectPainter(int index);

}  // namespace controls
