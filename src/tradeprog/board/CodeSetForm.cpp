#include "tradeprog/board/CodeSetForm.h"

#include <QBoxLayout>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>

#include <algorithm>

namespace tradeprog::board {

namespace {

constexpr int ListWidth = 190, ListHeight = 260;

QListWidget* MakeList() {
    auto* list = new QListWidget;
    list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    list->setMinimumSize(ListWidth, ListHeight);
    return list;
}

int IndexOf(const QListWidgetItem& item) {
    return item.data(Qt::UserRole).toInt();
}

/// Shows name and code, as the months of a product may share its name.
void AddCode(QListWidget& list, const TClientCode& code, int index) {
    auto* item = new QListWidgetItem(QStringLiteral("%1  %2").arg(code.Name, code.Code), &list);
    item->setData(Qt::UserRole, index);
}

}  // namespace

QString OwnCodesHint() {
    return QStringLiteral("只用于行情表，与委托面板的“自选品种”互不影响");
}

TFrmPriceCodeSet::TFrmPriceCodeSet(const std::vector<TClientCode>& codes, const TOwnCodes& own,
                                   QWidget* parent)
    : TOkCancelForm(QStringLiteral("自选设置"), parent),
      codes_(codes),
      ListBox1(MakeList()),
      ListBox2(MakeList()) {
    auto* row = new QHBoxLayout;
    auto* buttons = new QVBoxLayout;
    const auto add = [&](const QString& caption, auto click) {
        auto* button = new QPushButton(caption);
        connect(button, &QPushButton::clicked, this, click);
        buttons->addWidget(button);
    };
    add(QStringLiteral(">>"), [this] {
        ListBox2->clearSelection();
        for (int row = 0; row < ListBox1->count(); ++row)
            if (ListBox1->item(row)->isSelected()) Choose(*ListBox1->item(row));
    });
    add(QStringLiteral("<<"), [this] { qDeleteAll(ListBox2->selectedItems()); });
    add(QStringLiteral("上移"), [this] { Move(-1); });
    add(QStringLiteral("下移"), [this] { Move(1); });
    add(QStringLiteral("重置"), [this] { ListBox2->clear(); });
    buttons->addStretch();
    row->addWidget(ListBox1, 1);
    row->addLayout(buttons);
    row->addWidget(ListBox2, 1);
    auto* hint = new QLabel(OwnCodesHint());
    hint->setEnabled(false);
    Contents->addLayout(row, 1);
    Contents->addWidget(hint);

    for (int i = 0; i < int(codes_.size()); ++i)
        AddCode(*ListBox1, codes_[size_t(i)], i);
    for (const TOwnCode& code : own) {
        const auto at = std::ranges::find(codes_, code.Code, &TClientCode::Code);
        if (at != codes_.end()) AddCode(*ListBox2, *at, int(at - codes_.begin()));
    }
    connect(ListBox1, &QListWidget::itemDoubleClicked, this, [this](QListWidgetItem* item) {
        ListBox2->clearSelection();
        Choose(*item);
    });
    connect(ListBox2, &QListWidget::itemDoubleClicked, this, [](QListWidgetItem* item) { delete item; });
}

void TFrmPriceCodeSet::Choose(const QListWidgetItem& item) {
    int row = 0;
    while (row < ListBox2->count() && IndexOf(*ListBox2->item(row)) != IndexOf(item))
        ++row;
    if (row == ListBox2->count()) AddCode(*ListBox2, codes_[size_t(IndexOf(item))], IndexOf(item));
    ListBox2->item(row)->setSelected(true);
    ListBox2->scrollToItem(ListBox2->item(row));
}

void TFrmPriceCodeSet::Move(int step) {
    QList<int> rows;
    for (const QListWidgetItem* item : ListBox2->selectedItems())
        rows += ListBox2->row(item);
    std::sort(rows.begin(), rows.end());
    if (step > 0) std::reverse(rows.begin(), rows.end());
    for (const int row : rows) {
        const int target = row + step;
        // The item can't move beyond the edge, or past a selected item that is stuck there.
        if (target < 0 || target >= ListBox2->count() || ListBox2->item(target)->isSelected()) continue;
        QListWidgetItem* const item = ListBox2->takeItem(row);
        ListBox2->insertItem(target, item);
        item->setSelected(true);
    }
}

TOwnCodes TFrmPriceCodeSet::GetOwnCodes() const {
    TOwnCodes own;
    for (int row = 0; row < ListBox2->count(); ++row) {
        const TClientCode& code = codes_[size_t(IndexOf(*ListBox2->item(row)))];
        own.push_back({code.Name, code.Code});
    }
    return own;
}

}  // namespace tradeprog::board
