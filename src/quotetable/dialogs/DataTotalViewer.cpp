#include "quotetable/dialogs/DataTotalViewer.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QHeaderView>
#include <QListWidget>
#include <QPushButton>
#include <QTableWidget>

#include "controls/skin/Theme.h"
#include "dialogs/OkCancelForm.h"
#include "quotetable/model/PriceTexts.h"
#include "quotetable/model/QuoteModel.h"

namespace quotetable {

namespace theme = controls::theme;

namespace {

constexpr int ColumnIdRole = Qt::UserRole;

QString MethodText(ETotalMethod method) {
    const QString caption = TotalMethodCaption(method);
    return method == ETotalMethod::None
               ? caption
               : caption + QLatin1Char('(') + TotalMethodName(method) + QLatin1Char(')');
}

class TFormDataTotalViewer : public dialogs::TOkCancelForm {
public:
    TFormDataTotalViewer(const TPriceGlobalData& model, QWidget* parent)
        : TOkCancelForm(PriceText(cUnitPriceGridDataTotalViewerCaption), parent),
          Totals(model.Totals),
          model_(model),
          ValueListEditor1(new QTableWidget(0, 2)),
          CheckListBox1(new QListWidget) {
        BuildTable();
        BuildCheckList();
        auto* more = new QPushButton(PriceText(cUnitPriceGridDataTotalViewerButton1CaptionId));
        connect(more, &QPushButton::clicked, this, [this, more] {
            CheckListBox1->show();
            more->setEnabled(false);
        });
        Contents->addWidget(ValueListEditor1, 2);
        Contents->addWidget(CheckListBox1, 1);
        Buttons->insertWidget(0, more);
        resize(480, 420);
    }

    TColumnTotals Totals;

private:
    void BuildTable() {
        QStringList titles = PriceText(cUnitPriceGridDataTotalViewerValueListEditor1TitleCaptionsText)
                                 .split(QStringLiteral("\r\n"));
        for (QString& title : titles)
            title = title.trimmed();
        ValueListEditor1->setHorizontalHeaderLabels(titles);
        ValueListEditor1->verticalHeader()->hide();
        ValueListEditor1->verticalHeader()->setDefaultSectionSize(theme::ButtonHeight);
        ValueListEditor1->horizontalHeader()->setStretchLastSection(true);
        ValueListEditor1->setColumnWidth(0, 120);
        ValueListEditor1->setEditTriggers(QAbstractItemView::NoEditTriggers);
        ValueListEditor1->setSelectionBehavior(QAbstractItemView::SelectRows);
        ValueListEditor1->setSelectionMode(QAbstractItemView::SingleSelection);
        connect(ValueListEditor1, &QTableWidget::currentCellChanged, this,
                [this](int row, int, int oldRow) { MoveMethodBox(row, oldRow); });
        FillTable();
    }

    void FillTable() {
        const int row = ValueListEditor1->currentRow();
        ValueListEditor1->setRowCount(0);
        for (int id = 1; id < ColumnCount; ++id) {
            const QString& caption = model_.Titles.GetTitleNames()[size_t(id)];
            if (caption.isEmpty() || Totals.LastMethods[size_t(id)] == ETotalMethod::None) continue;
            const int at = ValueListEditor1->rowCount();
            ValueListEditor1->setRowCount(at + 1);
            auto* item = new QTableWidgetItem(caption);
            item->setData(ColumnIdRole, id);
            ValueListEditor1->setItem(at, 0, item);
            ValueListEditor1->setItem(at, 1, new QTableWidgetItem(MethodText(Totals.Methods[size_t(id)])));
        }
        ValueListEditor1->setCurrentCell(std::max(0, std::min(row, ValueListEditor1->rowCount() - 1)), 0);
    }

    /// Moves the combo box with the methods to the current row. The other rows only show theirs.
    void MoveMethodBox(int row, int oldRow) {
        if (row == oldRow) return;
        if (oldRow >= 0) ValueListEditor1->removeCellWidget(oldRow, 1);
        const QTableWidgetItem* item = ValueListEditor1->item(row, 0);
        if (!item) return;
        const size_t id = size_t(item->data(ColumnIdRole).toInt());
        auto* methods = new QComboBox;
        for (int method = int(ETotalMethod::None); method < TotalMethodCount; ++method)
            methods->addItem(MethodText(ETotalMethod(method)));
        methods->setCurrentIndex(int(Totals.Methods[id]) + 1);
        connect(methods, &QComboBox::currentIndexChanged, this, [this, row, id](int index) {
            Totals.Methods[id] = ETotalMethod(index - 1);
            ValueListEditor1->item(row, 1)->setText(MethodText(Totals.Methods[id]));
        });
        ValueListEditor1->setCellWidget(row, 1, methods);
    }

    void BuildCheckList() {
        CheckListBox1->hide();
        CheckListBox1->setWrapping(true);
        CheckListBox1->setFlow(QListView::LeftToRight);
        CheckListBox1->setGridSize({140, 20});
        CheckListBox1->setResizeMode(QListView::Adjust);
        for (int id = 0; id < ColumnCount; ++id) {
            const QString& caption = model_.Titles.GetTitleNames()[size_t(id)];
            if (caption.isEmpty()) continue;
            auto* item = new QListWidgetItem(caption, CheckListBox1);
            item->setData(ColumnIdRole, id);
            item->setCheckState(Totals.LastMethods[size_t(id)] == ETotalMethod::None ? Qt::Unchecked
                                                                                     : Qt::Checked);
            if (id == NameColumn) item->setFlags(Qt::NoItemFlags);
        }
        connect(CheckListBox1, &QListWidget::itemChanged, this, [this](const QListWidgetItem* item) {
            Totals.LastMethods[size_t(item->data(ColumnIdRole).toInt())] =
                item->checkState() == Qt::Checked ? ETotalMethod::Sum : ETotalMethod::None;
            FillTable();
        });
    }

    const TPriceGlobalData& model_;
    QTableWidget* ValueListEditor1;
    QListWidget* CheckListBox1;
};

}  // namespace

void ShowDataTotalViewer(TPriceGlobalData& model, QWidget* parent) {
    TFormDataTotalViewer form(model, parent);
    if (form.exec() != QDialog::Accepted) return;
    TColumnTotals totals = form.Totals;
    for (size_t id = 0; id < ColumnCount; ++id)
        if (totals.LastMethods[id] == ETotalMethod::None) totals.Methods[id] = ETotalMethod::None;
    if (totals.Methods == model.Totals.Methods && totals.LastMethods == model.Totals.LastMethods) return;
    model.Totals = totals;
    model.NotifyViewers(nullptr, TMarketHandle::None, EPriceNotice::Totals);
}

}  // namespace quotetable
