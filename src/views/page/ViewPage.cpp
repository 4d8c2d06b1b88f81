#include "views/page/ViewPage.h"

#include "controls/chart/PageMarks.h"
#include "controls/skin/Theme.h"
#include "controls/TextFont.h"
#include "foundation/Texts.h"
#include "pages/CodePicker.h"

namespace views {

using controls::TPointer;
using controls::TXGraphic;
using datacenter::TQuoteCode;

namespace {
constexpr int SmallestFont = 7;
}

class TViewPage::TInput : public controls::TSurfaceInput {
public:
    explicit TInput(TViewPage& page) : TSurfaceInput(page.Surface), page_(page) {}

    bool KeyDown(int key, Qt::KeyboardModifiers modifiers) override {
        return page_.KeyPressed(key, modifiers);
    }

protected:
    void Pressed(const TPointer&) override {
        onlyActivates_ = !page_.Surface.Active;
        if (page_.GetMainForm()) page_.GetMainForm()->SetActiveComponent(&page_);
        page_.SetActive(true);
    }
    void Click(const TPointer& pointer) override {
        if (!onlyActivates_) page_.Clicked(pointer.At);
    }
    void RightClick(const TPointer& pointer) override { page_.RightClicked(pointer.At); }
    void Hover(const TPointer& pointer) override { page_.Hovered(pointer.At); }
    void Left() override { page_.Hovered({-1, -1}); }
    void WheelStep(bool up) override { page_.WheelTurned(up); }

private:
    TViewPage& page_;
    bool onlyActivates_ = false;
};

TViewPage::TViewPage(datacenter::TMarketServices& services, QWidget* parent)
    : TSurfaceCanvas(parent), Services(services), input_(std::make_unique<TInput>(*this)), live_(services) {
    connect(&live_, &pages::TLiveWatch::Changed, this, [this] { RequestRepaint(); });
    setFocusPolicy(Qt::StrongFocus);
}

void TViewPage::SetCode(const TQuoteCode& code) {
    const bool isSame = code == code_ && isValid_;
    isValid_ = Services.Codes.IsValidCode(code);
    if (isValid_) code_ = code;
    live_.SetCode(code_);
    CodeChanged(isSame && isValid_);
    RequestRepaint();
}

QList<TQuoteCode> TViewPage::GetCodes() {
    return code_.IsEmpty() ? QList<TQuoteCode>() : QList{code_};
}

void TViewPage::CodeReset(const TQuoteCode& code) {
    if (code == code_) Refresh();
}

bool TViewPage::IsOtherCode() {
    const QString key = datacenter::QuoteCodeToKey(code_);
    return std::exchange(chosenFor_, key) != key;
}

void TViewPage::SetActive(bool active) {
    if (std::exchange(Surface.Active, active) != active) update();
}

void TViewPage::SetUseSelfCode(bool on) {
    TPageComponent::SetUseSelfCode(on);
    RequestRepaint();
}

void TViewPage::ChooseCode() {
    const TQuoteCode code = pages::SelectQuoteCode(Services, this);
    if (code.IsEmpty()) return;
    SetUseSelfCode(true);  // else the desktop's code would come back when the page changes
    SetCode(code);
}

QString TViewPage::PriceText(double scaled, int leastDecimals) const {
    const int decimals = Services.Codes.GetPriceDecimals(code_);
    return QString::number(scaled / foundation::PowerOf10(decimals), 'f', std::max(decimals, leastDecimals));
}

QString TViewPage::TitleText(const QString& title) const {
    return live_.IsLost() ? title + QStringLiteral("  连接中断") : title;
}

QColor TViewPage::TitleInk(QColor ink) const {
    if (live_.IsLost()) ink.setAlpha(pages::StaleAlpha);
    return ink;
}

QFont TViewPage::FittingFont(QFont font, const QString& text, double width) {
    while (font.pointSize() > SmallestFont && controls::TTextFont::Get(font)->Width(text) > width)
        font.setPointSize(font.pointSize() - 1);
    return font;
}

void TViewPage::PaintBuffer(TXGraphic& graphic) {
    Surface.Size = graphic.Size();
    Surface.HotAreas.clear();
    Surface.Splitters.clear();
    PaintPage(graphic);
    controls::PaintOwnCodeMark(graphic, Surface, GetUseSelfCode(),
                               [this] { SetUseSelfCode(!GetUseSelfCode()); });
}

QRegion TViewPage::LayoutScreen() {
    return TSurfaceCanvas::LayoutScreen() + controls::ActiveMarkRect(Surface);
}

void TViewPage::PaintScreen(TXGraphic& graphic) {
    TSurfaceCanvas::PaintScreen(graphic);
    controls::PaintActiveMark(graphic, Surface);
}

void PaintNotice(TXGraphic& graphic, const QString& text) {
    const auto font = controls::TTextFont::Get(controls::UiFont(1));
    const QString shown =
        font->Elided(text, int(graphic.Size().width()) - controls::theme::Margin, Qt::ElideRight);
    graphic.TextOutAt(
        *font, shown,
        {(graphic.Size().width() - font->Width(shown)) / 2, (graphic.Size().height() - font->Height()) / 2},
        controls::theme::DimText);
}

}  // namespace views
