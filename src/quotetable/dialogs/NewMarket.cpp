#include "quotetable/dialogs/NewMarket.h"

#include <QAction>
#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

#include "dialogs/OkCancelForm.h"
#include "foundation/Dialogs.h"
#include "quotetable/dialogs/InputQuery.h"
#include "quotetable/dialogs/TitleModeChooser.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

class TFormNewMarket : public dialogs::TOkCancelForm {
public:
    TFormNewMarket(TPriceGlobalData& model, QWidget* parent)
        : TOkCancelForm(PriceText(cUnitPriceNewMarketCaption), parent),
          model_(model),
          modes_(CollectTitleModes(model, {})),
          CheckListBox1(new QListWidget),
          Edit1(new QLineEdit(model.Markets().NewSectorName())) {
        CheckListBox1->setSelectionMode(QAbstractItemView::MultiSelection);
        for (const TTitleMode& mode : modes_)
            CheckListBox1->addItem(mode.Name);
        CheckListBox1->setCurrentRow(0);
        CheckListBox1->setContextMenuPolicy(Qt::ActionsContextMenu);
        const auto add = [this](EPriceText caption, auto run) {
            auto* action = new QAction(PriceText(caption), CheckListBox1);
            connect(action, &QAction::triggered, CheckListBox1, run);
            CheckListBox1->addAction(action);
        };
        add(cUnitVisibleMarketsN1Caption, &QListWidget::selectAll);
        add(cUnitVisibleMarketsN2Caption, &QListWidget::clearSelection);
        RefuseListMarks(*Edit1);
        Edit1->selectAll();
        Contents->addWidget(CheckListBox1, 1);
        auto* row = new QHBoxLayout;
        row->addWidget(new QLabel(PriceText(cUnitPriceNewMarketPanel1Caption)));
        row->addWidget(Edit1, 1);
        Contents->addLayout(row);
        connect(Edit1, &QLineEdit::textChanged, this, &TFormNewMarket::EnableOk);
        connect(CheckListBox1, &QListWidget::itemSelectionChanged, this, &TFormNewMarket::EnableOk);
        resize(480, 320);
        Edit1->setFocus();
    }

    TMarketHandle Added = TMarketHandle::None;

protected:
    void OkClick() override {
        TTitleModes modes;
        for (int row = 0; row < CheckListBox1->count(); ++row)
            if (CheckListBox1->item(row)->isSelected()) modes.push_back(modes_[size_t(row)]);
        QString error = PriceText(cErrorMarketNameIsNull);
        const TMarketInfo* added = Edit1->text().trimmed().isEmpty()
                                       ? nullptr
                                       : model_.Markets().AddSector(Edit1->text(), modes, &error);
        if (added) {
            Added = added->Handle;
            accept();
            return;
        }
        foundation::GetDialogs().ShowMessage(error);
        Edit1->selectAll();
        Edit1->setFocus();
    }

private:
    void EnableOk() {
        ButtonOk->setEnabled(!Edit1->text().isEmpty() && !CheckListBox1->selectedItems().isEmpty());
    }

    TPriceGlobalData& model_;
    const TTitleModes modes_;
    QListWidget* CheckListBox1;
    QLineEdit* Edit1;
};

}  // namespace

TMarketHandle ShowNewMarketDialog(TPriceGlobalData& model, QWidget* parent) {
    TFormNewMarket form(model, parent);
    form.exec();
    return form.Added;
}

}  // namespace quotetable
