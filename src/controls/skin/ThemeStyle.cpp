#include "controls/skin/ThemeStyle.h"

#include <QPainter>
#include <QStyleOption>

#include "controls/grid/ReportList.h"
#include "controls/skin/Theme.h"

namespace controls {

namespace {

/// The space at both sides of a text in a report, so that a number never touches the next column's text.
constexpr int ReportMargin = 6;

bool IsReportHeader(const QWidget* widget) {
    return widget && qobject_cast<const TReportList*>(widget->parentWidget());
}

QColor FrameColor(const QStyleOption& option) {
    if (!(option.state & QStyle::State_Enabled)) return theme::Line;
    return option.state & QStyle::State_HasFocus ? theme::Accent : theme::Border;
}

void DrawButtonFace(QPainter& painter, const QStyleOption& option) {
    const bool enabled = option.state & QStyle::State_Enabled;
    const auto* button = qstyleoption_cast<const QStyleOptionButton*>(&option);
    const bool isDefault = button && button->features & QStyleOptionButton::DefaultButton;
    // A box may have a colour of its own, such as that of an order's side.
    const QColor own = option.palette.color(QPalette::Button);
    QColor face = own;
    if (own != theme::Button)
        face = option.state & QStyle::State_MouseOver ? own.lighter(120) : own;
    else if (!enabled)
        face = theme::Raised;
    else if (option.state & QStyle::State_Sunken)
        face = theme::Raised;
    else if (option.state & QStyle::State_On)  // the selected one in a row of buttons
        face = theme::Accent.darker(170);
    else if (option.state & QStyle::State_MouseOver)
        face = theme::ButtonHot;
    painter.fillRect(option.rect, face);
    DrawFrame(painter, option.rect, enabled && isDefault ? theme::Accent : FrameColor(option));
}

/// Draws a flat scroll bar without arrows.
void DrawScrollBar(QPainter& painter, const QStyleOptionSlider& bar, const QRect& thumb) {
    painter.fillRect(bar.rect, QColor(26, 26, 26));
    if (bar.minimum >= bar.maximum) return;
    const bool held = bar.state & QStyle::State_Sunken && bar.activeSubControls & QStyle::SC_ScrollBarSlider;
    const bool hot =
        bar.state & QStyle::State_MouseOver && bar.activeSubControls & QStyle::SC_ScrollBarSlider;
    painter.fillRect(thumb.adjusted(2, 2, -2, -2), held  ? QColor(130, 130, 130)
                                                   : hot ? QColor(104, 104, 104)
                                                         : QColor(77, 77, 77));
}

}  // namespace

TThemeStyle::TThemeStyle() : QProxyStyle(QStringLiteral("Fusion")) {}

void TThemeStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                                const QWidget* widget) const {
    switch (element) {
        case PE_PanelButtonCommand:
            DrawButtonFace(*painter, *option);
            return;
        case PE_PanelLineEdit:
            painter->fillRect(option->rect, option->palette.base());
            if (const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
                frame && frame->lineWidth > 0)
                DrawFrame(*painter, option->rect, FrameColor(*option));
            return;
        case PE_FrameLineEdit:
            DrawFrame(*painter, option->rect, FrameColor(*option));
            return;
        case PE_IndicatorCheckBox:
        case PE_IndicatorItemViewItemCheck: {
            const Qt::CheckState state = option->state & State_On         ? Qt::Checked
                                         : option->state & State_NoChange ? Qt::PartiallyChecked
                                                                          : Qt::Unchecked;
            DrawCheckIndicator(*painter, option->rect.center() - QPoint(6, 6), state,
                               option->state & State_Enabled,
                               option->state & State_HasFocus ? theme::Accent : QColor(128, 128, 128));
            return;
        }
        case PE_IndicatorRadioButton: {
            const QRectF ring = QRectF(option->rect).adjusted(0.5, 0.5, -0.5, -0.5);
            const bool enabled = option->state & State_Enabled;
            painter->save();
            painter->setRenderHint(QPainter::Antialiasing);
            painter->setPen(option->state & State_HasFocus ? theme::Accent : QColor(128, 128, 128));
            painter->setBrush(enabled ? QColor(Qt::white) : QColor(190, 190, 190));
            painter->drawEllipse(ring);
            painter->setPen(Qt::NoPen);
            painter->setBrush(enabled ? QColor(Qt::black) : QColor(120, 120, 120));
            if (option->state & State_On) painter->drawEllipse(ring.adjusted(3, 3, -3, -3));
            painter->restore();
            return;
        }
        case PE_FrameGroupBox:
            // The frame begins below the title.
            DrawFrame(*painter, option->rect.adjusted(0, option->fontMetrics.height() + 3, 0, 0),
                      theme::Line);
            return;
        case PE_PanelMenu:
            painter->fillRect(option->rect, theme::Raised);
            return;
        case PE_FrameMenu:
            DrawFrame(*painter, option->rect, theme::Border);
            return;
        case PE_Frame:
        case PE_FrameTabWidget:
            DrawFrame(*painter, option->rect, theme::Line);
            return;
        case PE_FrameFocusRect:
            // Lists show the focus by their frame.
            if (widget && widget->inherits("QAbstractItemView")) return;
            break;
        default:
            break;
    }
    QProxyStyle::drawPrimitive(element, option, painter, widget);
}

void TThemeStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                              const QWidget* widget) const {
    const QRect& rect = option->rect;
    switch (element) {
        case CE_HeaderSection:
            painter->fillRect(rect, theme::Raised);
            painter->fillRect(rect.right(), rect.top(), 1, rect.height(), theme::Line);
            painter->fillRect(rect.left(), rect.bottom(), rect.width(), 1, theme::Line);
            return;
        case CE_HeaderLabel:
            if (const auto* label = qstyleoption_cast<const QStyleOptionHeader*>(option);
                label && IsReportHeader(widget)) {
                QStyleOptionHeader inner = *label;
                inner.version = QStyleOptionHeader::Version;  // fields of a newer version aren't copied
                const int more = ReportMargin - pixelMetric(PM_HeaderMargin, option, widget);
                inner.rect.adjust(more, 0, -more, 0);
                QProxyStyle::drawControl(element, &inner, painter, widget);
                return;
            }
            break;
        case CE_TabBarTabShape: {
            const bool selected = option->state & State_Selected;
            const QRect face = rect.adjusted(0, 0, -1, 0);
            painter->fillRect(face, selected                          ? theme::Button
                                    : option->state & State_MouseOver ? theme::Line
                                                                      : theme::Raised);
            if (selected) painter->fillRect(face.left(), face.top(), face.width(), 2, theme::Accent);
            return;
        }
        case CE_MenuItem:
            if (const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
                item && item->menuItemType == QStyleOptionMenuItem::Separator && item->text.isEmpty()) {
                painter->fillRect(rect.left() + 6, rect.center().y(), rect.width() - 12, 1, theme::Border);
                return;
            }
            break;
        default:
            break;
    }
    QProxyStyle::drawControl(element, option, painter, widget);
}

void TThemeStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                                     QPainter* painter, const QWidget* widget) const {
    if (control == CC_ScrollBar) {
        const auto* bar = static_cast<const QStyleOptionSlider*>(option);
        DrawScrollBar(*painter, *bar, proxy()->subControlRect(control, option, SC_ScrollBarSlider, widget));
        return;
    }
    QProxyStyle::drawComplexControl(control, option, painter, widget);
    if (control == CC_SpinBox) DrawFrame(*painter, option->rect, FrameColor(*option));
}

int TThemeStyle::ThumbFor(const QStyleOptionSlider& bar, int track) {
    const qint64 range = qint64(bar.maximum) - bar.minimum;
    return int(track * qint64(bar.pageStep) / qMax<qint64>(1, range + bar.pageStep));
}

TThemeStyle::TBarParts TThemeStyle::MeasureBar(const QStyleOptionSlider& bar, int length) const {
    return {0, qMax(24, ThumbFor(bar, length))};
}

QRect TThemeStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option,
                                  SubControl subControl, const QWidget* widget) const {
    const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
    if (control != CC_ScrollBar || !bar)
        return QProxyStyle::subControlRect(control, option, subControl, widget);

    const bool horizontal = bar->orientation == Qt::Horizontal;
    const int length = horizontal ? bar->rect.width() : bar->rect.height();
    const TBarParts parts = MeasureBar(*bar, length);
    const int track = length - 2 * parts.Arrow;
    const int thumb = bar->maximum > bar->minimum ? qMin(parts.Thumb, track) : track;
    const int start = parts.Arrow + sliderPositionFromValue(bar->minimum, bar->maximum, bar->sliderPosition,
                                                            track - thumb, bar->upsideDown);
    const auto part = [&](int from, int to) {
        const QRect rect = horizontal ? QRect(from, 0, to - from, bar->rect.height())
                                      : QRect(0, from, bar->rect.width(), to - from);
        return rect.translated(bar->rect.topLeft());
    };
    switch (subControl) {
        case SC_ScrollBarSubLine:
            return part(0, parts.Arrow);
        case SC_ScrollBarAddLine:
            return part(length - parts.Arrow, length);
        case SC_ScrollBarSubPage:
            return part(parts.Arrow, start);
        case SC_ScrollBarAddPage:
            return part(start + thumb, length - parts.Arrow);
        case SC_ScrollBarSlider:
            return part(start, start + thumb);
        case SC_ScrollBarGroove:
            return part(parts.Arrow, length - parts.Arrow);
        default:
            return {};
    }
}

int TThemeStyle::pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const {
    switch (metric) {
        case PM_FocusFrameHMargin:  // item views add 1 to get the space beside their text
            if (qobject_cast<const TReportList*>(widget)) return ReportMargin - 1;
            return QProxyStyle::pixelMetric(metric, option, widget);
        case PM_ScrollBarExtent:
            return theme::ScrollBarExtent;
        case PM_IndicatorWidth:
        case PM_IndicatorHeight:
        case PM_ExclusiveIndicatorWidth:
        case PM_ExclusiveIndicatorHeight:
            return 13;
        case PM_MenuPanelWidth:
            return 1;
        case PM_ButtonShiftHorizontal:
        case PM_ButtonShiftVertical:
            return 0;
        default:
            return QProxyStyle::pixelMetric(metric, option, widget);
    }
}

int TThemeStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                           QStyleHintReturn* returnData) const {
    if (hint == SH_EtchDisabledText) return 0;
    // Combo boxes open a list that scrolls. Fusion's default is a menu, which can extend beyond the screen.
    if (hint == SH_ComboBox_Popup) return 0;
    // A double click cancels an order or opens a position. With the setting of some desktops, one click
    // would.
    if (hint == SH_ItemView_ActivateItemOnSingleClick) return 0;
    // The wheel could switch to another server's page, much like this one, while the user is typing.
    if (hint == SH_TabBar_AllowWheelScrolling) return 0;
    return QProxyStyle::styleHint(hint, option, widget, returnData);
}

}  // namespace controls
