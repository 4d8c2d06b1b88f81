#include "tradedesk/ContractPicker.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QListWidget>
#include <QPushButton>
#include <QSignalBlocker>

#include <utility>

#include "controls/skin/Theme.h"
#include "trading/OrderTexts.h"
#include "trading/TradeSession.h"

namespace tradedesk {

namespace {
constexpr QSize PanelSize{160, 180};
}

TContractPicker::TContractPicker(QWidget* parent)
    : QWidget(parent),
      cbbMarket(new QComboBox),
      cbbCode(new QComboBox),
      btnShowLstCode(new QPushButton(QStringLiteral("商品合约"))) {
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(controls::theme::Spacing);
    row->addWidget(cbbMarket, 1);
    row->addWidget(cbbCode, 1);
    row->addWidget(btnShowLstCode);
    cbbCode->setInputMethodHints(Qt::ImhLatinOnly);
    btnShowLstCode->setAutoDefault(false);
    btnShowLstCode->setFocusPolicy(Qt::NoFocus);
    setFocusProxy(cbbMarket);
    connect(cbbMarket, &QComboBox::currentIndexChanged, this, &TContractPicker::ChooseGroup);
    connect(cbbCode, &QComboBox::currentIndexChanged, this, &TContractPicker::TellChange);
    connect(btnShowLstCode, &QPushButton::clicked, this, &TContractPicker::ShowPanel);
}

void TContractPicker::SetGroups(trading::TTradeSession& session) {
    FillGroups(session);
    connect(&session, &trading::TTradeSession::AccountAdded, this, [this, &session] {
        if (groups_.empty()) FillGroups(session);
    });
    connect(&session, &trading::TTradeSession::CodesChanged, this, [this, &session] {
        const QString code = Code();
        {
            const QSignalBlocker quiet(this);  // the choice is restored below
            FillGroups(session);
            Choose(code);
        }
        if (Code() != code) Q_EMIT Changed();
    });
}

void TContractPicker::FillGroups(const trading::TTradeSession& session) {
    if (isLocked_) return;
    groups_ = session.CodeGroups();
    tradeCodes_ = session.TradeCodes();
    trading::TCodeGroup others{QStringLiteral("其他"), {}};
    for (const QString& code : tradeCodes_)
        if (trading::FindProductGroup(groups_, code) < 0) others.Prefixes += trading::LeadingNonDigits(code);
    others.Prefixes.removeDuplicates();
    if (!others.Prefixes.isEmpty()) groups_.push_back(others);
    {
        const QSignalBlocker quiet(cbbMarket);
        cbbMarket->clear();
        for (const trading::TCodeGroup& group : groups_)
            cbbMarket->addItem(group.Name);
        cbbMarket->setCurrentIndex(-1);
    }
    ChooseGroup(-1);
}

void TContractPicker::SetCodes(const QStringList& codes) {
    if (isLocked_) return;
    cbbMarket->hide();
    setFocusProxy(cbbCode);
    {
        const QString chosen = Code();
        const QSignalBlocker quiet(cbbCode);
        cbbCode->clear();
        cbbCode->addItems(codes);
        cbbCode->setCurrentIndex(chosen.isEmpty() ? -1 : int(codes.indexOf(chosen)));
    }
    TellChange();
}

QString TContractPicker::Code() const {
    return cbbCode->currentText();
}

QString TContractPicker::Group() const {
    return cbbMarket->currentText();
}

void TContractPicker::Choose(const QString& code) {
    if (!groups_.empty()) cbbMarket->setCurrentIndex(trading::FindProductGroup(groups_, code));
    cbbCode->setCurrentIndex(cbbCode->findText(code));
}

void TContractPicker::Lock(const QString& code) {
    isLocked_ = true;
    setEnabled(false);
    Choose(code);
    if (Code() == code) return;
    cbbCode->addItem(code);
    cbbCode->setCurrentIndex(cbbCode->count() - 1);
}

void TContractPicker::ChooseGroup(int group) {
    {
        const QSignalBlocker quiet(cbbCode);
        cbbCode->clear();
        if (group >= 0) cbbCode->addItems(trading::GetGroupCodes(groups_[size_t(group)], tradeCodes_));
    }
    TellChange();
}

void TContractPicker::ShowPanel() {
    if (cbbCode->count() == 0) {
        if (cbbMarket->isVisible()) cbbMarket->showPopup();  // the user has to choose a product first
        return;
    }
    auto* panel = new QFrame(this, Qt::Popup);
    panel->setAttribute(Qt::WA_DeleteOnClose);
    panel->setAttribute(Qt::WA_NoMouseReplay);  // a click on the button only closes the panel
    auto* list = new QListWidget;
    list->setInputMethodHints(Qt::ImhLatinOnly);
    for (int i = 0; i < cbbCode->count(); ++i)
        list->addItem(cbbCode->itemText(i));
    list->setCurrentRow(cbbCode->currentIndex());
    auto* column = new QVBoxLayout(panel);
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(list);
    connect(list, &QListWidget::itemActivated, panel, [this, panel](const QListWidgetItem* item) {
        // The counter may have changed its contracts since the list was opened.
        if (const int place = cbbCode->findText(item->text()); place >= 0) cbbCode->setCurrentIndex(place);
        panel->close();
    });
    panel->resize(PanelSize);
    panel->move(btnShowLstCode->mapToGlobal(
        QPoint(btnShowLstCode->width() - PanelSize.width(), btnShowLstCode->height() + 2)));
    panel->show();
    list->setFocus();
}

void TContractPicker::TellChange() {
    if (std::exchange(told_, Code()) != told_) Q_EMIT Changed();
}

}  // namespace tradedesk
