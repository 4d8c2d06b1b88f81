#include "kline/board/ValueBoard.h"

#include "controls/Colors.h"
#include "controls/TextFont.h"
#include "controls/XGraphic.h"
#include "foundation/TextTables.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

#include <QMenu>
#include <QMouseEvent>

namespace kline {

using controls::TTextFont;
using foundation::K;

namespace {

constexpr int Margin = 4;
constexpr int SmallestFont = 6, LargestFont = 40;
const QString TimeKey = QStringLiteral("Time"), SettlementKey = QStringLiteral("UnUsed");

QDomElement BoardElement(const QDomElement& settings) {
    return settings.firstChildElement(QStringLiteral("KBoard"));
}

}  // namespace

TEGHintForm::TEGHintForm(const datacenter::TMarketServices& services, QWidget* page)
    : QWidget(page), services_(services) {
    setAttribute(Qt::WA_OpaquePaintEvent);
    hide();
}

void TEGHintForm::LoadBoardRows(const datacenter::TQuoteCode& code, const QString& section) {
    rows_.clear();
    for (const char* file :
         {"NewPages_Control/LName_Main_DeskDefault/KLine.xml", "NewPages_Control/default/KLine.xml"}) {
        const platform::TXmlLoadResult settings =
            platform::LoadXmlFile(platform::AppPath(QLatin1String(file)));
        if (settings.State == platform::EXmlLoad::Missing) continue;
        if (services_.Codes.IsValidCode(code))
            rows_ = FindBoardRows(settings.Document.documentElement(), section, code.Market,
                                  services_.Codes.GetCodeKind(code));
        break;
    }
    FitSize();
}

void TEGHintForm::ShowBarValues(const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind,
                                const datacenter::TKLineBar& bar, double previousClose, double basis) {
    TBoardValues values = MakeBoardValues(services_, code, kind, bar, previousClose, basis);
    if (values.isEmpty()) return;
    values_ = std::move(values);
    FitSize();
}

void TEGHintForm::SetBoardLayout(bool small) {
    small_ = small;
    FitSize();
}

QFont TEGHintForm::CaptionFont() const {
    return {captionFont_.isEmpty() ? K("StrConst31") : captionFont_, small_ ? 8 : 9};
}

QFont TEGHintForm::ValueFont() const {
    return {valueFont_.isEmpty() ? K("StrConst400") : valueFont_, small_ ? 9 : valueSize_};
}

QFont TEGHintForm::TimeFont() const {
    return {captionFont_.isEmpty() ? K("StrConst31") : captionFont_, small_ ? 8 : 10};
}

QStringList TEGHintForm::TimeLines() const {
    const QString time = values_.value(TimeKey).Text;
    return {small_ ? time.mid(5, 5) : time.left(10), time.mid(10).trimmed()};
}

std::vector<const TBoardRow*> TEGHintForm::ShownRows() const {
    std::vector<const TBoardRow*> shown;
    for (const TBoardRow& row : rows_) {
        if (row.Key != TimeKey && (row.Key != SettlementKey || values_.contains(SettlementKey)))
            shown.push_back(&row);
    }
    return shown;
}

void TEGHintForm::FitSize() {
    const auto caption = TTextFont::Get(CaptionFont()), value = TTextFont::Get(ValueFont()),
               time = TTextFont::Get(TimeFont());
    int width = 0;
    for (const QString& line : TimeLines())
        width = std::max(width, time->Width(line));
    const std::vector<const TBoardRow*> shown = ShownRows();
    for (const TBoardRow* row : shown)
        width = std::max({width, value->Width(values_.value(row->Key).Text), caption->Width(row->Caption)});
    const int height =
        2 * time->Height() + int(shown.size()) * (caption->Height() + value->Height()) + 2 * Margin;
    // It grows with its texts and doesn't shrink again, so that it rests while the crosshair moves.
    const int steady = isVisible() && width + 2 * Margin < this->width() ? this->width() : width + 2 * Margin;
    resize(std::max(steady, small_ ? 55 : 80), std::min(height, parentWidget()->height()));
    update();
}

void TEGHintForm::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    controls::TXGraphic graphic(painter);
    graphic.FillRect(rect(), ground_);
    graphic.SetPenColor(border_);
    graphic.DrawFrame(rect());

    const auto caption = TTextFont::Get(CaptionFont()), value = TTextFont::Get(ValueFont()),
               time = TTextFont::Get(TimeFont());
    int y = Margin;
    for (const QString& line : TimeLines()) {
        graphic.TextOutAt(*time, line, QPointF((width() - time->Width(line)) / 2, y), marked_);
        y += time->Height();
    }
    const QColor colors[] = {plain_, up_, down_, marked_};
    for (const TBoardRow* row : ShownRows()) {
        // No half rows where the page is too low.
        if (y + caption->Height() + value->Height() > height()) break;
        graphic.TextOutAt(*caption, row->Caption, QPointF(Margin, y), caption_);
        y += caption->Height();
        const TBoardValue shown = values_.value(row->Key, {QStringLiteral("0")});
        graphic.TextOutAt(*value, shown.Text, QPointF(width() - Margin - value->Width(shown.Text), y),
                          colors[shown.Kind]);
        y += value->Height();
    }
}

void TEGHintForm::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton) grip_ = event->position().toPoint();
}

void TEGHintForm::mouseMoveEvent(QMouseEvent* event) {
    if (!grip_) return;
    const QPoint to = mapToParent(event->position().toPoint()) - *grip_;
    const QSize room = parentWidget()->size() - size();
    move(std::clamp(to.x(), 0, std::max(room.width(), 0)), std::clamp(to.y(), 0, std::max(room.height(), 0)));
}

void TEGHintForm::mouseReleaseEvent(QMouseEvent* event) {
    grip_.reset();
    if (event->button() != Qt::RightButton || small_) return;
    QMenu menu(this);
    menu.addAction(K("str184"), this, &TEGHintForm::EnlargeValueFont);
    menu.addAction(K("str185"), this, &TEGHintForm::ShrinkValueFont);
    menu.exec(event->globalPosition().toPoint());
}

void TEGHintForm::ChangeValueFont(int points) {
    valueSize_ = std::clamp(valueSize_ + points, SmallestFont, LargestFont);
    resize(0, 0);
    FitSize();
}

void TEGHintForm::LoadBoardStyle(const QDomElement& settings) {
    const QDomElement board = BoardElement(settings);
    const std::pair<const char*, QColor*> colors[] = {
        {"FYinColor", &down_},     {"FYanColor", &up_},          {"FFontColor", &plain_},
        {"FValueColor", &marked_}, {"FCaptionColor", &caption_}, {"FBackgroundColor", &ground_},
        {"FBoardColor", &border_}};
    for (const auto& [name, color] : colors) {
        if (board.hasAttribute(QLatin1String(name)))
            *color = controls::ColorFromRef(quint32(platform::XmlInt(board, QLatin1String(name))));
    }
    const std::pair<const char*, QString*> texts[] = {
        {"FCapFont", &captionFont_}, {"FValFont", &valueFont_}, {"FZDCalc", &basisField_}};
    for (const auto& [name, text] : texts)
        *text = board.attribute(QLatin1String(name), *text);
    valueSize_ =
        std::clamp(platform::XmlInt(board, QStringLiteral("FValSize"), 11), SmallestFont, LargestFont);
    FitSize();
}

void TEGHintForm::SaveBoardStyle(QDomElement settings) const {
    QDomElement board = BoardElement(settings);
    if (board.isNull()) {
        board = settings.ownerDocument().createElement(QStringLiteral("KBoard"));
        settings.appendChild(board);
    }
    const std::pair<const char*, QColor> colors[] = {
        {"FYinColor", down_},     {"FYanColor", up_},          {"FFontColor", plain_},
        {"FValueColor", marked_}, {"FCaptionColor", caption_}, {"FBackgroundColor", ground_}};
    for (const auto& [name, color] : colors)
        board.setAttribute(QLatin1String(name), int(controls::ColorToRef(color)));
    board.setAttribute(QStringLiteral("FCapFont"), captionFont_);
    board.setAttribute(QStringLiteral("FValFont"), valueFont_);
    board.setAttribute(QStringLiteral("FValSize"), valueSize_);
}

}  // namespace kline
