#include "details/DetailWindow.h"

#include <QCloseEvent>
#include <QComboBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QScreen>
#include <QTabWidget>

#include "controls/WholeNumberBox.h"
#include "datacenter/BarFolding.h"
#include "details/DetailTexts.h"
#include "details/GridLook.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"

namespace details {

using datacenter::EPeriodKind;

namespace {

enum ETab : int { DealTab = 0, MinuteTab = 1, BarTab = 2 };
const QString SizeSection = QStringLiteral("Size");
constexpr int MinWidth = 480, MinHeight = 240;
constexpr int ExtraWidth = 18;  // columns are wider than in the page, and one has the arrow of the sorting

std::vector<int> ReadWidths(const platform::TIniFile& file, const QString& key,
                            const TTableColumns& columns) {
    const QStringList stored = file.ReadString(SizeSection, key).split(u',');
    std::vector<int> widths;
    for (const TTableColumn& column : columns) {
        const int width = stored.value(static_cast<qsizetype>(widths.size())).toInt();
        widths.push_back(width > 0 ? width : column.Width + ExtraWidth);
    }
    return widths;
}

/// "5分钟线", "日线".
QString PeriodName(const datacenter::TDataID& id) {
    const int number = static_cast<int>(id.Kind) - static_cast<int>(EPeriodKind::MinuteBars);
    const int count = id.Kind == EPeriodKind::FiveMinuteBars ? 5 * id.Multiplier : id.Multiplier;
    const QString name = TextList("TFrmDetailDataKLineTypeNames").value(number);
    return count > 1 || id.Kind == EPeriodKind::MinuteBars ? QString::number(count) + name : name;
}

/// How many of the server's bars to request, so that `count` whole ones of the period can be made of them.
/// Some markets trade every day.
int BaseCount(const datacenter::TDataID& period, int count) {
    if (datacenter::IsBasePeriod(period)) return count;
    const int parts = period.Kind == EPeriodKind::Year    ? 366
                      : period.Kind == EPeriodKind::Month ? 31
                      : period.Kind == EPeriodKind::Week  ? 7
                                                          : 2;
    const qint64 most = std::numeric_limits<int>::max();
    return static_cast<int>(std::min(qint64(parts) * period.Multiplier * (qint64(count) + 1), most));
}

EPeriodKind KindOf(const QComboBox& list) {
    return static_cast<EPeriodKind>(list.currentIndex() + static_cast<int>(EPeriodKind::MinuteBars));
}

}  // namespace

TFrmDetailData::TFrmDetailData(datacenter::TMarketServices& services)
    : services_(services),
      pages_(new QTabWidget),
      deals_(services, 0),
      minutes_(services, EPeriodKind::Minutes),
      barsAsked_(services),
      dealRows_(deals_.Deals(), texts_),
      minuteRows_(minutes_, texts_),
      barRows_(services, bars_, period_, texts_) {
    setAttribute(Qt::WA_DeleteOnClose);
    setModal(false);
    const platform::TIniFile file(GridLookFile());
    BuildTab(tabs_[DealTab], file, "Acc", "TFrmDetailDataAcc", "TFrmDetailDataPop1", DealColumns(), nullptr);
    BuildTab(tabs_[MinuteTab], file, "Acm", "TFrmDetailDataAcm", "TFrmDetailDataPop2", MinuteColumns(),
             nullptr);
    BuildTab(tabs_[BarTab], file, "KLine", "TFrmDetailDataKLine", "TFrmDetailDataPop3", BarColumns(),
             BuildBarChoice());

    connect(&deals_, &feeds::TDealFeed::Loaded, this, [this] { ShowRows(tabs_[DealTab], dealRows_); });
    connect(&minutes_, &feeds::TDayFeed::Loaded, this, [this] {
        minuteRows_.Read();
        ShowRows(tabs_[MinuteTab], minuteRows_);
    });

    auto* download = new QPushButton(Text("TFrmDetailDataBtn"));
    connect(download, &QPushButton::clicked, this, &TFrmDetailData::Download);
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(6, 6, 6, 6);
    column->addWidget(pages_, 1);
    column->addWidget(download, 0, Qt::AlignHCenter);

    resize(std::max(MinWidth, file.ReadInteger(SizeSection, QStringLiteral("Width"), 900)),
           std::max(MinHeight, file.ReadInteger(SizeSection, QStringLiteral("Height"), 560)));
    if (const QScreen* screen = this->screen()) {
        const QRect area = screen->availableGeometry();
        resize(size().boundedTo(area.size()));
        move(area.center() - rect().center());
    }
}

void TFrmDetailData::BuildTab(TTab& tab, const platform::TIniFile& file, const char* prefix,
                              const char* title, const char* menuText, const TTableColumns& columns,
                              QWidget* top) {
    tab.Prefix = prefix;
    tab.Grid = new TOwnerDrawGrid;
    tab.Grid->SetLook(ReadGridLook(file, prefix));
    tab.Grid->SetColumns(columns,
                         ReadWidths(file, QLatin1String(prefix) + QStringLiteral("Widths"), columns));
    tab.Grid->SetRows(nullptr);
    tab.Hint = new QLabel;
    connect(tab.Grid, &TOwnerDrawGrid::Sorted, this, [this, &tab] { RefreshHint(tab); });

    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    column->setContentsMargins(0, 0, 0, 0);
    if (top) column->addWidget(top);
    column->addWidget(tab.Grid, 1);
    column->addWidget(tab.Hint);
    pages_->addTab(page, Text(title).trimmed());

    auto* menu = new QMenu(tab.Grid);
    const QString look = Text(menuText);
    menu->addAction(look, this, [this, &tab, look] { ChangeLook(tab, look); });
    menu->addAction(Text("TFrmDetailDataExport"), this, [this, &tab] { Export(tab); });
    tab.Grid->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(
        tab.Grid, &QWidget::customContextMenuRequested, menu,
        [menu, grid = tab.Grid](const QPoint& point) { menu->popup(grid->viewport()->mapToGlobal(point)); });
}

QWidget* TFrmDetailData::BuildBarChoice() {
    auto* panel = new QWidget;
    auto* row = new QHBoxLayout(panel);
    row->setContentsMargins(6, 4, 6, 4);
    const auto add = [row](const char* label, QWidget* field) {
        row->addWidget(new QLabel(Text(label)));
        row->addWidget(field);
        row->addSpacing(8);
    };
    barKind_ = new QComboBox;
    barKind_->addItems(TextList("TFrmDetailDataKLineTypes"));
    barKind_->setCurrentIndex(2);
    multiplier_ = new controls::TWholeNumberBox;
    multiplier_->setRange(1, 400);
    count_ = new controls::TWholeNumberBox;
    count_->setRange(1, 100000000);
    count_->setValue(2000);
    add("TFrmDetailDataKLineType", barKind_);
    add("TFrmDetailDataKLineMul", multiplier_);
    add("TFrmDetailDataKLineCount", count_);
    row->addStretch();
    for (QSpinBox* field : {multiplier_, count_}) {
        field->setMinimumWidth(90);
        connect(field->findChild<QLineEdit*>(), &QLineEdit::returnPressed, this, &TFrmDetailData::Download);
    }
    return panel;
}

void TFrmDetailData::SetPriceColors(const datacenter::TStockColors& colors) {
    for (TTab& tab : tabs_)
        tab.Grid->SetPriceColors(colors);
}

TOwnerDrawGrid& TFrmDetailData::Grid() {
    return *tabs_[pages_->currentIndex()].Grid;
}

void TFrmDetailData::ShowCode(const datacenter::TQuoteCode& code, EPeriodKind kind, int multiplier) {
    if (code != code_) {
        // Rows of the previous code must not be shown under this code's name.
        code_ = code;
        texts_ = pages::TDealTexts(services_.Codes, code, DealWords());
        deals_.Clear();
        minutes_.Clear();
        barsAsked_.Drop();
        for (TTab& tab : tabs_) {
            tab.State = EState::Idle;
            tab.Grid->SetRows(nullptr);
            RefreshHint(tab);
        }
    }
    setWindowTitle(services_.Codes.GetCodeName(code) + Text("TFrmDetailDataCaption"));
    if (kind >= EPeriodKind::MinuteBars && kind <= EPeriodKind::Year) {
        barKind_->setCurrentIndex(static_cast<int>(kind) - static_cast<int>(EPeriodKind::MinuteBars));
        multiplier_->setValue(multiplier);
    }
    pages_->setCurrentIndex(kind == EPeriodKind::Ticks     ? DealTab
                            : kind == EPeriodKind::Minutes ? MinuteTab
                                                           : BarTab);
    show();
    dialogs::BringToFront(*this);
    Download();
}

void TFrmDetailData::Download() {
    if (!services_.Codes.IsValidCode(code_)) return;
    TTab& tab = tabs_[pages_->currentIndex()];
    tab.State = EState::Loading;
    tab.Grid->SetRows(nullptr);
    switch (pages_->currentIndex()) {
        case DealTab:
            tab.Asked = {code_, EPeriodKind::Ticks, 1};
            deals_.LoadAll(code_);
            break;
        case MinuteTab:
            tab.Asked = {code_, EPeriodKind::Minutes, 1};
            minutes_.Load(code_);
            break;
        default:
            tab.Asked = {code_, KindOf(*barKind_), multiplier_->value()};
            barsWanted_ = count_->value();
            barsAsked_.Ask(tab.Asked, {2, -1, BaseCount(tab.Asked, barsWanted_)});
    }
    RefreshHint(tab);
}

void TFrmDetailData::TakeHistory(const datacenter::THisEventParam& answer) {
    deals_.TakeHistory(answer);
    minutes_.TakeHistory(answer);
    if (const std::optional<datacenter::THisData> bars = barsAsked_.TakeAnswer(answer)) TakeBars(*bars);
}

void TFrmDetailData::TakeQuote(const datacenter::TDailyHQ& change) {
    if (tabs_[DealTab].State == EState::Loading) deals_.TakeQuote(change);
    if (tabs_[MinuteTab].State == EState::Loading) minutes_.TakeQuote(change);
}

void TFrmDetailData::QuotesUpdated() {
    if (tabs_[DealTab].State == EState::Loading) deals_.QuotesUpdated();
    if (tabs_[MinuteTab].State == EState::Loading) minutes_.QuotesUpdated();
    barsAsked_.AskAgain();
}

void TFrmDetailData::ShowRows(TTab& tab, const ITableRows& rows) {
    if (const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code_))
        texts_.SetPrevSettlement(quote->PrevSettlement);
    tab.State = EState::Loaded;
    tab.Grid->SetRows(&rows);
    RefreshHint(tab);
}

void TFrmDetailData::TakeBars(const datacenter::THisData& data) {
    period_ = tabs_[BarTab].Asked;
    bars_ = datacenter::IsBasePeriod(period_) ? data.Bars
                                              : datacenter::FoldBars(services_.Codes, period_, data.Bars);
    // The first one may lack its beginning, and there is one more than wanted then.
    if (std::ssize(bars_) > barsWanted_) bars_.erase(bars_.begin(), bars_.end() - barsWanted_);
    ShowRows(tabs_[BarTab], barRows_);
}

void TFrmDetailData::RefreshHint(const TTab& tab) {
    const bool isBars = &tab == &tabs_[BarTab];
    QString text;
    if (tab.State != EState::Idle) {
        const bool isLoading = tab.State == EState::Loading;
        const QString format =
            isBars ? Text(isLoading ? "TFrmDetailDataDownLoadDataKLine"
                                    : "TFrmDetailDataDownLoadDataFinishKLine")
                   : Text(isLoading ? "TFrmDetailDataDownLoadData" : "TFrmDetailDataDownLoadDataFinish");
        text = foundation::FormatText(format, {PeriodName(tab.Asked)});
    }
    const QString count = QString::number(tab.Grid->DataRowCount());
    const int time = tab.Grid->LastSortTime();
    text += time < 0 ? foundation::FormatText(Text("TFrmDetailDataAccTotalCount"), {count})
                     : foundation::FormatText(Text("TFrmDetailDataAccTotalCountandSearch"),
                                              {count, QString::number(time)});
    tab.Hint->setText(text);
}

void TFrmDetailData::ChangeLook(TTab& tab, const QString& title) {
    if (!AskGridLook(*tab.Grid, title, this)) return;
    platform::TIniFile file(GridLookFile());
    WriteGridLook(file, tab.Prefix, tab.Grid->Look());
    QString error;
    if (!SaveGridFile(file, &error)) foundation::ReportUnsaved(error);
}

QByteArray TFrmDetailData::ExportText(const TOwnerDrawGrid& grid) const {
    QString text;
    const auto line = [&](auto&& cell) {
        for (int column = 0; column < grid.ColCount(); ++column) {
            if (column > 0) text += u',';
            text += cell(column);
        }
        text += QStringLiteral("\r\n");
    };
    line([&](int column) { return grid.HeadingText(column).remove(u'↑').remove(u'↓'); });
    for (int row = 0; row < grid.DataRowCount(); ++row)
        line([&](int column) { return grid.CellText(column, row); });
    return platform::ToGbk(text);
}

void TFrmDetailData::Export(TTab& tab) {
    QString file =
        foundation::GetDialogs().AskSaveFile(Text("TFrmDetailDataExport"), {}, QStringLiteral("CSV (*.csv)"));
    if (file.isEmpty()) return;
    QString error;
    if (!platform::WriteFileSafely(file, ExportText(*tab.Grid), &error))
        foundation::GetDialogs().ShowMessage(error);
}

void TFrmDetailData::SaveSizes() {
    platform::TIniFile file(GridLookFile());
    file.WriteInteger(SizeSection, QStringLiteral("Width"), width());
    file.WriteInteger(SizeSection, QStringLiteral("Height"), height());
    for (const TTab& tab : tabs_) {
        QStringList widths;
        for (const int width : tab.Grid->Widths())
            widths.append(QString::number(width));
        file.WriteString(SizeSection, QLatin1String(tab.Prefix) + QStringLiteral("Widths"),
                         widths.join(u','));
    }
    QString error;
    if (!SaveGridFile(file, &error)) foundation::ReportUnsaved(error);
}

void TFrmDetailData::closeEvent(QCloseEvent* event) {
    SaveSizes();
    TFormVSkin::closeEvent(event);
}

}  // namespace details
