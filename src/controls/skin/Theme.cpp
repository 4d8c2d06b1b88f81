#include "controls/skin/Theme.h"

#include <QApplication>
#include <QFontDatabase>
#include <QLibraryInfo>
#include <QPainter>
#include <QToolTip>
#include <QTranslator>

#include "controls/skin/ThemeStyle.h"

namespace controls {

namespace {

const QFont& BaseFont() {
    static const QFont font = [] {
        const QStringList installed = QFontDatabase::families();
        for (const char* family : {"Microsoft YaHei", "Noto Sans CJK SC", "WenQuanYi Micro Hei", "SimSun"})
            if (installed.contains(QLatin1String(family))) return QFont(QLatin1String(family), 9);
        return QFont(QApplication::font().family(), 9);
    }();
    return font;
}

QPalette ThemePalette() {
    QPalette colors;
    colors.setColor(QPalette::Window, theme::Window);
    colors.setColor(QPalette::WindowText, theme::Text);
    colors.setColor(QPalette::Base, theme::Field);
    colors.setColor(QPalette::AlternateBase, QColor(27, 27, 27));
    colors.setColor(QPalette::Text, theme::Text);
    colors.setColor(QPalette::PlaceholderText, theme::DimText);
    colors.setColor(QPalette::Button, theme::Button);
    colors.setColor(QPalette::ButtonText, theme::Text);
    colors.setColor(QPalette::BrightText, theme::BrightText);
    colors.setColor(QPalette::Light, theme::ButtonHot);
    colors.setColor(QPalette::Midlight, theme::Button);
    colors.setColor(QPalette::Mid, theme::Line);
    colors.setColor(QPalette::Dark, QColor(23, 23, 23));
    colors.setColor(QPalette::Shadow, Qt::black);
    colors.setColor(QPalette::Highlight, theme::Accent);
    colors.setColor(QPalette::HighlightedText, theme::BrightText);
    colors.setColor(QPalette::Link, QColor(110, 168, 240));
    colors.setColor(QPalette::LinkVisited, QColor(110, 168, 240));
    colors.setColor(QPalette::ToolTipBase, theme::Raised);
    colors.setColor(QPalette::ToolTipText, theme::Text);
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
        colors.setColor(QPalette::Disabled, role, theme::DimText);
    colors.setColor(QPalette::Disabled, QPalette::Highlight, theme::Line);
    return colors;
}

}  // namespace

void ApplyTheme(QApplication& application) {
    application.setStyle(new TThemeStyle);
    application.setPalette(ThemePalette());
    application.setFont(UiFont());
    QToolTip::setPalette(ThemePalette());
    QToolTip::setFont(UiFont());

    // Chinese texts for the menus of input fields and for file dialogs.
    auto* texts = new QTranslator(&application);
    if (texts->load(QStringLiteral("qtbase_zh_CN"), QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QApplication::installTranslator(texts);
}

QFont UiFont(int pointSizeDelta) {
    QFont font = BaseFont();
    font.setPointSize(qMax(1, font.pointSize() + pointSizeDelta));
    return font;
}

void DrawFrame(QPainter& painter, const QRect& rect, const QColor& color) {
    painter.fillRect(rect.left(), rect.top(), rect.width(), 1, color);
    painter.fillRect(rect.left(), rect.bottom(), rect.width(), 1, color);
    painter.fillRect(rect.left(), rect.top() + 1, 1, rect.height() - 2, color);
    painter.fillRect(rect.right(), rect.top() + 1, 1, rect.height() - 2, color);
}

void DrawCheckIndicator(QPainter& painter, const QPoint& topLeft, Qt::CheckState state, bool enabled,
                        const QColor& frame) {
    const QRect box(topLeft, QSize(13, 13));
    painter.fillRect(box, frame);
    painter.fillRect(box.adjusted(1, 1, -1, -1), enabled ? QColor(Qt::white) : QColor(190, 190, 190));
    if (state == Qt::Unchecked) return;
    const bool strong = enabled && state == Qt::Checked;
    // Drawn as one shape, three pixels high, so that it looks even at every device pixel ratio.
    const QPointF start = QPointF(topLeft) + QPointF(3, 5);
    const QPolygonF mark{{start, start + QPointF(2.5, 2.5), start + QPointF(7, -2), start + QPointF(7, 1),
                          start + QPointF(2.5, 5.5), start + QPointF(0, 3)}};
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(strong ? QColor(Qt::black) : QColor(120, 120, 120));
    painter.drawPolygon(mark);
    painter.restore();
}

}  // namespace controls
