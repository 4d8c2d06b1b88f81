#include "kline/board/ValueBoard.h"

#include "controls/Colors.h"
#include "controls/TextFont.h"
#include "foundation/TextTables.h"
#include "platform/Paths.h"

#include <QMenu>
#include <QMouseEvent>

namespace kline {

using controls::TTextFont;
using foundation::K;

namespace {

constexpr int Margin = 4;
constexpr int SmallestFont = 6, LargestFont = 40;
const QString UsualText = QStringLiteral("0000000000");  // sets the least width; hardly any value is wider
const QString TimeKey = QStringLiteral("Time"), SettlementKey = QStringLiteral("UnUsed");

QDomElement BoardElement(const QDomElement& settings) {
    return settings.firstChildElement(QStringLiteral("KBoard"));
}

}  // namespace

TEGHintForm::TEGHintForm(const datacenter::TMarketServices& services, QWidget* page)
    : TBoardWindow(page), services_(services) {
    Look.Caption = {176, 180, 186};
    Look.CaptionFont.clear();
    Look.ValueFont.clear();
}

void TEGHintForm::LoadBoardRows(const datacenter::TQuoteCode& code, const QString& section) {
    for (const char* file :
         {"NewPages_Control/LName_Main_DeskDefault/KLine.xml", "NewPages_Control/default/KLine.xml"})
        if (LoadBoardFile(platform::AppPath(QLatin1String(file)))) break;
    const QDomElement items = BoardElement(Settings.documentElement()).firstChildElement(section);
    TakeRows(services_.Codes.IsValidCode(code) ? FindItem(items, services_.Codes, code, ERanges::All)
                                               : QDomElement());
}

void TEGHintForm::ShowBarValues(const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind,
                                const datacenter::TKLineBar& bar, double previousClose, double basis) {
    pages::TBoardValues values = MakeBoardValues(services_, code, kind, bar, previousClose, basis);
    if (values.isEmpty()) return;
    Values = std::move(values);
    FitRows();
}

void TEGHintForm::SetBoardLayout(bool small) {
    small_ = small;
    FitRows();
}

QFont TEGHintForm::CaptionFont() const {
    return {Look.CaptionFont.isEmpty() ? K("StrConst31") : Look.CaptionFont, small_ ? 8 : 9};
}

QFont TEGHintForm::ValueFont() const {
    return {Look.ValueFont.isEmpty() ? K("StrConst400") : Look.ValueFont, small_ ? 9 : Look.ValueSize};
}

QFont TEGHintForm::TimeFont() const {
    return {Look.CaptionFont.isEmpty() ? K("StrConst31") : Look.CaptionFont, small_ ? 8 : 10};
}

QStringList TEGHintForm::TimeLines() const {
    const QString time = Values.value(TimeKey).Text;
    return {small_ ? time.mid(5, 5) : time.left(10), time.mid(10).trimmed()};
}

auto TEGHintForm::ShownRows() const -> std::vector<const TRow*> {
    std::vector<const TRow*> shown;
    for (const TRow& row : Rows) {
        if (row.Key != TimeKey && (row.Key != SettlementKey || Values.contains(SettlementKey)))
            shown.push_back(&row);
    }
    return shown;
}

void TEGHintForm::FitRows() {
    const auto caption = TTextFont::Get(CaptionFont()), value = TTextFont::Get(ValueFont()),
               time = TTextFont::Get(TimeFont());
    // At least as wide as `UsualText`, so that the room for the board in the chart hardly ever changes.
    int width = value->Width(UsualText);
    for (const QString& line : TimeLines())
        width = std::max(width, time->Width(line));
    const std::vector<const TRow*> shown = ShownRows();
    for (const TRow* row : shown)
        width = std::max({width, value->Width(Values.value(row->Key).Text), caption->Width(row->Caption)});
    const int height =
        2 * time->Height() + int(shown.size()) * (caption->Height() + value->Height()) + 2 * Margin;
    // While it is visible, the board doesn't get narrower, or it would flicker as the crosshair moves.
    const int steady = isVisible() && width + 2 * Margin < this->width() ? this->width() : width + 2 * Margin;
    resize(steady, std::min(height, parentWidget()->height()));
    update();
}

void TEGHintForm::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    controls::TXGraphic graphic(painter);
    PaintGround(graphic);

    const auto caption = TTextFont::Get(CaptionFont()), value = TTextFont::Get(ValueFont()),
               time = TTextFont::Get(TimeFont());
    int y = Margin;
    for (const QString& line : TimeLines()) {
        graphic.TextOutAt(*time, line, QPointF((width() - time->Width(line)) / 2, y), Look.Value);
        y += time->Height();
    }
    for (const TRow* row : ShownRows()) {
        // Rows that don't fit into the page are left out.
        if (y + caption->Height() + value->Height() > height()) break;
        graphic.TextOutAt(*caption, row->Caption, QPointF(Margin, y), Look.Caption);
        y += caption->Height();
        const pages::TBoardValue shown = ValueOf(*row);
        graphic.TextOutAt(*value, shown.Text, QPointF(width() - Margin - value->Width(shown.Text), y),
                          InkOf(shown));
        y += value->Height();
    }
}

void TEGHintForm::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::RightButton || small_) return;
    QMenu menu(this);
    menu.addAction(K("str184"), this, &TEGHintForm::EnlargeValueFont);
    menu.addAction(K("str185"), this, &TEGHintForm::ShrinkValueFont);
    menu.exec(event->globalPosition().toPoint());
}

void TEGHintForm::ChangeValueFont(int points) {
    Look.ValueSize = std::clamp(Look.ValueSize + points, SmallestFont, LargestFont);
    resize(0, 0);
    FitRows();
}

void TEGHintForm::LoadBoardStyle(const QDomElement& settings) {
    const QDomElement board = BoardElement(settings);
    TakeLook(board);
    basisField_ = board.attribute(QStringLiteral("FZDCalc"), basisField_);
    FitRows();
}

void TEGHintForm::SaveBoardStyle(QDomElement settings) const {
    QDomElement board = BoardElement(settings);
    if (board.isNull()) {
        board = settings.ownerDocument().createElement(QStringLiteral("KBoard"));
        settings.appendChild(board);
    }
    const std::pair<const char*, QColor> colors[] = {
        {"FYinColor", Look.Down},    {"FYanColor", Look.Up},          {"FFontColor", Look.Plain},
        {"FValueColor", Look.Value}, {"FCaptionColor", Look.Caption}, {"FBackgroundColor", Look.Ground}};
    for (const auto& [name, color] : colors)
        board.setAttribute(QLatin1String(name), int(controls::ColorToRef(color)));
    board.setAttribute(QStringLiteral("FCapFont"), Look.CaptionFont);
    board.setAttribute(QStringLiteral("FValFont"), Look.ValueFont);
    board.setAttribute(QStringLiteral("FValSize"), Look.ValueSize);
}

}  // namespace kline
