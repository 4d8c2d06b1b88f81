#include "controls/TextFont.h"

#include "controls/XGraphic.h"

#include <QFontDatabase>
#include <QFontMetrics>
#include <QGuiApplication>
#include <QPaintEngine>
#include <QPainter>
#include <QTextBoundaryFinder>
#include <QVarLengthArray>

#include <algorithm>
#include <cmath>

namespace controls {

namespace {

// How many texts of one font, fonts and colours are kept: far more than a desktop shows at a time.
constexpr int MaxTexts = 2048;
constexpr int MaxFonts = 256;
constexpr int MaxPalettes = 256;

/// Whether shape and position of a character never depend on its neighbours.
bool StandsAlone(char16_t c) {
    if (c < 0x80) return (c >= '0' && c <= '9') || QStringView(u" +-.,:%/()*").contains(QChar(c));
    return c == u'…' || (c >= 0x2190 && c <= 0x21FF) || (c >= 0x25A0 && c <= 0x25FF) ||
           (c >= 0x3000 && c <= 0x3029) || (c >= 0x4E00 && c <= 0x9FFF) || (c >= 0xFF01 && c <= 0xFF5E);
}

/// Returns where each whole character begins; never empty.
std::vector<qsizetype> CharacterStarts(const QString& text) {
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    std::vector<qsizetype> starts{0};
    while (finder.toNextBoundary() > 0 && finder.position() < text.size())
        starts.push_back(finder.position());
    return starts;
}

/// A colour at every degree of coverage, with premultiplied alpha.
using TPalette = std::array<quint32, 256>;

const TPalette& PaletteOf(const QColor& color) {
    static QHash<QRgb, TPalette> palettes;
    const QRgb rgba = color.rgba();
    const auto found = palettes.constFind(rgba);
    if (found != palettes.cend()) return *found;
    if (palettes.size() >= MaxPalettes) palettes.clear();
    TPalette palette;
    for (int cover = 0; cover < 256; ++cover) {
        palette[size_t(cover)] =
            qPremultiply(qRgba(qRed(rgba), qGreen(rgba), qBlue(rgba), qAlpha(rgba) * cover / 255));
    }
    return *palettes.insert(rgba, palette);
}

}  // namespace

bool HasFontFamily(const QString& family) {
    static QHash<QString, bool> known;
    const QString name = family.startsWith(u'@') ? family.mid(1) : family;
    const auto found = known.constFind(name);
    if (found != known.cend()) return *found;
    return *known.insert(name, QFontDatabase::hasFamily(name));
}

QFont SubstituteFont(const QFont& font) {
    const QString family = font.family();
    QFont result = font;
    if (!HasFontFamily(family)) {
        const QString simSun = QStringLiteral("宋体");
        result.setFamily(HasFontFamily(simSun) ? simSun : QGuiApplication::font().family());
    } else if (family.startsWith(u'@')) {
        result.setFamily(family.mid(1));
    }
    return result;
}

std::shared_ptr<const TTextFont> TTextFont::Get(const QFont& font) {
    static QHash<QFont, std::shared_ptr<const TTextFont>> fonts;
    const auto found = fonts.constFind(font);
    if (found != fonts.cend()) return *found;
    if (fonts.size() >= MaxFonts) fonts.clear();
    return *fonts.insert(font, std::make_shared<TTextFont>(font));
}

TTextFont::TTextFont(const QFont& font) : font_(SubstituteFont(font)) {
    const QFontMetrics metrics(font_);
    ascent_ = metrics.ascent();
    height_ = metrics.height();
}

int TTextFont::Advance(char16_t character) const {
    int& advance = character < asciiAdvances_.size() ? asciiAdvances_[character] : otherAdvances_[character];
    if (advance == 0) advance = std::max(1, qRound(QFontMetricsF(font_).horizontalAdvance(QChar(character))));
    return advance;
}

bool TTextFont::IsComposed(const QString& text) const {
    return !font_.underline() && !font_.strikeOut() &&
           std::all_of(text.begin(), text.end(), [](QChar c) { return StandsAlone(c.unicode()); });
}

int TTextFont::Width(const QString& text) const {
    if (IsComposed(text)) {
        int width = 0;
        for (const QChar c : text)
            width += Advance(c.unicode());
        return width;
    }
    const auto found = textWidths_.constFind(text);
    if (found != textWidths_.cend()) return *found;
    if (textWidths_.size() >= MaxTexts) textWidths_.clear();
    return *textWidths_.insert(text, int(std::ceil(QFontMetricsF(font_).horizontalAdvance(text))));
}

TTextFont::TTiles& TTextFont::TilesFor(double scale, bool lightText) const {
    for (TTiles& tiles : tiles_) {
        if (tiles.Scale == scale && tiles.LightText == lightText) return tiles;
    }
    return tiles_.emplace_back(TTiles{scale, lightText, {}, {}, {}});
}

const TTextFont::TTile& TTextFont::TileOf(TTiles& tiles, char16_t character) const {
    TTile& tile = character < tiles.Ascii.size() ? tiles.Ascii[character] : tiles.Others[character];
    if (!tile.IsMade) tile = MakeTile(tiles, QString(QChar(character)));
    return tile;
}

const TTextFont::TTile& TTextFont::TileOf(TTiles& tiles, const QString& text) const {
    const auto found = tiles.Texts.constFind(text);
    if (found != tiles.Texts.cend()) return *found;
    if (tiles.Texts.size() >= MaxTexts) tiles.Texts.clear();
    return *tiles.Texts.insert(text, MakeTile(tiles, text));
}

TTextFont::TTile TTextFont::MakeTile(const TTiles& tiles, const QString& text) const {
    // Letters may extend beyond their box on every side.
    const int pad = height_;
    const QSizeF room(Width(text) + 2 * pad, 3 * pad);
    QImage image((room * tiles.Scale).toSize(), QImage::Format_RGB32);
    image.setDevicePixelRatio(tiles.Scale);
    image.fill(tiles.LightText ? Qt::black : Qt::white);
    {
        QPainter painter(&image);
        QFont font = font_;
        font.setStyleStrategy(QFont::StyleStrategy(font.styleStrategy() | QFont::NoSubpixelAntialias));
        painter.setFont(font);
        painter.setPen(tiles.LightText ? Qt::white : Qt::black);
        painter.drawText(QPointF(pad, pad + ascent_), text);
    }
    const auto cover = [&](int x, int y) {
        const int value = qGreen(image.pixel(x, y));
        return quint8(tiles.LightText ? value : 255 - value);
    };
    QRect ink;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            if (cover(x, y) > 0) ink |= QRect(x, y, 1, 1);
        }
    }
    const int origin = RoundPixel(pad * tiles.Scale);
    TTile tile{ink.x() - origin, ink.y() - origin, ink.width(), ink.height(), {}, true};
    tile.Cover.reserve(size_t(tile.Width) * size_t(tile.Height));
    for (int y = ink.top(); y <= ink.bottom(); ++y) {
        for (int x = ink.left(); x <= ink.right(); ++x)
            tile.Cover.push_back(cover(x, y));
    }
    return tile;
}

void TTextFont::Draw(QPainter& painter, double x, double y, const QString& text, const QColor& color) const {
    if (text.isEmpty()) return;
    const QTransform& device = painter.deviceTransform();
    if (device.type() > QTransform::TxScale || device.m11() != device.m22() || device.m11() <= 0 ||
        painter.paintEngine()->type() != QPaintEngine::Raster) {
        // Qt draws rotated and printed texts.
        painter.setFont(font_);
        painter.setPen(color);
        painter.drawText(QPointF(x, y + ascent_), text);
        return;
    }

    const double scale = device.m11();
    TTiles& tiles = TilesFor(scale, std::max({color.red(), color.green(), color.blue()}) >= 128);
    struct TPlaced {
        const TTile* Tile;
        int X;
    };
    QVarLengthArray<TPlaced, 64> placed;
    if (IsComposed(text)) {
        int left = 0;
        for (const QChar c : text) {
            // Adding an image to the hash may move others, so all are made before pointers to them are kept.
            TileOf(tiles, c.unicode());
        }
        for (const QChar c : text) {
            placed.append({&TileOf(tiles, c.unicode()), RoundPixel(left * scale)});
            left += Advance(c.unicode());
        }
    } else {
        placed.append({&TileOf(tiles, text), 0});
    }

    QRect ink;
    for (const TPlaced& p : placed)
        ink |= QRect(p.X + p.Tile->X, p.Tile->Y, p.Tile->Width, p.Tile->Height);
    if (ink.isEmpty()) return;

    static QImage canvas(512, 64, QImage::Format_ARGB32_Premultiplied);
    if (canvas.width() < ink.width() || canvas.height() < ink.height()) {
        canvas = QImage(std::max(canvas.width(), ink.width()), std::max(canvas.height(), ink.height()),
                        QImage::Format_ARGB32_Premultiplied);
    }
    auto* const pixels = reinterpret_cast<quint32*>(canvas.bits());
    const qsizetype stride = canvas.bytesPerLine() / 4;
    for (int row = 0; row < ink.height(); ++row)
        std::fill_n(pixels + row * stride, ink.width(), 0);
    const TPalette& palette = PaletteOf(color);
    for (const TPlaced& p : placed) {
        const quint8* cover = p.Tile->Cover.data();
        for (int row = 0; row < p.Tile->Height; ++row, cover += p.Tile->Width) {
            quint32* line = pixels + (p.Tile->Y - ink.y() + row) * stride + p.X + p.Tile->X - ink.x();
            // Where letters touch, the higher coverage counts.
            for (int i = 0; i < p.Tile->Width; ++i)
                line[i] = std::max(line[i], palette[cover[i]]);
        }
    }

    const QPoint target(RoundPixel(x * scale + device.dx()) + ink.x(),
                        RoundPixel(y * scale + device.dy()) + ink.y());
    const QRect source(QPoint(), ink.size());
    if (device.type() <= QTransform::TxTranslate) {
        painter.drawImage(QPointF(target.x() - device.dx(), target.y() - device.dy()), canvas, source);
        return;
    }
    // Copies the device pixels without scaling.
    const QTransform world = painter.worldTransform();
    painter.setWorldTransform(QTransform::fromTranslate(target.x(), target.y()) * device.inverted() * world);
    painter.drawImage(QPoint(), canvas, source);
    painter.setWorldTransform(world);
}

QString TTextFont::CutToWidth(const QString& text, int width) const {
    if (Width(text) <= width) return text;
    const std::vector<qsizetype> starts = CharacterStarts(text);
    for (size_t kept = starts.size() - 1; kept > 0; --kept) {
        const QString part = text.left(starts[kept]);
        if (Width(part) <= width) return part;
    }
    return {};
}

QString TTextFont::Elided(const QString& text, int width, Qt::TextElideMode mode) const {
    if (Width(text) <= width) return text;
    const std::vector<qsizetype> starts = CharacterStarts(text);
    for (size_t kept = starts.size(); kept-- > 0;) {
        const size_t head = mode == Qt::ElideLeft ? 0 : mode == Qt::ElideMiddle ? (kept + 1) / 2 : kept;
        const size_t tail = kept - head;
        const qsizetype tailStart = tail > 0 ? starts[starts.size() - tail] : text.size();
        const QString part = text.left(starts[head]) + u'…' + text.mid(tailStart);
        if (Width(part) <= width) return part;
    }
    return {};
}

}  // namespace controls
