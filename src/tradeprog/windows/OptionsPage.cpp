#include "tradeprog/windows/OptionsPage.h"

#include <QBoxLayout>
#include <QGroupBox>
#include <QListWidget>
#include <QScrollArea>
#include <QSignalBlocker>

#include "controls/skin/ColorCheckBox.h"
#include "tradeprog/core/DayLog.h"

namespace tradeprog {

TOptionsPage::TOptionsPage(TClientSettings& settings) {
    const struct {
        QString Caption;
        bool TClientSettings::*Value;
        QString Logged = {};
    } switches[] = {
        {QStringLiteral("委托发出前需要用户确认"), &TClientSettings::NeedUserConfirmBeforeSendEntrust},
        {QStringLiteral("委托返回后提醒"), &TClientSettings::HintOnEntrust},
        {QStringLiteral("自动取价"), &TClientSettings::AutoGetPrice},
        {QStringLiteral("显示下单最大可用量"), &TClientSettings::AutoGetMaxAmount},
        {QStringLiteral("主窗口下单输入时价格在数量前"), &TClientSettings::NewOrderInputFirstPrice},
        {QStringLiteral("显示用户名"), &TClientSettings::ShowUserName},
        {QStringLiteral("记录交易日志"), &TClientSettings::NeedTradeLog, QStringLiteral("交易日志功能")},
        {QStringLiteral("记录回报日志"), &TClientSettings::NeedPriceLog, QStringLiteral("回报日志功能")},
    };
    auto* options = new QVBoxLayout;
    options->setSpacing(8);
    for (const auto& [caption, value, logged] : switches) {
        auto* box = new controls::TColorCheckBox(caption);
        box->setChecked(settings.*value);
        connect(box, &QCheckBox::toggled, this, [this, &settings, value = value, logged = logged](bool on) {
            settings.*value = on;
            if (!logged.isEmpty())
                AppLog().Write(logged + (on ? QStringLiteral("打开") : QStringLiteral("禁止")));
            Q_EMIT Changed();
        });
        options->addWidget(box);
    }
    options->addStretch(1);

    auto* states = new QListWidget;
    for (const QString& state :
         QStringLiteral("1 待撤;2 正撤;3 部撤;4 已撤;5 未报;6 待报;7 正报;8 已报;9 部成;A 已成;B 撤废;C 废单")
             .split(u';')) {
        auto* item = new QListWidgetItem(state, states);
        item->setCheckState(settings.QueryStatus.contains(state[0]) ? Qt::Checked : Qt::Unchecked);
    }
    connect(states, &QListWidget::itemChanged, this, [this, states, &settings] {
        settings.QueryStatus.clear();
        for (int row = 0; row < states->count(); ++row)
            if (states->item(row)->checkState() == Qt::Checked)
                settings.QueryStatus += states->item(row)->text()[0];
        Q_EMIT Changed();
    });
    auto* filter = new QGroupBox(QStringLiteral("委托状态"));
    (new QVBoxLayout(filter))->addWidget(states);
    filter->setMaximumWidth(200);
    auto* page = new QWidget;
    auto* area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setWidgetResizable(true);
    auto* outer = new QVBoxLayout(this);
    outer->setContentsMargins(0, 0, 0, 0);
    outer->addWidget(area);
    groups_ = new QHBoxLayout(page);
    groups_->setContentsMargins(20, 12, 20, 12);
    groups_->setSpacing(40);
    groups_->addLayout(options);
    groups_->addWidget(filter);
    groups_->addStretch();
    filter->setVisible(settings.FilterVisible);
    area->setWidget(page);
}

void TOptionsPage::AddGroup(QWidget* group) {
    groups_->insertWidget(groups_->count() - 1, group);
}

}  // namespace tradeprog
