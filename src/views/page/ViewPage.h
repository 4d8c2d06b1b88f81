#pragma once

#include "controls/chart/SurfaceCanvas.h"
#include "pages/LiveWatch.h"
#include "pages/PageInterfaces.h"

namespace views {

/// Base of the pages in this library: their code, mouse and keys, and the marks of the active page and of a
/// page that keeps a code of its own when the desktop's changes. The first click into a page only activates
/// it.
class TViewPage : public controls::TSurfaceCanvas, public pages::TPageComponent, public pages::ICodeReset {
public:
    TViewPage(datacenter::TMarketServices& services, QWidget* parent);

    /// Calls `CodeChanged`, also for an invalid code. With `isSame`, the page loads the same code again, and
    /// keeps its picture until the answer comes.
    void SetCode(const datacenter::TQuoteCode& code) override;
    datacenter::TQuoteCode GetCode() override { return code_; }
    const datacenter::TQuoteCode& Code() const { return code_; }
    QList<datacenter::TQuoteCode> GetCodes() override;
    void SetActive(bool active) override;
    void SetUseSelfCode(bool on) override;
    void CodeReset(const datacenter::TQuoteCode& code) override;
    /// Loads the data again from the servers.
    virtual void Refresh() { SetCode(code_); }

protected:
    virtual void CodeChanged(bool isSame) = 0;
    virtual void PaintPage(controls::TXGraphic& graphic) = 0;
    // Mouse events. The click that activates the page isn't passed to `Clicked`.
    virtual void Clicked(const QPointF&) {}
    virtual void RightClicked(const QPointF&) {}
    virtual void Hovered(const QPointF&) {}
    virtual void WheelTurned(bool /*up*/) {}
    /// False if the page doesn't use the key.
    virtual bool KeyPressed(int /*key*/, Qt::KeyboardModifiers) { return false; }

    /// Whether the code that the desktop has set is valid.
    bool IsCodeValid() const { return isValid_; }
    /// Some settings apply only to one code, and are saved with its name. `IsOtherCode` returns true once
    /// after each change of the code: these settings are then to be reset.
    void LoadChosenFor(const QDomElement& node) { chosenFor_ = node.attribute(QStringLiteral("Code")); }
    void SaveChosenFor(QDomElement node) const { node.setAttribute(QStringLiteral("Code"), chosenFor_); }
    bool IsOtherCode();
    /// Lets the user choose a code for this page alone.
    void ChooseCode();
    /// A scaled price of the page's code as text.
    QString PriceText(double scaled, int leastDecimals = 0) const;
    /// Text and colour of the title, which is fainter and says so while the quote server is disconnected.
    QString TitleText(const QString& title) const;
    QColor TitleInk(QColor ink) const;
    /// The font, in a smaller size if the text would be wider than `width`.
    static QFont FittingFont(QFont font, const QString& text, double width);

    controls::TSurfaceInput& Input() override { return *input_; }
    QRegion LayoutScreen() override;
    void PaintScreen(controls::TXGraphic& graphic) override;
    void PaintBuffer(controls::TXGraphic& graphic) final;

    static constexpr double MarkWidth = 22;  // of the mark for a code of its own, in the top left corner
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

/// Paints a text in the middle of the page, such as that data is missing or being loaded.
void PaintNotice(controls::TXGraphic& graphic, const QString& text);

}  // namespace views
