#include "pages/ValueBoard.h"

#include "controls/chart/ValuesList.h"
#include "controls/Colors.h"
#include "controls/TextFont.h"
#include "foundation/Texts.h"
#include "platform/XmlFile.h"

#include <QMouseEvent>

namespace pages {

using controls::TTextFont;
using EInk = TBoardValue::EInk;

namespace {

constexpr int Margin = 5;
constexpr int ShareOfPage = 5;  // the board takes at most a fifth of the page's width
constexpr int MarketWithoutTurnover = 50;
constexpr int SmallestFont = 6, LargestFont = 40;

void TakeColor(const QDomElement& from, const char* name, QColor& color) {
    color = controls::ColorFromText(from.attribute(QLatin1String(name)), color);
}

}  // namespace

TBoardWindow::TBoardWindow(QWidget* parent) : QWidget(parent) {
    setAttribute(Qt::WA_OpaquePaintEvent);
    hide();
}

bool TBoardWindow::LoadBoardFile(const QString& path) {
    const platform::TXmlLoadResult file = platform::LoadXmlFile(path);
    if (file.State == platform::EXmlLoad::Loaded) Settings = file.Document;
    return file.State != platform::EXmlLoad::Missing;
}

QDomElement TBoardWindow::FindItem(const QDomElement& items, const datacenter::TCodeHandler& codes,
                                   const datacenter::TQuoteCode& code, ERanges ranges) {
    // The name is in the attribute "xmlns", which the XML parser may have turned into a namespace.
    const auto name = [](const QDomElement& item) {
        return item.attribute(QStringLiteral("xmlns"), item.namespaceURI());
    };
    const auto find = [&](const QString& wanted) {
        QDomElement item = items.firstChildElement();
        while (!item.isNull() && name(item) != wanted)
            item = item.nextSiblingElement();
        return item;
    };
    const QString market = QString::number(code.Market);
    for (const QString& wanted :
         {market + u'-' + QString::number(codes.GetCodeKind(code)), market + QStringLiteral("-*")}) {
        if (const QDomElement item = find(wanted); !item.isNull()) return item;
    }
    for (QDomElement item = items.firstChildElement(); !item.isNull(); item = item.nextSiblingElement()) {
        if (!name(item).contains(u':')) continue;
        bool isLow = false, isHigh = false;
        const int low = name(item).section(u':', 0, 0).toInt(&isLow);
        const int high = name(item).section(u':', 1, 1).toInt(&isHigh);
        if (isLow && isHigh && low <= code.Market && code.Market <= high) return item;
        if (ranges == ERanges::First) break;
    }
    return find(QStringLiteral("Default"));
}

void TBoardWindow::TakeRows(const QDomElement& item) {
    Rows.clear();
    Values.clear();
    for (QDomElement row = item.firstChildElement(); !row.isNull(); row = row.nextSiblingElement())
        Rows.push_back({row.attribute(QStringLiteral("Name")), row.attribute(QStringLiteral("Value"))});
    FitRows();
    update();
}

void TBoardWindow::TakeLook(const QDomElement& board) {
    TakeColor(board, "FYinColor", Look.Down);
    TakeColor(board, "FYanColor", Look.Up);
    TakeColor(board, "FFontColor", Look.Plain);
    TakeColor(board, "FValueColor", Look.Value);
    TakeColor(board, "FCaptionColor", Look.Caption);
    TakeColor(board, "FBackgroundColor", Look.Ground);
    TakeColor(board, "FBoardColor", Look.Border);
    Look.CaptionFont = board.attribute(QStringLiteral("FCapFont"), Look.CaptionFont);
    Look.ValueFont = board.attribute(QStringLiteral("FValFont"), Look.ValueFont);
    const auto size = [&board](const char* name, int usual) {
        return std::clamp(platform::XmlInt(board, QLatin1String(name), usual), SmallestFont, LargestFont);
    };
    Look.CaptionSize = size("FCapSize", 12);
    Look.ValueSize = size("FValSize", 11);
}

void TBoardWindow::PaintGround(controls::TXGraphic& graphic) const {
    graphic.FillRect(rect(), Look.Ground);
    graphic.SetPenColor(Look.Border);
    graphic.DrawFrame(rect());
}

const QColor& TBoardWindow::InkOf(const TBoardValue& value) const {
    switch (value.Ink) {
        case EInk::Up:
            return Look.Up;
        case EInk::Down:
            return Look.Down;
        case EInk::Quantity:
            return Look.Value;
        default:
            return Look.Plain;
    }
}

TBoardValue TBoardWindow::ValueOf(const TRow& row) const {
    return Values.value(row.Key, {Values.isEmpty() ? QStringLiteral("--") : QStringLiteral("0")});
}

void TBoardWindow::mousePressEvent(QMouseEvent* event) {
    grip_ = event->position().toPoint();
}

void TBoardWindow::mouseMoveEvent(QMouseEvent* event) {
    const QPoint wanted = mapToParent(event->position().toPoint() - grip_);
    const QSize room = parentWidget()->size() - size();
    move(std::clamp(wanted.x(), 0, std::max(room.width(), 0)),
         std::clamp(wanted.y(), 0, std::max(room.height(), 0)));
}

void TValueBoard::TakeItem(const QDomElement& item) {
    TakeColor(item, "DispYinColor", Look.Down);
    TakeColor(item, "DispYangColor", Look.Up);
    TakeColor(item, "DispValueColor", Look.Plain);
    TakeColor(item, "DispValueColor", Look.Value);
    TakeColor(item, "DispCaptionColor", Look.Caption);
    TakeColor(item, "Dispbackgroundcolor", Look.Ground);
    TakeColor(item, "Dispbiankuangcolor", Look.Border);
    Look.CaptionFont = item.attribute(QStringLiteral("DispCapFont"), Look.CaptionFont);
    Look.ValueFont = item.attribute(QStringLiteral("DispValFont"), Look.ValueFont);
    TakeRows(item);
}

void TValueBoard::ShowValues(const TBoardValues& values) {
    Values = values;
    update();
}

double TValueBoard::RowHeight(double scale) const {
    const auto height = [scale](const QString& family, int size) {
        return TTextFont::Get(QFont(family, std::max(int(size * scale), 6)))->Height();
    };
    return height(Look.CaptionFont, Look.CaptionSize) + height(Look.ValueFont, Look.ValueSize);
}

double TValueBoard::Scale() const {
    if (Rows.empty() || !parentWidget()) return 1;
    const double room = parentWidget()->height() - 2 * Margin;
    for (const double scale : {1.0, 0.85, 0.7}) {
        if (RowHeight(scale) * double(Rows.size()) <= room) return scale;
    }
    return 0.6;
}

void TValueBoard::SetWanted(bool wanted) {
    isWanted_ = wanted;
    FitHeight();
}

bool TValueBoard::Fits() const {
    const QSize page = parentWidget()->size();
    return width() * ShareOfPage <= page.width() && height() <= page.height();
}

void TValueBoard::FitHeight() {
    if (!Rows.empty()) setFixedHeight(int(RowHeight(Scale()) * double(Rows.size())) + 2 * Margin);
    setVisible(isWanted_ && Fits());
}

double TValueBoard::Room() const {
    constexpr int Gap = 3;
    return !Rows.empty() && Fits() ? width() + Gap : 0;
}

void TValueBoard::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    controls::TXGraphic graphic(painter);
    PaintGround(graphic);
    const double scale = Scale();
    const auto font = [scale](const QString& family, int size) {
        return TTextFont::Get(QFont(family, std::max(int(size * scale), 6)));
    };
    const auto captions = font(Look.CaptionFont, Look.CaptionSize);
    const auto texts = font(Look.ValueFont, Look.ValueSize);
    double y = Margin;
    for (const TRow& row : Rows) {
        const TBoardValue value = ValueOf(row);
        const bool isOwn = value.Above.isEmpty();
        const TTextFont& above = isOwn ? *captions : *texts;
        const QString& caption = isOwn ? row.Caption : value.Above;
        graphic.TextOutAt(above, caption, {(width() - above.Width(caption)) / 2.0, y},
                          isOwn ? Look.Caption : Look.Plain);
        y += captions->Height();
        graphic.TextOutAt(*texts, value.Text, {double(width() - 4 - texts->Width(value.Text)), y},
                          InkOf(value));
        y += texts->Height();
    }
}

TBoardTexts::TBoardTexts(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code,
                         double reference)
    : priceDecimals_(codes.GetPriceDecimals(code)),
      volumeDecimals_(codes.GetVolumeDecimals(code)),
      market_(code.Market),
      reference_(reference) {}

TBoardValue TBoardTexts::Price(double price) const {
    if (!controls::HasValue(price)) return {QStringLiteral("--")};
    return {foundation::FixedText(price / foundation::PowerOf10(priceDecimals_), priceDecimals_), Ink(price)};
}

TBoardValue TBoardTexts::Volume(double volume) const {
    return {foundation::FixedText(volume / foundation::PowerOf10(volumeDecimals_), volumeDecimals_),
            EInk::Quantity};
}

TBoardValue TBoardTexts::Turnover(double volume, double openInterest) const {
    const bool isKnown = openInterest != 0 && market_ != MarketWithoutTurnover;
    return {foundation::FixedText(isKnown ? volume * 100 / openInterest : 0, 2) + u'%', EInk::Quantity};
}

TBoardValue TBoardTexts::Change(double price) const {
    if (market_ != datacenter::ArbitrageMarket && reference_ == 0) return {QStringLiteral("--")};
    return {
        foundation::FixedText((price - reference_) / foundation::PowerOf10(priceDecimals_), priceDecimals_),
        Ink(price)};
}

TBoardValue TBoardTexts::ChangePercent(double price) const {
    if (reference_ <= 0) return {QStringLiteral("--")};
    return {foundation::FixedText((price - reference_) / reference_ * 100, 2) + u'%', Ink(price)};
}

}  // namespace pages
