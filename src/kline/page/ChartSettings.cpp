#include "kline/page/ChartSettings.h"

#include "controls/Colors.h"
#include "formula/IndicatorEntry.h"
#include "foundation/TextTables.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

#include <QDirIterator>

#include <array>

namespace kline {

using datacenter::EPeriodKind;

namespace {

constexpr int StripHeight = 22;
constexpr int FewestBars = 4;
constexpr std::array PeriodKinds{EPeriodKind::MinuteBars, EPeriodKind::FiveMinuteBars, EPeriodKind::Day,
                                 EPeriodKind::Week,       EPeriodKind::Month,          EPeriodKind::Year,
                                 EPeriodKind::Ticks};

QString Text(const char* name) {
    return QString::fromLatin1(name);
}

struct TTarget {
    TChart& Chart;
    TPageState& Page;
};

struct TFlagAttribute {
    const char* Name;
    bool& (*Field)(TTarget&);
};
constexpr TFlagAttribute Flags[] = {
    {"iSameSubY", [](TTarget& to) -> bool& { return to.Page.SameOverlayScale; }},
    {"sticky", [](TTarget& to) -> bool& { return to.Chart.Look.SnapCrosshair; }},
    {"wheelForChange", [](TTarget& to) -> bool& { return to.Chart.WheelForChange; }},
    {"comment", [](TTarget& to) -> bool& { return to.Chart.Strips.ShowDrawPictures; }},
    {"drawd", [](TTarget& to) -> bool& { return to.Chart.Look.ShowLastValueMarks; }},
    {"DownTime", [](TTarget& to) -> bool& { return to.Page.Countdown; }},
    {"daySplit", [](TTarget& to) -> bool& { return to.Chart.Look.DaySplit; }},
    {"LR_Move", [](TTarget& to) -> bool& { return to.Chart.LRMove; }},
    {"ShortTitle", [](TTarget& to) -> bool& { return to.Chart.Strips.ShortTitle; }},
    {"OtherStyle", [](TTarget& to) -> bool& { return to.Page.OtherStyle; }},
    {"ShowPricePanel", [](TTarget& to) -> bool& { return to.Chart.Strips.ShowCollapseHandle; }},
    {"ShowBeijingTime", [](TTarget& to) -> bool& { return to.Page.ShowLocalTime; }},
    {"ShowPeriods", [](TTarget& to) -> bool& { return to.Chart.Strips.ShowPeriodStrip; }},
    {"MirrorExtremes", [](TTarget& to) -> bool& { return to.Chart.Look.MirrorExtremes; }},
    {"RangeOfBars", [](TTarget& to) -> bool& { return to.Chart.RangeOption; }},
};

struct TCommonFlag {
    const char* Name;
    bool TChartCommons::*Field;
};
constexpr TCommonFlag CommonFlags[] = {
    {"FirstShow", &TChartCommons::FirstShow},     {"FirstDraw", &TChartCommons::FirstDraw},
    {"DiffPerZB", &TChartCommons::PeriodLayouts}, {"KlineHis", &TChartCommons::KeepView},
    {"JYSHint", &TChartCommons::SignalTexts},
};

struct TColorAttribute {
    const char* Name;
    QColor& (*Field)(TChartLook&);
};
constexpr TColorAttribute Colors[] = {
    {"YinColor", [](TChartLook& look) -> QColor& { return look.FallColor; }},
    {"YanColor", [](TChartLook& look) -> QColor& { return look.RiseColor; }},
    {"GridColor", [](TChartLook& look) -> QColor& { return look.GridColor; }},
    {"MouseColor", [](TChartLook& look) -> QColor& { return look.FrameColor; }},
    {"ColorBackground", [](TChartLook& look) -> QColor& { return look.BackColor; }},
    {"YColor", [](TChartLook& look) -> QColor& { return look.ValueColor; }},
    {"XColor", [](TChartLook& look) -> QColor& { return look.DateColor; }},
};

struct TFontAttribute {
    const char* Prefixes[2];  // both are read, the second one is written
    TLabelFont& (*Field)(TChartLook&);
};
constexpr TFontAttribute Fonts[] = {
    {{"Period", "Peroid"}, [](TChartLook& look) -> TLabelFont& { return look.PeriodFont; }},
    {{"ZB", "ZB"}, [](TChartLook& look) -> TLabelFont& { return look.IndicatorFont; }},
    {{"Time", "Time"}, [](TChartLook& look) -> TLabelFont& { return look.RangeFont; }},
    {{"Caption", "Caption"}, [](TChartLook& look) -> TLabelFont& { return look.TitleFont; }},
};

QString ColorText(const QColor& color) {
    return QString::number(controls::ColorToRef(color));
}

void ReadPeriod(const QDomElement& page, TPageState& state) {
    if (!page.hasAttribute(Text("pt"))) return;
    const int kind = platform::XmlInt(page, Text("pt"), -1);
    state.Kind = kind >= 0 && kind < int(PeriodKinds.size()) ? PeriodKinds[size_t(kind)] : EPeriodKind::Day;
    state.Multiplier = std::max(platform::XmlInt(page, Text("PTNUM"), 1), 1);
}

void ReadIndicatorList(const QDomElement& page, TChartStrips& strips) {
    if (!page.hasAttribute(Text("ZB"))) return;
    QStringList names = page.attribute(Text("ZB")).split(u',');
    if (names.size() > 1 && names[names.size() - 2] == QStringLiteral("+")) names.removeAt(names.size() - 2);
    strips.IndicatorListItems = names;
}

}  // namespace

void ReadChartCommons(TChartCommons& commons) {
    if (std::exchange(commons.AreRead, true)) return;
    QDirIterator files(platform::AppPath(QStringLiteral("NewPages_Control")), {QStringLiteral("KLine*.xml")},
                       QDir::Files, QDirIterator::Subdirectories);
    QFileInfo newest;
    while (files.hasNext()) {
        const QFileInfo file = files.nextFileInfo();
        const bool isDelivered = file.dir().dirName() == QStringLiteral("default");
        if (!isDelivered && (newest.filePath().isEmpty() || file.lastModified() > newest.lastModified()))
            newest = file;
    }
    if (newest.filePath().isEmpty())
        newest = QFileInfo(platform::AppPath(QStringLiteral("NewPages_Control/default/KLine.xml")));
    const QDomDocument settings = platform::LoadXmlFile(newest.filePath()).Document;
    const QDomElement page = settings.documentElement().firstChildElement();
    for (const TCommonFlag& flag : CommonFlags)
        commons.*flag.Field = formula::ReadFlag(page, Text(flag.Name), commons.*flag.Field);
    if (page.hasAttribute(Text("KMode"))) commons.KMode = platform::XmlInt(page, Text("KMode"));
    commons.AskForWheel = !page.hasAttribute(Text("wheelForChange"));
}

void FitTopMargin(TChart& chart) {
    chart.TopMargin = StripHeight * (int(chart.Strips.ShowIndicatorList) + int(chart.Strips.ShowPeriodStrip));
}

QString ReadChartSettings(const QDomElement& page, int layoutNumber, TChart& chart, TPageState& state) {
    TTarget target{chart, state};
    ReadPeriod(page, state);
    state.HasMax = platform::XmlBool(page, Text("HasMax"), true);
    chart.Look.ShowBarEndTime = platform::XmlBool(page, Text("PeriodDelay"), false);
    chart.Strips.TitleStyle = platform::XmlInt(page, Text("TitlePos"), chart.Strips.TitleStyle);
    state.DisplayCount = std::max(platform::XmlInt(page, Text("klinenum"), state.DisplayCount), FewestBars);
    chart.Look.SignalStyle = platform::XmlInt(page, Text("jysline"), chart.Look.SignalStyle);
    for (const TFlagAttribute& flag : Flags)
        flag.Field(target) = formula::ReadFlag(page, Text(flag.Name), flag.Field(target));
    state.HadGradient = state.OtherStyle && platform::XmlBool(page, Text("NewStyleBG"), false);

    for (QDomElement layout = page.firstChildElement(); !layout.isNull();
         layout = layout.nextSiblingElement()) {
        const QString tag = layout.tagName();
        TPaneLayouts& layouts = tag == Text("ZH")     ? state.Layouts
                                : tag == Text("ymZH") ? state.PageLayouts
                                                      : state.PeriodLayouts;
        layouts.Set(layout.attribute(Text("name")), TPaneLayouts::ReadPanes(layout));
    }

    const int side = platform::XmlInt(page, Text("axisright"), 0);
    chart.AxisSide = side == 1 || side == 2 ? side : 0;
    chart.Strips.ShowIndicatorList = formula::ReadFlag(page, Text("ShowZB"), chart.Strips.ShowIndicatorList);
    FitTopMargin(chart);
    ReadIndicatorList(page, chart.Strips);
    chart.Look.ColourVariant = state.OtherStyle;
    ReadChartStyle(page, state.OtherStyle, chart);
    state.Style = page.attribute(Text("Style"));
    state.DeskStyle = page.attribute(Text("DeskStyle"));
    return page.attribute(Text("zhname"), foundation::K("StrConst65") + QString::number(layoutNumber));
}

void ReadChartStyle(const QDomElement& page, bool otherStyle, TChart& chart) {
    TChartLook& look = chart.Look;
    for (const TColorAttribute& color : Colors)
        color.Field(look) = controls::ColorFromText(page.attribute(Text(color.Name)), color.Field(look));
    look.ScaleFontName = page.attribute(Text("YFont"), look.ScaleFontName);
    look.DateFontName = page.attribute(Text("XFont"), look.DateFontName);
    for (const TFontAttribute& entry : Fonts) {
        TLabelFont& font = entry.Field(look);
        for (const char* prefix : {entry.Prefixes[1], entry.Prefixes[0]}) {
            font.Family = page.attribute(Text(prefix) + Text("Font"), font.Family);
            if (const double size = page.attribute(Text(prefix) + Text("Size")).toDouble(); size > 0)
                font.Size = std::clamp(size, SmallestFont, LargestFont);
            font.Color = controls::ColorFromText(page.attribute(Text(prefix) + Text("Color")), font.Color);
        }
    }
    look.NewStyle = formula::ReadFlag(page, Text("NewStyle"), look.NewStyle);
    look.NewStyleBG = !otherStyle && platform::XmlBool(page, Text("NewStyleBG"), false);
}

void WriteChartSettings(QDomElement page, const TChart& chart, const TPageState& state) {
    while (!page.firstChild().isNull())
        page.removeChild(page.firstChild());
    state.Layouts.Write(page, Text("ZH"));
    state.PageLayouts.Write(page, Text("ymZH"));
    state.PeriodLayouts.Write(page, Text("perZB"));

    const auto write = [&page](const char* name, const auto& value) { page.setAttribute(Text(name), value); };
    const auto kind = std::ranges::find(PeriodKinds, state.Kind);
    write("pt", kind == PeriodKinds.end() ? 2 : int(kind - PeriodKinds.begin()));
    write("PTNUM", state.Multiplier);
    page.removeAttribute(Text("HasMax"));
    if (!state.HasMax) write("HasMax", platform::XmlBoolText(false));
    write("TitlePos", chart.Strips.TitleStyle);
    write("klinenum", state.DisplayCount);
    write("jysline", chart.Look.SignalStyle);
    // `TTarget` isn't const, but its fields are only read here.
    TTarget source{const_cast<TChart&>(chart), const_cast<TPageState&>(state)};
    for (const TFlagAttribute& flag : Flags)
        write(flag.Name, platform::XmlBoolText(flag.Field(source)));
    for (const TCommonFlag& flag : CommonFlags)
        write(flag.Name, platform::XmlBoolText(chart.Common.get()->*flag.Field));
    if (chart.Common->AskForWheel) page.removeAttribute(Text("wheelForChange"));
    write("zhname", state.LayoutName);
    write("Style", state.Style);
    write("DeskStyle", state.DeskStyle);
    page.removeAttribute(Text("ymzhname"));
    if (!state.PageLayouts.Entries().empty()) write("ymzhname", state.LayoutName);
    write("ShowZB", chart.Strips.ShowIndicatorList ? -1 : 0);
    write("ZB", chart.Strips.IndicatorListItems.join(u','));

    TChartLook& look = source.Chart.Look;
    for (const TColorAttribute& color : Colors)
        write(color.Name, ColorText(color.Field(look)));
    write("YFont", look.ScaleFontName);
    write("XFont", look.DateFontName);
    for (const TFontAttribute& entry : Fonts) {
        const TLabelFont& font = entry.Field(look);
        const QString prefix = Text(entry.Prefixes[1]);
        page.removeAttribute(Text(entry.Prefixes[0]) + Text("Font"));
        page.removeAttribute(Text(entry.Prefixes[0]) + Text("Size"));
        page.setAttribute(prefix + Text("Font"), font.Family);
        page.setAttribute(prefix + Text("Size"), font.Size);
        page.setAttribute(prefix + Text("Color"), ColorText(font.Color));
    }
    write("KMode", chart.Common->KMode.value_or(0));
    write("NewStyle", platform::XmlBoolText(look.NewStyle));
    write("NewStyleBG", platform::XmlBoolText(look.NewStyleBG || (state.OtherStyle && state.HadGradient)));
}

}  // namespace kline
