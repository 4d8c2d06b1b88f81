#include "controls/NoteLine.h"

#include <QPainter>
#include <QTextDocument>

#include "controls/skin/Theme.h"

namespace controls {

TNoteLine::TNoteLine(QWidget* parent) : QLabel(parent) {
    setTextFormat(Qt::PlainText);
    setContentsMargins(theme::Spacing, 0, theme::Spacing, 0);
    setFixedHeight(fontMetrics().height() + 2);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
}

void TNoteLine::Show(const QStringList& lines, const QColor& color) {
    QPalette palette;
    palette.setColor(QPalette::WindowText, color);
    setPalette(palette);
    setText(lines.join(QStringLiteral("　")));
    setToolTip(lines.isEmpty() ? QString() : Qt::convertFromPlainText(lines.join(u'\n')));
}

void TNoteLine::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const QRect place = contentsRect();
    painter.drawText(place, Qt::AlignVCenter | Qt::TextSingleLine,
                     fontMetrics().elidedText(text(), Qt::ElideRight, place.width()));
}

}  // namespace controls
