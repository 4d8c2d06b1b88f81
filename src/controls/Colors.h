#pragma once

#include <QColor>
#include <QFont>

/// Colours and coloured fonts as the settings files hold them.
namespace controls {

/// A stored colour value: red in the low byte, then green, then blue. Values with 0xFF in the high byte name
/// a system colour and give the fixed colour that this system uses for it.
QColor ColorFromRef(quint32 ref);
quint32 ColorToRef(const QColor& color);
/// A colour as a settings file has it, in decimal digits; `fallback` where there is none. Old files write
/// white as -1.
QColor ColorFromText(const QString& text, const QColor& fallback);

/// A font together with the colour that it writes in; the two travel together through dialogs and settings.
struct TColorFont {
    QFont Font;
    QColor Color{Qt::black};

    bool operator==(const TColorFont&) const = default;
};

/// The system colours that controls start with.
namespace systemcolor {
inline constexpr QColor Window{255, 255, 255};
inline constexpr QColor WindowText{0, 0, 0};
inline constexpr QColor ButtonFace{240, 240, 240};
inline constexpr QColor ButtonShadow{160, 160, 160};
inline constexpr QColor ScrollBar{200, 200, 200};
inline constexpr QColor Navy{0, 0, 128};
}  // namespace systemcolor

}  // namespace controls
