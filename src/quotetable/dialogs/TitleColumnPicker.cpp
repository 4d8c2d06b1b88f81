#include "quotetable/dialogs/TitleColumnPicker.h"

#include <QBoxLayout>
#include <QListWidget>
#include <QPushButton>

#include "dialogs/OkCancelForm.h"
#include "quotetable/dialogs/FilterEdit.h"
#include "quotetable/grid/PriceGrid.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

constexpr int ColumnRole = Qt::UserRole;

QString Caption(const TPriceGrid& grid, int position) {
    return position > 0
               ? FormatPriceText(cUnitSelectTitleColumnCaption,
                                 grid.Model().GetColumnCaption(grid.ColumnIdAt(position), grid.GetMarket()))
               : PriceText(cUnitSelectNewTitleColumnCaption);
}

class TFormSelectNewTitleColumn : public dialogs::TOkCancelForm {
public:
    TFormSelectNewTitleColumn(const TPriceGrid& grid, int position, QWidget* parent)
        : TOkCancelForm(Caption(grid, position), parent),
          grid_(grid),
          ListBoxTitleColumns(new QListWidget),
          Edit1(new TFilterEdit(*ListBoxTitleColumns)) {
        ListBoxTitleColumns->setWrapping(true);
        ListBoxTitleColumns->setUniformItemSizes(true);
        ListBoxTitleColumns->setGridSize({140, fontMetrics().height() + 6});
        ListBoxTitleColumns->setResizeMode(QListView::Adjust);
        Contents->addWidget(ListBoxTitleColumns, 1);
        Contents->addWidget(Edit1);
        connect(Edit1, &QLineEdit::textChanged, this, &TFormSelectNewTitleColumn::Fill);
        connect(Edit1, &TFilterEdit::Chosen, this, &QDialog::accept);
        connect(ListBoxTitleColumns, &QListWidget::itemDoubleClicked, this, &QDialog::accept);
        Fill();
        resize(620, 400);
        Edit1->setFocus();
    }

    int GetColumn() const {
        const QListWidgetItem* item = ListBoxTitleColumns->currentItem();
        return item ? item->data(ColumnRole).toInt() : -1;
    }

private:
    void Fill() {
        ListBoxTitleColumns->clear();
        for (int column = 0; column < ColumnCount; ++column) {
            const QString title = grid_.Model().GetColumnCaption(column, grid_.GetMarket());
            if (title.isEmpty() || grid_.PositionOfColumn(column) >= 0 || !Edit1->Accepts(title)) continue;
            auto* item = new QListWidgetItem(title, ListBoxTitleColumns);
            item->setData(ColumnRole, column);
        }
        ListBoxTitleColumns->setCurrentRow(0);
        ButtonOk->setEnabled(ListBoxTitleColumns->count() > 0);
    }

    const TPriceGrid& grid_;
    QListWidget* ListBoxTitleColumns;
    TFilterEdit* Edit1;
};

}  // namespace

int ShowTitleColumnPicker(const TPriceGrid& grid, int position, QWidget* parent) {
    TFormSelectNewTitleColumn form(grid, position, parent);
    return form.exec() == QDialog::Accepted ? form.GetColumn() : -1;
}

}  // namespace quotetable
