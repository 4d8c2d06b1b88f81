#include "quotetable/dialogs/PickerPane.h"

#include <QAbstractItemView>
#include <QBoxLayout>
#include <QSplitter>
#include <QTreeWidget>

#include "controls/skin/Theme.h"
#include "quotetable/dialogs/FilterEdit.h"

namespace quotetable {

namespace theme = controls::theme;

TPickerPane::TPickerPane(QAbstractItemView* list, QWidget* parent)
    : QWidget(parent),
      TreeViewMarkets(new QTreeWidget),
      EditFilter(new TFilterEdit(*list)),
      Column(new QVBoxLayout) {
    TreeViewMarkets->setHeaderHidden(true);
    TreeViewMarkets->setUniformRowHeights(true);
    EditFilter->TakeLettersOf(*TreeViewMarkets);

    auto* right = new QWidget;
    right->setLayout(Column);
    Column->setContentsMargins({});
    Column->setSpacing(theme::Spacing);
    Column->addWidget(list, 1);
    Column->addWidget(EditFilter);
    auto* splitter = new QSplitter;
    splitter->setHandleWidth(theme::Spacing);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(TreeViewMarkets);
    splitter->addWidget(right);
    splitter->setStretchFactor(1, 1);
    splitter->setSizes({177, 1});
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->addWidget(splitter);
    setFocusProxy(EditFilter);

    connect(TreeViewMarkets, &QTreeWidget::currentItemChanged, this, [this] {
        const QSignalBlocker blocker(EditFilter);
        EditFilter->clear();
        Q_EMIT ListWanted();
    });
    connect(EditFilter, &QLineEdit::textChanged, this, &TPickerPane::ListWanted);
    connect(EditFilter, &TFilterEdit::Chosen, this, &TPickerPane::Chosen);
    connect(list, &QAbstractItemView::doubleClicked, this, &TPickerPane::Chosen);
}

}  // namespace quotetable
