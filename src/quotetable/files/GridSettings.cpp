#include "quotetable/files/GridSettings.h"

#include <QFontDatabase>

#include <array>
#include <functional>

#include "controls/FontText.h"
#include "controls/grid/FocusRowPainter.h"
#include "platform/XmlFile.h"
#include "quotetable/files/UserFiles.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

const QString GridSection = QStringLiteral("PriceGrid");

/// What to do if a value is missing. An XML file may have only some settings, and leave the others as they
/// are.
enum class EMissing { TakeDefault, KeepInXml };
using enum EMissing;

struct TFocusRowKind {
    int& Index;
};
struct TTimeZoneText {
    QString& Text;
};
struct TGridLineType {
    int& Type;
};

class TReader {
public:
    using TFind = std::function<std::optional<QString>(const char* key)>;
    TReader(TFind find, bool isXml) : find_(std::move(find)), isXml_(isXml) {}

    void operator()(const char* key, bool& value, bool fallback, EMissing missing) const {
        if (const auto text = Find(key, missing, value, fallback))
            value = *text == u"1" || *text == u"-1" || text->compare(u"true", Qt::CaseInsensitive) == 0;
    }
    void operator()(const char* key, int& value, int fallback, EMissing missing) const {
        constexpr int largest = 1000;  // of any option that is a number
        if (const auto text = Find(key, missing, value, fallback)) value = TextToInt(*text, fallback);
        if (value < 0 || value > largest) value = fallback;
    }
    void operator()(const char* key, QColor& value, int fallback, EMissing missing) const {
        const QColor color = controls::ColorFromRef(static_cast<quint32>(fallback));
        if (const auto text = Find(key, missing, value, color)) value = controls::ColorFromText(*text, color);
    }
    void operator()(const char* key, controls::TColorFont& font) const {
        const auto text = find_(key);
        if (text || !isXml_) TextToFont(text.value_or(QString()), font);
    }
    void operator()(const char* key, controls::TCellMargin& margin) const {
        constexpr std::array fallback{3, 0, 3, 0, 2, 3};
        const QStringList items = find_(key).value_or(QString()).split(QLatin1Char(','));
        std::array<int, 6> numbers = fallback;
        for (size_t i = 0; items.size() == 6 && i < numbers.size(); ++i) {
            numbers[i] = TextToInt(items[i], fallback[i]);
            if (std::abs(numbers[i]) > 100) numbers[i] = fallback[i];
        }
        margin = {numbers[0], numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]};
    }
    void operator()(const char* key, TFocusRowKind kind) const {
        kind.Index = controls::IndexOfFocusRectPainter(find_(key).value_or(QString()));
    }
    void operator()(const char* key, TTimeZoneText zone) const {
        const auto text = find_(key);
        if (!text && isXml_) return;
        zone.Text = text == PriceText(cTimeZoneServer) ? *text : PriceText(cTimeZoneBJ);
    }
    void operator()(const char* key, TGridLineType lines) const {
        const int type = TextToInt(find_(key).value_or(QString()), -1);
        if (type >= 0 && type <= 3) lines.Type = type;
    }

private:
    /// Returns the text in the file. If there is none, sets `value` as `missing` says.
    template <typename TValue>
    std::optional<QString> Find(const char* key, EMissing missing, TValue& value,
                                const TValue& fallback) const {
        std::optional<QString> text = find_(key);
        if (!text && !(isXml_ && missing == KeepInXml)) value = fallback;
        return text;
    }

    TFind find_;
    bool isXml_;
};

class TWriter {
public:
    using TStore = std::function<void(const char* key, const QString& value)>;
    TWriter(TStore store, bool isXml) : store_(std::move(store)), isXml_(isXml) {}

    void operator()(const char* key, bool value, bool, EMissing) const {
        const char* const text = isXml_ ? (value ? "True" : "False") : (value ? "1" : "0");
        store_(key, QString::fromLatin1(text));
    }
    void operator()(const char* key, int value, int, EMissing) const { store_(key, QString::number(value)); }
    void operator()(const char* key, const QColor& value, int, EMissing) const {
        store_(key, QString::number(controls::ColorToRef(value)));
    }
    void operator()(const char* key, const controls::TColorFont& font) const {
        store_(key, FontToText(font));
    }
    void operator()(const char* key, const controls::TCellMargin& m) const {
        store_(key, QStringLiteral("%1,%2,%3,%4,%5,%6")
                        .arg(m.Left)
                        .arg(m.Top)
                        .arg(m.Right)
                        .arg(m.Bottom)
                        .arg(m.SignAdjustment)
                        .arg(m.BlankWidth));
    }
    void operator()(const char* key, TFocusRowKind kind) const {
        store_(key, controls::FocusRectPainterKind(kind.Index).Name);
    }
    void operator()(const char* key, TTimeZoneText zone) const { store_(key, zone.Text); }
    void operator()(const char* key, TGridLineType lines) const { store_(key, QString::number(lines.Type)); }

private:
    TStore store_;
    bool isXml_;
};

/// Visits all options of a grid, in the order that they have in files.
template <typename TVisit>
void VisitGrid(TVisit&& visit, TGridSettings& s, bool isXml) {
    controls::TGridDisplayOptions& d = s.Display;
    int edition = 0;
    visit("PriceGridEdition", edition, 0, TakeDefault);
    visit("PriceFont", d.PriceFont);
    visit("FixedFont", d.FixedFont);
    if (isXml) visit("isDefaultFont", s.isDefaultFont, true, KeepInXml);
    visit("GridLineType", TGridLineType{d.GridLineType});
    visit("FixedColor", d.FixedColor, 0, KeepInXml);
    visit("BackGroundColor", d.BackGroundColor, 0, KeepInXml);
    visit("NewPriceColor", d.NewPriceColor, 0xFFFFFF, KeepInXml);
    visit("SelectedColor", d.SelectedColor, 0xFF0000, KeepInXml);
    visit("GridLineColor", d.GridLineColor, 0x8000, KeepInXml);
    visit("Ctl3D", d.Ctl3D, false, KeepInXml);
    visit("TimeZone", TTimeZoneText{s.TimeZone});
    visit("CodeLinkVisible", s.CodeLinkVisible, true, KeepInXml);
    visit("GDIPlusEnabled", d.GDIPlusEnabled, true, TakeDefault);
    visit("AutoGrowGridColumnWidth", d.AutoGrowGridColumnWidth, true, TakeDefault);
    visit("GDIAntiAliasEnabled", d.GDIAntiAliasEnabled, true, TakeDefault);
    visit("DecimalNeedUnderLine", d.DecimalNeedUnderLine, true, TakeDefault);
    visit("FlashStyle", d.FlashStyle, 0, TakeDefault);
    visit("RowSelectedSkinKind", TFocusRowKind{d.RowSelectedSkinKind});
    visit("UpDownPriceShowType", d.UpDownPriceShowType, 0, TakeDefault);
    visit("ScrollBarVertical", d.ScrollBarVertical, false, TakeDefault);
    visit("ReAdjustWidthDelay", d.ReAdjustWidthDelay, 10, TakeDefault);
    visit("SmoothingMode", d.SmoothingMode, 0, TakeDefault);
    visit("DrawClipMode", d.DrawClipMode, 0, TakeDefault);
    visit("ShowWarningOnNeedResize", d.ShowWarningOnNeedResize, false, TakeDefault);
    visit("GridWarningOnNeedResizeColor", d.GridWarningOnNeedResizeColor, 0x646464, TakeDefault);
    visit("CellMargin", d.CellMargin);
    visit("DoubleBuffer", d.DoubleBuffer, false, TakeDefault);
    visit("TitleLineColor", d.TitleLineColor, 0xFFFFFF, TakeDefault);
    if (isXml) {
        visit("PictureModel", s.PictureModel, 20, KeepInXml);
        visit("IsMarNameModelTow", s.IsMarNameModelTow, false, TakeDefault);
    }
}

struct TTabSetSettings {
    controls::TColorFont Font;
    QColor BackgroundColor, SelectedColor, UnselectedColor, SelectedFontColor;
    bool DitherBackground;

    explicit TTabSetSettings(const controls::ITabSetOption& tabs)
        : Font(tabs.GetFont()),
          BackgroundColor(tabs.GetBackgroundColor()),
          SelectedColor(tabs.GetSelectedColor()),
          UnselectedColor(tabs.GetUnselectedColor()),
          SelectedFontColor(tabs.GetSelectedFontColor()),
          DitherBackground(tabs.GetDitherBackground()) {}
    void GiveTo(controls::ITabSetOption& tabs) const {
        tabs.SetFont(Font);
        tabs.SetBackgroundColor(BackgroundColor);
        tabs.SetSelectedColor(SelectedColor);
        tabs.SetUnselectedColor(UnselectedColor);
        tabs.SetSelectedFontColor(SelectedFontColor);
        tabs.SetDitherBackground(DitherBackground);
    }
};

template <typename TVisit>
void VisitTabSet(TVisit&& visit, TTabSetSettings& s) {
    int edition = 0;
    visit("Edition", edition, 0, TakeDefault);
    visit("Font", s.Font);
    visit("BackgroundColor", s.BackgroundColor, 0, KeepInXml);
    visit("SelectedColor", s.SelectedColor, 0xFF0000, KeepInXml);
    visit("UnselectedColor", s.UnselectedColor, 0, KeepInXml);
    visit("SelectedFontColor", s.SelectedFontColor, 0xFFFF, KeepInXml);
    visit("DitherBackground", s.DitherBackground, false, KeepInXml);
}

QString FormulaKey(int column) {
    return QStringLiteral("Formula%1").arg(column);
}

TReader IniReader(const platform::TIniFile& file, const QString& section) {
    return {[&file, section](const char* key) -> std::optional<QString> {
                const QString name = QString::fromLatin1(key);
                if (!file.ValueExists(section, name)) return std::nullopt;
                return file.ReadString(section, name);
            },
            false};
}

TWriter IniWriter(platform::TIniFile& file, const QString& section) {
    return {[&file, section](const char* key, const QString& value) {
                file.WriteString(section, QString::fromLatin1(key), value);
            },
            false};
}

TReader XmlReader(const QDomElement& node) {
    return {[node](const char* key) -> std::optional<QString> {
                const QString name = QString::fromLatin1(key);
                if (!node.hasAttribute(name)) return std::nullopt;
                return node.attribute(name);
            },
            true};
}

TWriter XmlWriter(QDomElement node) {
    return {[node](const char* key, const QString& value) mutable {
                node.setAttribute(QString::fromLatin1(key), value);
            },
            true};
}

}  // namespace

void LoadGridOptions(const platform::TIniFile& file, TGridSettings& settings) {
    const TReader reader = IniReader(file, GridSection);
    VisitGrid(reader, settings, false);
    reader("SelectedLineWidth", settings.Display.SelectedLineWidth, 1, TakeDefault);
    // A title font that isn't installed would have another size after a restart.
    settings.isDefaultFont = !QFontDatabase::hasFamily(settings.Display.FixedFont.Font.family());
}

void SaveGridOptions(platform::TIniFile& file, const TGridSettings& settings) {
    TGridSettings copy = settings;
    VisitGrid(IniWriter(file, GridSection), copy, false);
}

void LoadTabSetOptions(const platform::TIniFile& file, controls::ITabSetOption& tabs) {
    TTabSetSettings settings(tabs);
    settings.Font.Color = QColor(0, 128, 0);
    VisitTabSet(IniReader(file, PriceText(cTabSetOptionSection)), settings);
    settings.GiveTo(tabs);
}

void SaveTabSetOptions(platform::TIniFile& file, const controls::ITabSetOption& tabs) {
    TTabSetSettings settings(tabs);
    VisitTabSet(IniWriter(file, PriceText(cTabSetOptionSection)), settings);
}

void LoadTitlePanelFont(const platform::TIniFile& file, controls::TColorFont& font) {
    IniReader(file, GridSection)("TitlePanelFont", font);
}

void SaveTitlePanelFont(platform::TIniFile& file, const controls::TColorFont& font) {
    TWriter writer = IniWriter(file, GridSection);
    writer("TitlePanelFontEdition", 0, 0, TakeDefault);
    writer("TitlePanelFont", font);
}

void ReadGridNode(const QDomElement& node, TGridSettings& settings) {
    const controls::TColorFont fixedFont = settings.Display.FixedFont;
    TReader reader = XmlReader(node);
    VisitGrid(reader, settings, true);
    reader("SelectedLineWidth", settings.Display.SelectedLineWidth, 1, TakeDefault);
    const QString key = QStringLiteral("FixedFont");
    if (node.hasAttribute(key)) {
        settings.Display.FixedFont = fixedFont;
        TextToFontOrDefault(node.attribute(key), settings.Display.FixedFont, settings.isDefaultFont);
    }
}

void WriteGridNode(QDomElement node, const TGridSettings& settings) {
    TGridSettings copy = settings;
    VisitGrid(XmlWriter(node), copy, true);
}

void ReadTabSetNode(const QDomElement& node, controls::ITabSetOption& tabs) {
    TTabSetSettings settings(tabs);
    VisitTabSet(XmlReader(node), settings);
    settings.GiveTo(tabs);
}

void WriteTabSetNode(QDomElement node, const controls::ITabSetOption& tabs) {
    TTabSetSettings settings(tabs);
    VisitTabSet(XmlWriter(node), settings);
}

void ReadTitlePanelNode(const QDomElement& node, controls::TColorFont& font) {
    XmlReader(node)("PanelFont", font);
}

void WriteTitlePanelNode(QDomElement node, const controls::TColorFont& font) {
    TWriter writer = XmlWriter(node);
    writer("TitlePanelFontEdition", 0, 0, TakeDefault);
    writer("PanelFont", font);
}

bool SaveTitleStyleFile(const QString& file, const TTitleLayout& layout, const TGridSettings& settings,
                        QString* error) {
    QDomDocument document;
    QDomElement root = document.createElement(QStringLiteral("MODE"));
    document.appendChild(root);
    QDomElement title = document.createElement(QStringLiteral("PriceTitle"));
    title.setAttribute(QStringLiteral("Cols"), TitleLayoutToText(layout));
    for (const int column : CalcColumnIds)
        if (const QString& formula = layout[size_t(column)].Formula; !formula.isEmpty())
            title.setAttribute(FormulaKey(column), formula);
    root.appendChild(title);
    QDomElement grid = document.createElement(GridSection);
    WriteGridNode(grid, settings);
    root.appendChild(grid);
    return platform::SaveXmlFile(file, document, error);
}

std::optional<TTitleLayout> LoadTitleStyleFile(const QString& file, std::span<const QString> captions,
                                               TGridSettings& settings, QString* error) {
    const platform::TXmlLoadResult loaded = platform::LoadXmlFile(file);
    const QDomElement root = loaded.Document.documentElement();
    const QDomElement title = root.firstChildElement(QStringLiteral("PriceTitle"));
    std::optional<TTitleLayout> layout;
    if (root.tagName() == QLatin1String("MODE") && title.hasAttribute(QStringLiteral("Cols")))
        layout = TextToTitleLayout(title.attribute(QStringLiteral("Cols")), captions);
    for (const int column : CalcColumnIds)
        if (layout) (*layout)[size_t(column)].Formula = title.attribute(FormulaKey(column));
    if (!layout) {
        const QString reason =
            loaded.Error.isEmpty() ? PriceText(cLoadXmlFileNotFoundPriceTitleInfoError) : loaded.Error;
        if (error) *error = FormatPriceText(cLoadXmlFileError, file, reason);
        return std::nullopt;
    }
    const QDomElement grid = root.firstChildElement(GridSection);
    if (!grid.isNull()) ReadGridNode(grid, settings);
    return layout;
}

}  // namespace quotetable
