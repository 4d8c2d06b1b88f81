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

/// One font prepared for measuring and drawing many short texts that change all the time. Prices, times,
/// arrows and Chinese characters are put together from pictures of single characters; any other text is laid
/// out and painted once and its picture remembered. Each picture is made for the scale of the surface, so
/// texts are as sharp as the platform's own, at a fraction of the time.
///
/// A family that is not installed is replaced here and only here: the caller's font keeps its name.
class TTextFont {
public:
    /// The prepared font, shared by everybody who asks for an equal one. User-interface thread.
    static std::shared_ptr<const TTextFont> Get(const QFont& font);

    explicit TTextFont(const QFont& font);

    /// Whole pixels that the text takes.
    int Width(const QString& text) const;
    int Height() const { return height_; }
    int Ascent() const { return ascent_; }
    /// The drawn font, after a missing family was replaced.
    const QFont& Font() const { return font_; }

    /// One line, its top left corner at (x, y).
    void Draw(QPainter& painter, double x, double y, const QString& text, const QColor& color) const;

    /// The longest beginning, in whole characters, that is no wider than `width`.
    QString CutToWidth(const QString& text, int width) const;
    /// The text with "…" in place of as many whole characters as it takes to fit; empty where nothing fits.
    QString Elided(const QString& text, int width, Qt::TextElideMode mode) const;

private:
    /// How much of each device pixel a text covers, from its start and its top.
    struct TTile {
        int X = 0;
        int Y = 0;
        int Width = 0;
        int Height = 0;
        std::vector<quint8> Cover;
        bool IsMade = false;
    };
    /// The pictures for one scale, and for light or dark letters: the same cover looks thinner on a dark
    /// ground.
    struct TTiles {
        double Scale;
        bool LightText;
        std::array<TTile, 128> Ascii;
        QHash<char16_t, TTile> Others;
        QHash<QString, TTile> Texts;
    };

    /// Whole pixels too, so that equal digits look equal and stand at equal distances.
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

/// True when the family is installed; a leading "@" is left out of account.
bool HasFontFamily(const QString& family);

/// The font itself when its family is installed, else the same font in "宋体" or, without it, in the
/// application's family.
QFont SubstituteFont(const QFont& font);

}  // namespace controls
