#include "editors/TradeModelManager.h"

#include <QBoxLayout>
#include <QHeaderView>
#include <QLabel>
#include <QPointer>
#include <QPushButton>

#include "controls/grid/ReportList.h"
#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"

namespace editors {

namespace theme = controls::theme;

namespace {

constexpr int NoteColumn = 3, PidColumn = 7;

QString Word(const QString& digit, const char16_t* first, const char16_t* second) {
    return digit == u'0' ? QString::fromUtf16(first) : digit == u'1' ? QString::fromUtf16(second) : QString();
}

}  // namespace

Ttrade_manage::Ttrade_manage(datacenter::TMarketServices& services, QWidget* parent)
    : TFormVSkin(parent),
      models_(TradeModels()),
      editor_(services, this),
      StringGrid1(new controls::TReportList) {
    setWindowTitle(QStringLiteral("自动化交易管理"));
    btnMin->hide();
    auto* usage = new QLabel(QStringLiteral("使用以下自动化交易文件，双击可改变所选点击的行是否运行"));
    usage->setStyleSheet(QStringLiteral("color: %1").arg(theme::Sell.name()));
    auto* hint = new QLabel(QStringLiteral("模型只保存在本机，不会自动运行，也不会下单"));
    StringGrid1->SetTitles(QStringLiteral("状态,交易模型,合约品种,备注,买卖,开平,方式,PID").split(u','));
    StringGrid1->setColumnHidden(PidColumn, true);
    StringGrid1->header()->setSectionResizeMode(NoteColumn, QHeaderView::Stretch);
    using controls::TReportList;
    for (const auto signal : {&TReportList::RowDoubleClicked, &TReportList::EnterPressed})
        connect(StringGrid1, signal, this, &Ttrade_manage::Toggle);

    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(theme::Spacing);
    const auto add = [&](const char16_t* caption, const char16_t* tip, void (Ttrade_manage::*click)()) {
        auto* button = new QPushButton(QString::fromUtf16(caption));
        button->setToolTip(QString::fromUtf16(tip));
        button->setAutoDefault(false);
        button->setMinimumSize(76, theme::ButtonHeight);
        connect(button, &QPushButton::clicked, this, click);
        buttons->addWidget(button);
    };
    add(u"创建", u"创建新交易(源)文件", &Ttrade_manage::Button_newClick);
    add(u"删除", u"从列表删除所选的行", &Ttrade_manage::Button_deleteClick);
    add(u"编辑", u"编辑所选的行源文件", &Ttrade_manage::Button_editClick);
    buttons->addStretch();

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    column->addWidget(usage);
    column->addWidget(hint);
    column->addWidget(StringGrid1, 1);
    column->addLayout(buttons);
    resize(740, 400);
    models_.OnFired = [manager = QPointer(this)] {  // the models outlive this window
        if (manager) manager->ShowRows();
    };
    ShowRows();
}

void Ttrade_manage::ShowRows() {
    std::vector<controls::TReportRow> rows;
    for (const auto& item : models_.Items()) {
        const TTradeModel& model = item->Model;
        rows.push_back({{model.IsEnabled ? QStringLiteral("启用") : QStringLiteral("停止"), model.Name,
                         model.Contract.Code, QString(), Word(model.BS, u"买入", u"卖出"),
                         Word(model.KP, u"开仓", u"平仓"), Word(model.HD, u"投机", u"套保"),
                         QString::number(item->Pid)}});
    }
    StringGrid1->SetRows(std::move(rows), {PidColumn});
}

TTradeModels::TItem* Ttrade_manage::Selected() const {
    TTradeModels::TItem* const item = models_.Find(StringGrid1->SelectedRow().value(PidColumn).toInt());
    if (!item) foundation::GetDialogs().ShowMessage(QStringLiteral("请先点击一个模型"));
    return item;
}

void Ttrade_manage::Toggle() {
    TTradeModels::TItem* const item = Selected();
    if (!item) return;
    if (const QString gap = item->Model.GetMissingInput(); !gap.isEmpty())
        return foundation::GetDialogs().ShowMessage(QStringLiteral("模型不完整，请先编辑：") + gap);
    item->Model.IsEnabled = !item->Model.IsEnabled;
    Changed();
}

void Ttrade_manage::Button_newClick() {
    editor_.Reset();
    if (editor_.exec() != QDialog::Accepted) return;
    models_.Add(editor_.Model());
    Changed();
}

void Ttrade_manage::Button_editClick() {
    TTradeModels::TItem* const item = Selected();
    if (!item) return;
    const int pid = item->Pid;
    editor_.LoadModel(item->Model);
    if (editor_.exec() != QDialog::Accepted) return;
    if (TTradeModels::TItem* const edited = models_.Find(pid)) models_.Replace(*edited, editor_.Model());
    Changed();
}

void Ttrade_manage::Button_deleteClick() {
    const TTradeModels::TItem* const item = Selected();
    if (!item) return;
    const int pid = item->Pid;
    const QString question = QStringLiteral("确定要删除模型“%1”吗？").arg(item->Model.Name);
    if (!foundation::GetDialogs().AskBeforeDestroying(question)) return;
    models_.Remove(pid);
    Changed();
}

void Ttrade_manage::Changed() {
    ShowRows();
    QString error;
    if (!models_.Save(&error)) foundation::ReportUnsaved(error);
}

void Ttrade_manage::done(int result) {
    Changed();
    TFormVSkin::done(result);
}

void ShowTradeModels(datacenter::TMarketServices& services) {
    static QPointer<Ttrade_manage> manager;
    if (!manager) manager = new Ttrade_manage(services, dialogs::TFormVSkin::GetMainForm());
    manager->exec();
}

}  // namespace editors
