#include "views/years/MuchyearPanel.h"

#include <QMenu>

#include <array>
#include <cmath>

#include "controls/Colors.h"
#include "controls/skin/Theme.h"
#include "controls/TextFont.h"
#include "foundation/Dialogs.h"
#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "foundation/Times.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace views {

using controls::TTextFont;
using controls::TXGraphic;
using datacenter::EPeriodKind;
using pages::TBoardValue;

namespace {

constexpr int FirstBars = 2000;  // about eight years; older ones are requested next
constexpr int LongYear = 366;
constexpr int ValueSteps = 5, LeastLabelDistance = 16;

const QString Title = QStringLiteral("分年叠加");
const QString All365Key = QStringLiteral("All365"), YearKey = QStringLiteral("Year"),
              HiddenKey = QStringLiteral("HiddenYears");

const TBoardValue NoValue{QStringLiteral("--")};

/// Colours of the years, the oldest first; red is in the lowest byte.
constexpr std::array<quint32, 63> YearColors{
    0x000080, 0x008000, 0x008080, 0x800000, 0x800080, 0x808000, 0x808080, 0xC0C0C0, 0x0000FF,
    0xFF00FF, 0x00FFFF, 0xFF0000, 0xA4A0A0, 0xFFFF00, 0xC0C0C0, 0x808080, 0xC0DCC0, 0xC0DCC0,
    0xF0CAA6, 0x008080, 0xA4A0A0, 0x000080, 0x008000, 0x008080, 0x800000, 0x800080, 0x808000,
    0x808080, 0xC0C0C0, 0x0000FF, 0x00FF00, 0x00FFFF, 0xFF0000, 0x00FF00, 0xFFFF00, 0xC0C0C0,
    0x808080, 0xFFFFFF, 0xC0DCC0, 0xF0CAA6, 0xF0FBFF, 0xFF00FF, 0x000080, 0x008000, 0xF0FBFF,
    0x800000, 0x800080, 0x808000, 0x808080, 0xC0C0C0, 0x0000FF, 0x00FF00, 0x00FFFF, 0xFF0000,
    0xFF00FF, 0xFFFF00, 0xC0C0C0, 0x808080, 0xFFFFFF, 0xFFFFFF, 0xF0CAA6, 0xF0FBFF, 0xA4A0A0};

/// The colour of a year. Dark ones are made lighter on a dark background.
QColor YearColor(size_t index, const QColor& ground) {
    constexpr int LeastGray = 48, DarkGround = 64;
    const QColor color = controls::ColorFromRef(YearColors[index % YearColors.size()]);
    if (qGray(ground.rgb()) > DarkGround || qGray(color.rgb()) >= LeastGray) return color;
    const auto lift = [](int part) { return part + (255 - part) * 2 / 5; };
    return {lift(color.red()), lift(color.green()), lift(color.blue())};
}

QString Text(const char16_t* key) {
    const auto text = [](const char16_t* name, const char16_t* builtIn) {
        return std::pair(QString::fromUtf16(name), QString::fromUtf16(builtIn));
    };
    static const QHash<QString, QString> texts = foundation::LoadTextFile(
        platform::AppPath(QStringLiteral("User/muchYearsConst.xml")),
        {text(u"C_CapName", u"年线"), text(u"C_PopMenuSetCode", u"设置代码"),
         text(u"C_PopMenu360days", u"按365天统计数据"), text(u"c_Showmessage", u"无信息框的配置"),
         text(u"c_AskForDate", u"数据申请中。。。。请稍等。。。。"), text(u"C_Mon", u"星期一"),
         text(u"C_Tues", u"星期二"), text(u"C_Wed", u"星期三"), text(u"C_Thur", u"星期四"),
         text(u"C_Fri", u"星期五"), text(u"C_Sat", u"星期六"), text(u"C_sun", u"星期天")});
    return texts.value(QString::fromUtf16(key));
}

std::shared_ptr<const TTextFont> Font(int size, bool bold = false) {
    QFont font(QStringLiteral("宋体"), size);
    font.setBold(bold);
    return TTextFont::Get(font);
}

std::shared_ptr<const TTextFont> TitleFont() {
    return Font(8);
}

QDate DateOf(int ymd) {
    return {ymd / 10000, ymd / 100 % 100, ymd % 100};
}

}  // namespace

TMuchyearDispForm::TMuchyearDispForm(const datacenter::TCodeHandler& codes, QWidget* parent)
    : TValueBoard(parent), codes_(codes) {
    setFixedWidth(96);
}

void TMuchyearDispForm::ShowBar(const datacenter::TQuoteCode& code, const TYearPoint& point) {
    constexpr const char16_t* days[] = {u"C_Mon", u"C_Tues", u"C_Wed", u"C_Thur",
                                        u"C_Fri", u"C_Sat",  u"C_sun"};
    const datacenter::TKLineBar& bar = point.Bar;
    const pages::TBoardTexts texts(codes_, code, point.Reference.value_or(bar.Open)),
        average(codes_, code, bar.Average);
    const auto ifKnown = [](bool isKnown, const TBoardValue& value) { return isKnown ? value : NoValue; };
    const bool hasReference = point.Reference.has_value(), hasAverage = bar.Average != 0;
    const QDate date = DateOf(point.Date);
    ShowValues({{QStringLiteral("Time"),
                 {Text(days[date.dayOfWeek() - 1]), TBoardValue::EInk::Plain,
                  date.toString(QStringLiteral("yyyy-MM-dd"))}},
                {QStringLiteral("Open"), texts.Price(bar.Open)},
                {QStringLiteral("High"), texts.Price(bar.High)},
                {QStringLiteral("Low"), texts.Price(bar.Low)},
                {QStringLiteral("Close"), texts.Price(bar.Close)},
                {QStringLiteral("AcceptVol"), texts.Volume(bar.Volume)},
                {QStringLiteral("Hold"), texts.Volume(bar.OpenInterest)},
                {QStringLiteral("AcceptMoney"), texts.Volume(double(datacenter::ReadAmount(bar.Amount)))},
                {QStringLiteral("Hsl"), texts.Turnover(bar.Volume, bar.OpenInterest)},
                {QStringLiteral("AVPrice"), texts.Price(bar.Average)},
                {QStringLiteral("ZD"), ifKnown(hasReference, texts.Change(bar.Close))},
                {QStringLiteral("ZDF"), ifKnown(hasReference, texts.ChangePercent(bar.Close))},
                {QStringLiteral("ZD1"), ifKnown(hasAverage, average.Change(bar.Close))},
                {QStringLiteral("ZDF1"), ifKnown(hasAverage, average.ChangePercent(bar.Close))}});
}

TMuchyearPanel::TMuchyearPanel(datacenter::TMarketServices& services, QWidget* parent)
    : TViewPage(services, parent), feed_(services), board_(services.Codes, this) {
    board_.move(0, 40);
    // Loads the bars back to the code's first day, as the colour of a year depends on how many are before it.
    connect(&feed_, &feeds::TBarFeed::Loaded, this, [this] { feed_.ReachBack(1); });
    connect(&feed_, &feeds::TBarFeed::ReachedTime, this, [this] { BuildYears(); });
    connect(&feed_, &feeds::TBarFeed::Grown, this, [this] { BuildYears(); });
}

void TMuchyearPanel::LoadSettings(QDomElement node) {
    QDomElement item =
        node.firstChildElement(QStringLiteral("Dispmouse")).firstChildElement(QStringLiteral("Item"));
    const auto isDefault = [](const QDomElement& candidate) {
        const QString name = candidate.attribute(QStringLiteral("xmlns"), candidate.namespaceURI());
        return name.compare(QStringLiteral("Default"), Qt::CaseInsensitive) == 0;
    };
    while (!item.isNull() && !isDefault(item))
        item = item.nextSiblingElement(QStringLiteral("Item"));
    const auto take = [&item](const char* name, QColor& color) {
        color = controls::ColorFromText(item.attribute(QLatin1String(name)), color);
    };
    take("ColorBackground", ColorBackground);
    take("MouseColor", MouseColor);
    take("CaptionColor", CaptionColor);
    board_.TakeSettings(item);
    // If the whole file is missing, the user has been told already.
    if (!node.isNull() && !board_.HasRows()) foundation::GetDialogs().ShowMessage(Text(u"c_Showmessage"));
    LoadChosenFor(node);
    all365_ = platform::XmlBool(node, All365Key, all365_);
    highlighted_ = platform::XmlInt(node, YearKey);
    hiddenYears_.clear();
    for (const QString& year : node.attribute(HiddenKey).split(u',', Qt::SkipEmptyParts))
        hiddenYears_ += year.toInt();
    RequestRepaint();
}

void TMuchyearPanel::SaveSettings(QDomElement node) {
    QStringList hidden;
    for (const int year : hiddenYears_)
        hidden += QString::number(year);
    SaveChosenFor(node);
    node.setAttribute(All365Key, platform::XmlBoolText(all365_));
    node.setAttribute(YearKey, highlighted_);
    node.setAttribute(HiddenKey, hidden.join(u','));
}

void TMuchyearPanel::OnQuotesUpdated() {
    feed_.QuotesUpdated();
    if (!feed_.IsWaiting() && feed_.HasOlder()) feed_.ReachBack(1);  // the connection may have been lost
}

void TMuchyearPanel::CodeChanged(bool isSame) {
    if (!isSame) {
        years_.clear();
        hasShownDay_ = false;
        ShowDay();
    }
    if (!IsCodeValid()) return feed_.Clear();
    if (IsOtherCode()) {
        hiddenYears_.clear();
        highlighted_ = 0;
    }
    feed_.Load({Code(), EPeriodKind::Day}, FirstBars, isSame);
}

void TMuchyearPanel::BuildYears() {
    // While the bars are loaded again, or if there are none, the picture stays.
    if (!feed_.IsWaiting() && !feed_.Bars().empty()) {
        const int today = foundation::Sec1900ToYmd(Services.Center.GetCodeServerTime(Code()));
        years_ = SplitYears(feed_.Bars(), all365_, today);
    }
    for (TYear& year : years_)
        year.IsVisible = !hiddenYears_.contains(year.Year);
    RequestRepaint();
    ShowDay();
}

const TYear* TMuchyearPanel::Highlighted() const {
    if (years_.empty()) return nullptr;
    const auto year = std::ranges::find(years_, highlighted_, &TYear::Year);
    return year == years_.end() ? &years_.back() : &*year;
}

double TMuchyearPanel::TPlot::Y(const TYear& year, double value) const {
    if (year.High == year.Low) return Area.center().y();
    return Bottom - (value - year.Low) / (double(year.High) - year.Low) * (Bottom - Area.top());
}

double TMuchyearPanel::TPlot::Value(double y) const {
    return Year->Low + (Bottom - y) / (Bottom - Area.top()) * (double(Year->High) - Year->Low);
}

const TYearPoint* TMuchyearPanel::TPlot::DayAt(const QPointF& at) const {
    if (!Year || !Area.contains(at)) return nullptr;
    const int day = controls::RoundPixel((at.x() - Area.left()) / PerDay - 1);
    return day >= int(Year->First) && day < int(Year->Points.size()) ? &Year->Points[size_t(day)] : nullptr;
}

TMuchyearPanel::TPlot TMuchyearPanel::Layout() const {
    TPlot plot;
    plot.Year = Highlighted();
    if (!plot.Year) return plot;
    const auto labels = Font(9);
    const double left = std::max({labels->Width(PriceText(plot.Year->High)),
                                  labels->Width(PriceText(plot.Year->Low)), TitleFont()->Width(Title)}) +
                        8 + board_.Room();
    const double bottom = labels->Height() + 6;
    plot.Area = QRectF(QPointF(left, plotTop_ + 4),
                       QPointF(Surface.Size.width() - 2, Surface.Size.height() - bottom));
    size_t longest = all365_ ? LongYear : 1;
    for (const TYear& year : years_)
        longest = std::max(longest, year.Points.size());
    plot.PerDay = plot.Area.width() / double(longest + 2);
    ChooseValues(plot);
    return plot;
}

void TMuchyearPanel::ChooseValues(TPlot& plot) const {
    // Six round values, with a step of one significant digit.
    const double low = plot.Year->Low, range = plot.Year->High - low;
    const int zeros = range < ValueSteps ? 0 : int(std::floor(std::log10(range / ValueSteps)));
    const double unit = foundation::PowerOf10(zeros);
    plot.FirstValue = unit * std::round(low / unit);
    plot.ValueStep = std::max(unit * std::round(range / ValueSteps / unit), 1.0);
    plot.Decimals = std::max(Services.Codes.GetPriceDecimals(Code()) - zeros, 0);
    const double below = std::max(low - plot.FirstValue, 0.0);
    plot.Bottom = plot.Area.bottom() - (below > 0 ? below / (range + below) * plot.Area.height() : 0);
}

void TMuchyearPanel::PaintPage(TXGraphic& graphic) {
    graphic.Clear(ColorBackground);
    if (!IsCodeValid()) return PaintNotice(graphic, InvalidCodeText);
    if (Code().IsEmpty()) return;
    plotTop_ = PaintLegend(graphic);
    if (years_.empty())
        return PaintNotice(graphic, feed_.IsWaiting() ? Text(u"c_AskForDate") : QStringLiteral("没有数据"));
    const TPlot plot = Layout();
    if (!plot.Year || plot.Area.height() < LeastLabelDistance || plot.Area.width() < LeastLabelDistance)
        return;
    PaintAxes(graphic, plot);
    PaintMonths(graphic, plot);
    graphic.SetClipRect(plot.Area.adjusted(0, -2, 2, 2));
    for (size_t i = 0; i < years_.size(); ++i)
        if (years_[i].IsVisible) PaintYear(graphic, plot, i);
    graphic.ResetClip();
}

double TMuchyearPanel::PaintLegend(TXGraphic& graphic) {
    const QString title =
        TitleText(Services.Prices.GetNameText(Code()) + QStringLiteral("--") + Text(u"C_CapName"));
    const double width = Surface.Size.width();
    const auto caption = TTextFont::Get(
        FittingFont(QFont(QStringLiteral("宋体"), width < 420 ? 10 : 13), title, width / 2 - MarkWidth));
    graphic.TextOutAt(*caption, title, {MarkWidth + 4, 3}, TitleInk(CaptionColor));
    double x = MarkWidth + 4 + caption->Width(title) + 8, y = 3;
    const double boxWidth = caption->Width(QStringLiteral("000")), boxHeight = caption->Height();
    for (size_t i = 0; i < years_.size(); ++i) {
        const TYear& year = years_[i];
        if (x + boxWidth > width) {
            x = MarkWidth + 4;
            y += boxHeight + 4;
        }
        const QRectF box(x, y, boxWidth, boxHeight);
        x += boxWidth + 4;
        const bool isChosen = &year == Highlighted();
        const QString name = QString::number(year.Year % 100).rightJustified(2, u'0');
        const auto font = Font(caption->Font().pointSize(), i > 0 || isChosen);
        const QColor color = YearColor(i, ColorBackground);
        graphic.SetPenWidth(isChosen ? 2 : 1);
        graphic.SetPenColor(isChosen ? MouseColor : color);
        graphic.DrawFrame(box);
        graphic.SetPenWidth(1);
        graphic.TextOutAt(*font, name, {box.center().x() - font->Width(name) / 2.0, y}, color);
        if (!year.IsVisible) {
            graphic.SetPenColor(MouseColor);
            graphic.DrawLineBetween(box.topLeft(), box.bottomRight());
            graphic.DrawLineBetween(box.bottomLeft(), box.topRight());
        }
        Surface.HotAreas.push_back({box,
                                    [this, number = year.Year, isNewest = i + 1 == years_.size()] {
                                        highlighted_ = isNewest ? 0 : number;
                                        hiddenYears_.removeAll(number);
                                        BuildYears();
                                    },
                                    [this, number = year.Year](const QPointF&) {
                                        if (!hiddenYears_.removeAll(number)) hiddenYears_ += number;
                                        BuildYears();
                                    },
                                    QStringLiteral("%1年：点击突出显示，右击隐藏或显示").arg(year.Year)});
    }
    return y + boxHeight + 3;
}

void TMuchyearPanel::PaintAxes(TXGraphic& graphic, const TPlot& plot) const {
    const TYear& year = *plot.Year;
    const QColor color = YearColor(size_t(plot.Year - years_.data()), ColorBackground);
    const auto labels = Font(9);
    graphic.SetPenColor(color);
    graphic.DrawLine(plot.Area.left(), plot.Area.top(), plot.Area.left(), plot.Area.bottom());
    graphic.DrawLine(plot.Area.left(), plot.Area.bottom(), plot.Area.right(), plot.Area.bottom());
    const auto title = TitleFont();
    graphic.TextOutAt(*title, Title, {plot.Area.left() - 6 - title->Width(Title), plot.Area.bottom() + 5},
                      color);
    const double divisor = foundation::PowerOf10(Services.Codes.GetPriceDecimals(Code()));
    double lowestY = plot.Area.bottom() + 1 + LeastLabelDistance;
    for (int k = 0; k <= ValueSteps; ++k) {
        const double value = plot.FirstValue + k * plot.ValueStep, y = plot.Y(year, value);
        if (y < plot.Area.top() - 1 || y > plot.Area.bottom() + 1 || lowestY - y < LeastLabelDistance)
            continue;
        lowestY = y;
        const QString text = QString::number(value / divisor, 'f', plot.Decimals);
        graphic.TextOutAt(*labels, text,
                          {plot.Area.left() - 6 - labels->Width(text), y - labels->Height() / 2.0}, color);
        graphic.SetDotted(true);
        graphic.DrawLine(plot.Area.left(), y, plot.Area.right(), y);
        graphic.SetDotted(false);
        if (year.High == year.Low) break;
    }
}

void TMuchyearPanel::PaintMonths(TXGraphic& graphic, const TPlot& plot) const {
    const auto labels = Font(9);
    const QColor color = YearColor(size_t(plot.Year - years_.data()), ColorBackground);
    // With a point for every calendar day, all years have the same dates, also those after today.
    const auto length = [](const TYear& year) { return year.Points.size(); };
    const TYear& dated = all365_ ? *std::ranges::max_element(years_, {}, length) : *plot.Year;
    int month = 0;
    double end = 0;
    for (size_t day = 0; day < dated.Points.size(); ++day) {
        const int now = dated.Points[day].Date / 100 % 100;
        const double x = plot.X(day);
        if (now == month || x < end) continue;
        month = now;
        const QString text = QString::number(month);
        graphic.SetPenColor(color);
        graphic.DrawLine(x, plot.Area.bottom() + 1, x, plot.Area.bottom() + 5);
        graphic.TextOutAt(*labels, text, {x - labels->Width(text) / 2.0, plot.Area.bottom() + 5}, color);
        end = x + labels->Width(QStringLiteral("000"));
    }
}

void TMuchyearPanel::PaintYear(TXGraphic& graphic, const TPlot& plot, size_t index) const {
    const TYear& year = years_[index];
    std::vector<QPointF> points;
    points.reserve(year.Points.size());
    for (size_t day = year.First; day < year.Points.size(); ++day)
        points.emplace_back(plot.X(day), plot.Y(year, year.Points[day].Bar.Close));
    graphic.SetGdiPlus(true);
    graphic.SetSmoothing(true);
    graphic.SetPenColor(YearColor(index, ColorBackground));
    graphic.SetPenWidth(&year == plot.Year ? 3 : 1);
    graphic.DrawPolyline(points);
    graphic.SetPenWidth(1);
    graphic.SetGdiPlus(false);
}

void TMuchyearPanel::SetCrosshair(bool on) {
    crosshair_ = on;
    ShowDay();
    Surface.MarkForRepaint(controls::ERepaint::Screen);
}

void TMuchyearPanel::Clicked(const QPointF& at) {
    mouse_ = at;
    SetCrosshair(!crosshair_);
}

void TMuchyearPanel::Hovered(const QPointF& at) {
    mouse_ = at;
    if (!crosshair_) return;
    ShowDay();
    Surface.MarkForRepaint(controls::ERepaint::Screen);
}

void TMuchyearPanel::ShowDay() {
    const TPlot plot = crosshair_ ? Layout() : TPlot();
    if (const TYearPoint* const day = plot.DayAt(mouse_)) {
        board_.ShowBar(Code(), *day);
        hasShownDay_ = true;
    } else {
        board_.ShowValues({});
    }
    board_.SetWanted(crosshair_ && hasShownDay_ && board_.HasRows());
}

std::optional<controls::TCrosshair> TMuchyearPanel::LayoutCrosshair() {
    if (!crosshair_ || years_.empty()) return std::nullopt;
    const TPlot plot = Layout();
    if (!plot.Year || !plot.Area.contains(mouse_)) return std::nullopt;
    controls::TCrosshair cross;
    cross.Point = mouse_;
    cross.Color = MouseColor;
    QFont bold(QStringLiteral("宋体"), 9);
    bold.setBold(true);
    cross.Value = {PriceText(plot.Value(mouse_.y())), bold, QColor(0x4C, 0x73, 0x83, 180), MouseColor, {}};
    const TYearPoint* const day = plot.DayAt(mouse_);
    cross.Moment = {day ? DateOf(day->Date).toString(QStringLiteral("yyyy-MM-dd")) : NoValue.Text,
                    QFont(QStringLiteral("宋体"), 9),
                    ColorBackground,
                    MouseColor,
                    {}};
    cross.Place(plot.Area, plot.Area, Surface.Size);
    return cross;
}

void TMuchyearPanel::RightClicked(const QPointF& at) {
    QMenu menu;
    menu.addAction(Text(u"C_PopMenuSetCode"), this, [this] { ChooseCode(); });
    QAction* const days = menu.addAction(Text(u"C_PopMenu360days"), this, [this] {
        all365_ = !all365_;
        BuildYears();
    });
    days->setCheckable(true);
    days->setChecked(all365_);
    menu.exec(mapToGlobal(at.toPoint()));
}

void TMuchyearPanel::resizeEvent(QResizeEvent* event) {
    TViewPage::resizeEvent(event);
    board_.FitHeight();
}

}  // namespace views
