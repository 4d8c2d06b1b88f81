#include "pages/ValueBoard.h"

#include "controls/Colors.h"
#include "controls/TextFont.h"
#include "controls/XGraphic.h"
#include "foundation/Texts.h"
#include "platform/XmlFile.h"

#include <QMouseEvent>

namespace pages {

using controls::TTextFont;
using EInk = TBoardValue::EInk;

namespace {

constexpr int Margin = 5;
constexpr int ShareOfPage = 5;  // as wide as the scale beside the chart
constexpr int MarketWithoutTurnover = 50;

}  // namespace

TValueBoard::TValueBoard(QWidget* parent) : QWidget(parent) {
    setAttribute(Qt::WA_OpaquePaintEvent);
    hide();
}

void TValueBoard::LoadBoardFile(const QString& path) {
    const platform::TXmlLoadResult file = platform::LoadXmlFile(path);
    if (file.State == platform::EXmlLoad::Loaded) Settings = file.Document;
}

QDomElement TValueBoard::FindItem(const QDomElement& items, const datacenter::TCodeHandler& codes,
                                  const datacenter::TQuoteCode& code) {
    // The name stands in the attribute "xmlns", which readers may have taken for what it is called after.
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
        break;  // one range at most
    }
    return find(QStringLiteral("Default"));
}

void TValueBoard::TakeItem(const QDomElement& item) {
    const auto take = [&item](const char* name, std::initializer_list<QColor*> colors) {
        const QString text = item.attribute(QLatin1String(name));
        if (text.isEmpty()) return;
        for (QColor* color : colors)
            *color = controls::ColorFromRef(quint32(text.toInt()));
    };
    take("DispYinColor", {&Look.Down});
    take("DispYangColor", {&Look.Up});
    take("DispValueColor", {&Look.Plain, &Look.Value});
    take("DispCaptionColor", {&Look.Caption});
    take("Dispbackgroundcolor", {&Look.Ground});
    take("Dispbiankuangcolor", {&Look.Border});
    Look.CaptionFont = item.attribute(QStringLiteral("DispCapFont"), Look.CaptionFont);
    Look.ValueFont = item.attribute(QStringLiteral("DispValFont"), Look.ValueFont);
    TakeRows(item);
}

void TValueBoard::TakeRows(const QDomElement& item) {
    Rows.clear();
    for (QDomElement row = item.firstChildElement(); !row.isNull(); row = row.nextSiblingElement())
        Rows.push_back({row.attribute(QStringLiteral("Name")), row.attribute(QStringLiteral("Value"))});
    FitHeight();
    update();
}

void TValueBoard::ShowValues(const TBoardValues& values) {
    values_ = values;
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

void TValueBoard::FitHeight() {
    if (!Rows.empty()) setFixedHeight(int(RowHeight(Scale()) * double(Rows.size())) + 2 * Margin);
    const QSize page = parentWidget()->size();
    setVisible(isWanted_ && width() * ShareOfPage <= page.width() && height() <= page.height());
}

void TValueBoard::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    controls::TXGraphic graphic(painter);
    graphic.FillRect(rect(), Look.Ground);
    graphic.SetPenColor(Look.Border);
    graphic.DrawFrame(rect());
    const double scale = Scale();
    const auto font = [scale](const QString& family, int size) {
        return TTextFont::Get(QFont(family, std::max(int(size * scale), 6)));
    };
    const auto captions = font(Look.CaptionFont, Look.CaptionSize);
    const auto texts = font(Look.ValueFont, Look.ValueSize);
    double y = Margin;
    for (const TRow& row : Rows) {
        const TBoardValue value = values_.value(row.Key, {QStringLiteral("0")});
        const bool isOwn = value.Above.isEmpty();
        const TTextFont& above = isOwn ? *captions : *texts;
        const QString& caption = isOwn ? row.Caption : value.Above;
        graphic.TextOutAt(above, caption, {(width() - above.Width(caption)) / 2.0, y},
                          isOwn ? Look.Caption : Look.Plain);
        y += captions->Height();
        const QColor color = value.Ink == EInk::Up         ? Look.Up
                             : value.Ink == EInk::Down     ? Look.Down
                             : value.Ink == EInk::Quantity ? Look.Value
                                                           : Look.Plain;
        graphic.TextOutAt(*texts, value.Text, {double(width() - 4 - texts->Width(value.Text)), y}, color);
        y += texts->Height();
    }
}

void TValueBoard::mousePressEvent(QMouseEvent* event) {
    grip_ = event->position().toPoint();
}

void TValueBoard::mouseMoveEvent(QMouseEvent* event) {
    const QPoint wanted = mapToParent(event->position().toPoint() - grip_);
    const QSize room = parentWidget()->size() - size();
    move(std::clamp(wanted.x(), 0, std::max(room.width(), 0)),
         std::clamp(wanted.y(), 0, std::max(room.height(), 0)));
}

TBoardTexts::TBoardTexts(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code,
                         double reference)
    : priceDecimals_(codes.GetPriceDecimals(code)),
      volumeDecimals_(codes.GetVolumeDecimals(code)),
      market_(code.Market),
      reference_(reference) {}

TBoardValue TBoardTexts::Price(double price) const {
    return {foundation::FixedText(price / foundation::PowerOf10(priceDecimals_), priceDecimals_), Ink(price)};
}

TBoardValue TBoardTexts::Volume(double volume) const {
    return {foundation::FixedText(volume / foundation::PowerOf10(volumeDecimals_), volumeDecimals_),
            EInk::Quantity};
}

TBoardValue TBoardTexts::Turnover(double volume, double openInterest) const {
    const bool isKnown = openInterest != 0 && market_ != MarketWithoutTurnover;
    return {foundation::FixedText(isKnown ? volume / openInterest : 0, 2) + u'%', EInk::Quantity};
}

TBoardValue TBoardTexts::Change(double price) const {
    return {
        foundation::FixedText((price - reference_) / foundation::PowerOf10(priceDecimals_), priceDecimals_),
        Ink(price)};
}

TBoardValue TBoardTexts::ChangePercent(double price) const {
    if (market_ == datacenter::ArbitrageMarket && reference_ <= 0) return {QStringLiteral("--"), EInk::Plain};
    if (reference_ == 0) return {QStringLiteral("100.00%"), EInk::Plain};
    return {foundation::FixedText((price - reference_) / reference_ * 100, 2) + u'%', Ink(price)};
}

}  // namespace pages
