#pragma once

#include <QColor>
#include <QFont>
#include <QHash>
#include <QString>

#include <array>
#include <list>
#include <memory>
#include <vector>

class QPainter;

namespace controls {

/// One font, prepared for measuring and drawing many short texts that change all the time. Prices, times,
/// arrows and Chinese characters are composed of images of single characters. Any other text is painted once,
/// and its image is kept. Images are made for the scale of the surface, so texts are as sharp as those of the
/// platform, in a fraction of the time.
///
/// A family that isn't installed is replaced only in here: the caller's font keeps its name.
class TTextFont {
public:
    /// Returns the object for a font; equal fonts share one. For the user-interface thread only.
    static std::shared_ptr<const TTextFont> Get(const QFont& font);

    explicit TTextFont(const QFont& font);

    /// The width of the text in whole pixels.
    int Width(const QString& text) const;
    int Height() const { return height_; }
    int Ascent() const { return ascent_; }
    /// The drawn font, after a missing family was replaced.
    const QFont& Font() const { return font_; }

    /// Draws one line with its top left corner at (x, y).
    void Draw(QPainter& painter, double x, double y, const QString& text, const QColor& color) const;

    /// The longest beginning, in whole characters, that is no wider than `width`.
    QString CutToWidth(const QString& text, int width) const;
    /// Replaces as many whole characters by "…" as necessary for the text to fit; empty if nothing fits.
    QString Elided(const QString& text, int width, Qt::TextElideMode mode) const;

private:
    /// The image of a text: how much of each device pixel the text covers. X and Y count from its top left
    /// corner.
    struct TTile {
        int X = 0;
        int Y = 0;
        int Width = 0;
        int Height = 0;
        std::vector<quint8> Cover;
        bool IsMade = false;
    };
    /// The images for one scale and for light or dark letters: on a dark background, the same coverage looks
    /// thinner.
    struct TTiles {
        double Scale;
        bool LightText;
        std::array<TTile, 128> Ascii;
        QHash<char16_t, TTile> Others;
        QHash<QString, TTile> Texts;
    };

    /// The width of a character in whole pixels, so that equal digits look the same everywhere.
    int Advance(char16_t character) const;
    bool IsComposed(const QString& text) const;
    TTiles& TilesFor(double scale, bool lightText) const;
    const TTile& TileOf(TTiles& tiles, char16_t character) const;
    const TTile& TileOf(TTiles& tiles, const QString& text) const;
    TTile MakeTile(const TTiles& tiles, const QString& text) const;

    QFont font_;
    int ascent_ = 0;
    int height_ = 0;
    mutable std::array<int, 128> asciiAdvances_{};  // 0: not measured yet
    mutable QHash<char16_t, int> otherAdvances_;
    mutable QHash<QString, int> textWidths_;
    mutable std::list<TTiles> tiles_;
};

/// Whether the family is installed; a leading "@" is ignored.
bool HasFontFamily(const QString& family);

/// Returns the font itself if its family is installed, else the same font in "宋体" or, if that is missing as
/// well, in the application's family.
QFont SubstituteFont(const QFont& font);

}  // namespace controls
