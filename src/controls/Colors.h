#pragma once

#include <QColor>
#include <QFont>

/// Colours as settings files store them, and fonts with a colour.
namespace controls {

/// Returns the colour of a stored value: red in the low byte, then green, then blue. Values with 0xFF in the
/// high byte are system colours, for which this system has fixed ones.
QColor ColorFromRef(quint32 ref);
quint32 ColorToRef(const QColor& color);
/// Reads a colour from a settings file, where it is a decimal number; `fallback` if the text is none. Old
/// files write white as -1.
QColor ColorFromText(const QString& text, const QColor& fallback);

/// A font and the colour of its texts.
struct TColorFont {
    QFont Font;
    QColor Color{Qt::black};

    bool operator==(const TColorFont&) const = default;
};

/// The fixed colours for system colours. Controls start with them.
namespace systemcolor {
inline constexpr QColor Window{255, 255, 255};
inline constexpr QColor WindowText{0, 0, 0};
inline constexpr QColor ButtonFace{240, 240, 240};
inline constexpr QColor ButtonShadow{160, 160, 160};
inline constexpr QColor ScrollBar{200, 200, 200};
inline constexpr QColor Navy{0, 0, 128};
}  // namespace systemcolor

}  // namespace controls
