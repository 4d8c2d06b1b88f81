#pragma once

#include "controls/chart/SurfaceCanvas.h"
#include "pages/LiveWatch.h"
#include "pages/PageInterfaces.h"

namespace views {

/// What the pages of this library have in common: one code, the marks of the active page and of an own code,
/// and mouse and keys. The first click into a page only makes it the active one.
class TViewPage : public controls::TSurfaceCanvas, public pages::TPageComponent, public pages::ICodeReset {
public:
    TViewPage(datacenter::TMarketServices& services, QWidget* parent);

    /// A code that isn't valid is told to `CodeChanged` too; `isSame`: load anew, the picture stays until the
    /// answer is there.
    void SetCode(const datacenter::TQuoteCode& code) override;
    datacenter::TQuoteCode GetCode() override { return code_; }
    const datacenter::TQuoteCode& Code() const { return code_; }
    QList<datacenter::TQuoteCode> GetCodes() override;
    void SetActive(bool active) override;
    void SetUseSelfCode(bool on) override;
    void CodeReset(const datacenter::TQuoteCode& code) override;
    /// Loads anew what the servers have.
    virtual void Refresh() { SetCode(code_); }

protected:
    virtual void CodeChanged(bool isSame) = 0;
    virtual void PaintPage(controls::TXGraphic& graphic) = 0;
    // All of them only on the active page.
    virtual void Clicked(const QPointF&) {}
    virtual void RightClicked(const QPointF&) {}
    virtual void Hovered(const QPointF&) {}
    virtual void WheelTurned(bool /*up*/) {}
    /// False: not for this page.
    virtual bool KeyPressed(int /*key*/, Qt::KeyboardModifiers) { return false; }

    /// Whether the desk's code can be shown at all.
    bool IsCodeValid() const { return isValid_; }
    /// What the user chose for one code holds for it alone, and is saved with its name. `IsOtherCode` is true
    /// once after each change: such choices begin anew.
    void LoadChosenFor(const QDomElement& node) { chosenFor_ = node.attribute(QStringLiteral("Code")); }
    void SaveChosenFor(QDomElement node) const { node.setAttribute(QStringLiteral("Code"), chosenFor_); }
    bool IsOtherCode();
    /// The page's code is to be another one, chosen here.
    void ChooseCode();
    /// A scaled price of the page's code.
    QString PriceText(double scaled, int leastDecimals = 0) const;
    /// While the code's server is away its name says so, and fades.
    QString TitleText(const QString& title) const;
    QColor TitleInk(QColor ink) const;
    /// As large as wanted, or as small as it takes to fit the width.
    static QFont FittingFont(QFont font, const QString& text, double width);

    controls::TSurfaceInput& Input() override { return *input_; }
    QRegion LayoutScreen() override;
    void PaintScreen(controls::TXGraphic& graphic) override;
    void PaintBuffer(controls::TXGraphic& graphic) final;

    static constexpr double MarkWidth = 22;  // of an own code, in the top left corner
    datacenter::TMarketServices& Services;
    controls::TChartSurface Surface;

private:
    class TInput;

    std::unique_ptr<controls::TSurfaceInput> input_;
    datacenter::TQuoteCode code_;
    pages::TLiveWatch live_;
    bool isValid_ = true;
    QString chosenFor_;
};

const QString InvalidCodeText = QStringLiteral("合约代码错误，请重新设置代码");

/// The text in the middle of the picture: what is missing, or being loaded.
void PaintNotice(controls::TXGraphic& graphic, const QString& text);

}  // namespace views
