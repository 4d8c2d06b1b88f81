#include "tradesets/ZyqOrdersPage.h"

#include <QBoxLayout>
#include <QToolButton>

#include "controls/skin/ColorCheckBox.h"
#include "foundation/Dialogs.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "tradedesk/FieldBar.h"
#include "tradesets/PageSetOrders.h"
#include "trading/sets/ZyqClient.h"

namespace tradesets {

using trading::EOrderState;

namespace {

constexpr int ToggleWidth = 18;
constexpr char HiddenOrders[] = "hiddenOrders";
const QString StateSection = QStringLiteral("QueryState"),
              States = QStringLiteral(
                  "1 待撤,2 正撤,3 部撤,4 已撤,5 未报,6 待报,7 正报,8 已报,9 部成,"
                  "A 已成,B 撤废,C 废单"),
              AllStates = QStringLiteral("123456789ABC");

QString StateFile() {
    return platform::AppPath(QStringLiteral("ZyqQueryState.ini"));
}

/// States in which an order can end. Orders in other states are never hidden.
const QSet<EOrderState> EndStates{EOrderState::PartCancelled, EOrderState::Cancelled, EOrderState::Dealt,
                                  EOrderState::Refused};

void SaveState(const QCheckBox& box) {
    platform::TIniFile file(StateFile());
    file.WriteInteger(StateSection, box.objectName(), box.isChecked());
    QString error;
    if (!file.Save(&error)) foundation::ReportUnsaved(error);
}

/// A check box for each state, named after the letter at the start of its caption. The choice is stored in a
/// file.
QList<QCheckBox*> MakeStateBoxes() {
    const platform::TIniFile file(StateFile());
    QList<QCheckBox*> boxes;
    for (const QString& caption : States.split(u',')) {
        auto* box = new controls::TColorCheckBox(caption);
        box->setObjectName(QStringLiteral("chkQS_") + caption[0]);
        const bool canEnd = EndStates.contains(trading::ReadOrderState(caption));
        box->setChecked(!canEnd || file.ReadBool(StateSection, box->objectName(), true));
        box->setEnabled(canEnd);
        if (!canEnd) box->setToolTip(QStringLiteral("还没有结束的委托总是显示"));
        QObject::connect(box, &QCheckBox::clicked, box, [box] { SaveState(*box); });
        boxes += box;
    }
    return boxes;
}

}  // namespace

QWidget* MakeZyqOrders(TPageSetAccount& account) {
    const QList<QCheckBox*> boxes = MakeStateBoxes();
    auto* lvZyqEntrust = new TPageSetOrders(
        account,
        QStringLiteral(
            "状态,委托号,合约代码,买卖,转订,委价,委手,成手,撤手,保证金,费用,委托时间,主场单号,委托地址")
            .split(u','),
        [] {
            return [](const trading::TPageSetSession& session) {
                return trading::ZyqQueryEntrusts(session, AllStates);
            };
        });
    const auto filter = [boxes, lvZyqEntrust] {
        QSet<EOrderState> hidden;
        for (const QCheckBox* box : boxes)
            if (!box->isChecked()) hidden += trading::ReadOrderState(box->text());
        lvZyqEntrust->Hide(hidden);
    };
    auto* bar = new QWidget;
    QList<std::pair<QString, QWidget*>> fields;
    for (QCheckBox* box : boxes) {
        fields.append({QString(), box});
        QObject::connect(box, &QCheckBox::clicked, lvZyqEntrust, filter);
    }
    bar->setLayout(tradedesk::MakeFieldBar(fields, {}));
    bar->hide();
    auto* barRow = new QVBoxLayout;
    barRow->addWidget(bar);
    lvZyqEntrust->SetBar(barRow);

    auto* toggle = new QToolButton;
    toggle->setAutoRaise(true);
    toggle->setFixedWidth(ToggleWidth);
    toggle->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
    const auto showToggle = [=](int hidden) {
        const bool isFiltering = hidden > 0 && bar->isHidden();
        toggle->setText(isFiltering       ? QStringLiteral("筛\n选\n中")
                        : bar->isHidden() ? QStringLiteral(">>")
                                          : QStringLiteral("<<"));
        toggle->setToolTip(isFiltering ? QStringLiteral("有%1笔委托没有显示，点击显示全部").arg(hidden)
                                       : QStringLiteral("选择要显示的委托状态"));
        toggle->setProperty(HiddenOrders, hidden);
    };
    QObject::connect(lvZyqEntrust, &TPageSetOrders::HiddenChanged, toggle, showToggle);
    QObject::connect(toggle, &QToolButton::clicked, lvZyqEntrust, [=] {
        if (bar->isHidden() && toggle->property(HiddenOrders).toInt() > 0) {
            for (QCheckBox* box : boxes)
                if (!box->isChecked()) box->click();
            return;
        }
        bar->setVisible(bar->isHidden());
        showToggle(toggle->property(HiddenOrders).toInt());
    });
    filter();
    auto* page = new QWidget;
    auto* row = new QHBoxLayout(page);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(0);
    row->addWidget(toggle);
    row->addWidget(lvZyqEntrust, 1);
    return page;
}

}  // namespace tradesets
