#include "quotetable/group/PriceManager.h"

#include "datacenter/StockColors.h"
#include "foundation/Dialogs.h"
#include "pages/SharedState.h"
#include "platform/XmlFile.h"

namespace quotetable {

using datacenter::TQuoteCode;

namespace {
constexpr int RepaintInterval = 60000;  // for what changes without a notice, such as an exchange rate
const QString DarkStyle = QStringLiteral("2013风格");
const QString StyleKey = QStringLiteral("Style");

/// Restores the options that aren't colours or fonts, although style files have them too.
void KeepOwnOptions(TPriceGrid& grid, const TGridSettings& own) {
    using TDisplay = controls::TGridDisplayOptions;
    TGridSettings settings = own;
    settings.isDefaultFont = grid.GetSettings().isDefaultFont;
    settings.Display = grid.DisplayOptions();
    for (bool TDisplay::*option :
         {&TDisplay::DecimalNeedUnderLine, &TDisplay::DoubleBuffer, &TDisplay::AutoGrowGridColumnWidth,
          &TDisplay::GDIPlusEnabled, &TDisplay::GDIAntiAliasEnabled})
        settings.Display.*option = own.Display.*option;
    grid.SetSettings(settings);
}
}  // namespace

TZorvanPriceManager::TZorvanPriceManager(datacenter::TMarketServices& services, QWidget* parent)
    : TZorvanPriceGroup(services, parent) {
    connect(&repaintTimer_, &QTimer::timeout, &Grid(), &TPriceGrid::InvalidateGrid);
    repaintTimer_.start(RepaintInterval);
    connect(&Grid(), &TPriceGrid::CodeChosen, this, [this](const TQuoteCode& code) {
        if (GetMainForm()) GetMainForm()->ChooseCode(this, code);
    });
    connect(this, &TPriceGroup::CodeReplaced, this, &TZorvanPriceManager::ReplaceCode);
    connect(&Grid(), &TPriceGrid::CodeOpened, this, [this](const TQuoteCode& code) {
        if (GetMainForm()) GetMainForm()->OpenCodeInView(this, code);
    });
    connect(this, &TPriceGroup::Activated, this, [this] {
        if (GetMainForm()) GetMainForm()->SetActiveComponent(this);
    });
}

void TZorvanPriceManager::ReloadMarkets() {
    Model().ReloadMarkets();
    ReloadTabs();
}

QList<TQuoteCode> TZorvanPriceManager::GetGridCodes() {
    QList<TQuoteCode> codes;
    for (const TPriceCode& code : Grid().GetAllCodes())
        codes += code.Code;
    return codes;
}

QList<TQuoteCode> TZorvanPriceManager::GetCodes() {
    const std::vector<TQuoteCode>& needed = Grid().GetNeededCodes();
    if (needed.empty()) return {TQuoteCode()};
    QList<TQuoteCode> codes;
    std::copy_if(needed.begin(), needed.end(), std::back_inserter(codes),
                 [this](const TQuoteCode& code) { return Model().Data().Codes().IsValidCode(code); });
    return codes;
}

void TZorvanPriceManager::ReplaceCode(const TQuoteCode& former, const TQuoteCode& code) {
    pages::IMainFormV3* form = GetMainForm();
    if (form == nullptr) return;
    if (Grid().GetChosenCode() == former) {
        form->ChooseCode(this, code);
        QMetaObject::invokeMethod(
            this, [this, code] { Grid().ShowChosenCode(code); },
            Qt::QueuedConnection);  // the rows aren't updated yet
    }
    for (QObject* component : form->GetComponentList()) {
        auto* page = dynamic_cast<pages::IPageComponent*>(component);
        if (page == nullptr || page->GetCode() != former) continue;
        if (!page->GetUseSelfCode()) form->ChooseCode(component, code);
        page->SetCode(code);
        page->Reload();
    }
}

void TZorvanPriceManager::SetCode(const TQuoteCode& code) {
    if (!IsOthersTurn()) Grid().ShowChosenCode(code);
}

/// Whether another visible quote table was used last. Then this one doesn't react.
bool TZorvanPriceManager::IsOthersTurn() const {
    const auto* used = dynamic_cast<const TPriceGroup*>(Model().GetActiveViewer());
    return used && used != this && used->isVisible();
}

void TZorvanPriceManager::TakeTypedCode(const TQuoteCode& code) {
    if (Model().GetActiveViewer() == this) InsertCode(code);
}

void TZorvanPriceManager::LoadSettings(QDomElement node) {
    TZorvanPriceGroup::LoadSettings(node);
    savedStyle_ = node.attribute(StyleKey);
}

void TZorvanPriceManager::SaveSettings(QDomElement node) {
    TZorvanPriceGroup::SaveSettings(node);
    node.setAttribute(StyleKey, style_);
}

void TZorvanPriceManager::SetStyle(const QString& style) {
    styleFile_ = pages::GetPageCssPath(style, QStringLiteral("商品报价.xml"));
    const platform::TXmlLoadResult file = platform::LoadXmlFile(styleFile_);
    const QDomElement node = file.Document.documentElement()
                                 .firstChildElement(QStringLiteral("Panel"))
                                 .firstChildElement(QStringLiteral("TZorvanPriceManager"));
    if (file.State == platform::EXmlLoad::Missing)
        foundation::GetDialogs().ShowMessage(QStringLiteral("配置不存在"));
    if (node.isNull()) {
        styleFile_.clear();
        return;
    }
    style_ = style;
    // If the settings were saved with this style, they are kept, because the user may have changed them.
    if (std::exchange(savedStyle_, QString()) != style) {
        const TGridSettings own = Grid().GetSettings();
        LoadLook(node);
        KeepOwnOptions(Grid(), own);
    }
    SetNewStyle(style == DarkStyle);
    const datacenter::TStockColors colors = datacenter::LoadStockColors(style);
    Grid().SetStateColors({colors.Get(0), colors.Get(1), colors.Get(2), colors.Get(3)});
}

void TZorvanPriceManager::SetActive(bool active) {
    if (!active) return;
    if (Grid().isVisible() && !IsOthersTurn()) Grid().setFocus();
}

}  // namespace quotetable
