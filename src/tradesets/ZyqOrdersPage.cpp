#include "tradesets/ZyqOrdersPage.h"

#include <QBoxLayout>
#include <QToolButton>

#include "controls/skin/ColorCheckBox.h"
#include "foundation/Dialogs.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "tradedesk/FieldBar.h"
#include "tradesets/SetOrders.h"
#include "trading/sets/ZyqClient.h"

namespace tradesets {

namespace {

constexpr int ToggleWidth = 18;
const QString StateSection = QStringLiteral("QueryState");

QString StateFile() {
    return platform::AppPath(QStringLiteral("ZyqQueryState.ini"));
}

/// A box for each state, by the letter with which its caption begins. They are kept in a file.
QList<QCheckBox*> MakeStateBoxes() {
    const platform::TIniFile file(StateFile());
    QList<QCheckBox*> boxes;
    for (const QString& caption :
         QStringLiteral("1 待撤,2 正撤,3 部撤,4 已撤,5 未报,6 待报,7 正报,8 已报,9 部成,A 已成,B 撤废,C 废单")
             .split(u',')) {
        const QString key = QStringLiteral("chkQS_") + caption[0];
        auto* box = new controls::TColorCheckBox(caption);
        box->setChecked(file.ReadBool(StateSection, key, true));
        QObject::connect(box, &QCheckBox::clicked, box, [key](bool on) {
            platform::TIniFile changed(StateFile());
            changed.WriteInteger(StateSection, key, on);
            QString error;
            if (!changed.Save(&error)) foundation::ReportUnsaved(error);
        });
        boxes += box;
    }
    return boxes;
}

}  // namespace

QWidget* MakeZyqOrders(TSetAccount& account) {
    const QList<QCheckBox*> boxes = MakeStateBoxes();
    auto* lvZyqEntrust = new TSetOrders(
        account,
        QStringLiteral(
            "状态,委托号,合约代码,买卖,转订,委价,委手,成手,撤手,保证金,费用,委托时间,主场单号,委托地址")
            .split(u','),
        [boxes] {
            QString states;
            for (const QCheckBox* box : boxes)
                if (box->isChecked()) states += box->text()[0];
            return [states](const trading::TSetSession& session) {
                return trading::ZyqQueryEntrusts(session, states);
            };
        });
    auto* bar = new QWidget;
    QList<std::pair<QString, QWidget*>> fields;
    for (QCheckBox* box : boxes) {
        fields.append({QString(), box});
        QObject::connect(box, &QCheckBox::clicked, lvZyqEntrust, &TSetOrders::RefreshSoon);
    }
    bar->setLayout(tradedesk::MakeFieldBar(fields, {}));
    bar->hide();
    auto* barRow = new QVBoxLayout;
    barRow->addWidget(bar);
    lvZyqEntrust->SetBar(barRow);

    auto* toggle = new QToolButton;
    toggle->setText(QStringLiteral(">>"));
    toggle->setToolTip(QStringLiteral("选择要查询的委托状态"));
    toggle->setAutoRaise(true);
    toggle->setFixedWidth(ToggleWidth);
    toggle->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
    QObject::connect(toggle, &QToolButton::clicked, lvZyqEntrust, [=] {
        const bool opens = bar->isHidden();
        bar->setVisible(opens);
        toggle->setText(opens ? QStringLiteral("<<") : QStringLiteral(">>"));
        if (!opens) lvZyqEntrust->Refresh();
    });
    auto* page = new QWidget;
    auto* row = new QHBoxLayout(page);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(0);
    row->addWidget(toggle);
    row->addWidget(lvZyqEntrust, 1);
    return page;
}

}  // namespace tradesets
