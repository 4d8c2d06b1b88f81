#include "quotetable/dialogs/CodeDisplay.h"

#include <QAction>
#include <QBoxLayout>
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>

#include <algorithm>
#include <map>

#include "controls/skin/ColorCheckBox.h"
#include "dialogs/OkCancelForm.h"
#include "foundation/Dialogs.h"
#include "quotetable/dialogs/CategoryTree.h"
#include "quotetable/dialogs/CodeChooser.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

class TFormCodeDisp : public dialogs::TOkCancelForm {
public:
    TFormCodeDisp(TPriceGlobalData& model, TMarketHandle handle, QWidget* parent)
        : TOkCancelForm(PriceText(cUCodeDispCaption), parent),
          FreshTrees(model.Reminders.KeepTreeFresh),
          model_(model),
          chooser_(new TCodeChooser(model, true)),
          TreeView_SPShow(new TCategoryTree(model.Data())),
          Label3(new QLabel),
          CheckBox_RunSPShow(new controls::TCheckBox(PriceText(cUCodeDispCheckCaption))),
          CheckBox1(new controls::TCheckBox(QStringLiteral("默认市场总是最新树形结构"))),
          Button1(new QPushButton(PriceText(cUCodeDispInitTree))) {
        BuildWindow();
        if (const TMarketInfo* market = model.Markets().Find(handle)) {
            const EPriceText folder = market->IsSector() ? cDefaultCustomMarketName : cFixedMarketNameId;
            chooser_->SetPlace({{PriceText(folder), model.Markets().GetMarketDisplayName(*market)}, {}, {}});
            LoadMarket(*market);
        }

        connect(chooser_, &TCodeChooser::NodeChanged, this, &TFormCodeDisp::NodeChanged);
        chooser_->LetCodesBeDragged();
        chooser_->AddCodeAction(PriceText(cUCodeDispSetShowMark), [this] { AddCodes(nullptr); });
        connect(TreeView_SPShow, &TCategoryTree::Dropped, this, &TFormCodeDisp::AddCodes);
        connect(CheckBox1, &QCheckBox::clicked, this, &TFormCodeDisp::KeepFresh);
        const auto edited = [this] { isEdited_ = true; };
        connect(CheckBox_RunSPShow, &QCheckBox::toggled, this, edited);
        connect(TreeView_SPShow->model(), &QAbstractItemModel::rowsInserted, this, edited);
        connect(TreeView_SPShow->model(), &QAbstractItemModel::rowsRemoved, this, edited);
    }

    /// The edited trees, as the user may edit those of several markets.
    std::map<TMarketHandle, TMarketTypeInfo> Trees;
    std::vector<int> FreshTrees;  // as `KeepTreeFresh`

    void reject() override {
        if ((!isEdited_ && Trees.empty()) ||
            foundation::GetDialogs().AskBeforeDestroying(QStringLiteral("树形结构已经修改，是否放弃修改？")))
            TOkCancelForm::reject();
    }

protected:
    void OkClick() override {
        if (!CheckBox_RunSPShow->isChecked() || TreeView_SPShow->topLevelItemCount() > 0) {
            if (CheckBox1->isChecked() && isEdited_ && !MayReplaceTree()) return;
            KeepTree();
            return accept();
        }
        foundation::GetDialogs().ShowMessage(
            QStringLiteral("扩展显示还没有分类。请先右击一个品种，点“%1”，或者取消“%2”。")
                .arg(PriceText(cUCodeDispSetShowMark), PriceText(cUCodeDispCheckCaption)));
    }

private:
    void BuildWindow() {
        CheckBox1->setToolTip(QStringLiteral("选择以后会保持处于最新状态的树形结构。"));
        auto* left = new QVBoxLayout;
        left->addWidget(Label3);
        left->addWidget(chooser_, 1);
        auto* group = new QGroupBox(PriceText(cUCodeDispGroupcaption));
        auto* right = new QVBoxLayout(group);
        right->addWidget(TreeView_SPShow, 1);
        right->addWidget(CheckBox_RunSPShow);
        auto* row = new QHBoxLayout;
        row->addLayout(left, 3);
        row->addWidget(group, 2);
        Contents->addLayout(row);

        auto* remove = new QAction(PriceText(cUCodeDispDel), TreeView_SPShow);
        remove->setShortcut(Qt::Key_Delete);
        remove->setShortcutContext(Qt::WidgetShortcut);
        connect(remove, &QAction::triggered, this, [this] { delete TreeView_SPShow->currentItem(); });
        TreeView_SPShow->addAction(remove);
        TreeView_SPShow->setContextMenuPolicy(Qt::ActionsContextMenu);
        connect(Button1, &QPushButton::clicked, this, &TFormCodeDisp::InitTree);
        Buttons->insertWidget(0, CheckBox1);
        Buttons->insertWidget(1, Button1);
        btnNormal->show();
        IgnoreEnter();
        resize(860, 500);
    }

    void LoadMarket(const TMarketInfo& market) {
        market_ = market.Handle;
        Label3->setText(PriceText(cUCodeDispChosenCode) + u' ' +
                        model_.Markets().GetMarketDisplayName(market));
        const auto edited = Trees.find(market.Handle);
        const TMarketTypeInfo& types = edited == Trees.end() ? market.Types : edited->second;
        TreeView_SPShow->SetCategories(types);
        CheckBox_RunSPShow->setChecked(types.Grouped);
        CheckBox1->setChecked(std::ranges::find(FreshTrees, market.Id) != FreshTrees.end());
        CheckBox1->setEnabled(!market.IsSector());
        Button1->setEnabled(!market.IsSector());  // a sector has no sub-markets
        isEdited_ = false;
    }

    void NodeChanged() {
        const TMarketProperty* node = chooser_->GetNode();
        if (!node || node->MarketId == AllMarkets) return;
        const TMarketInfo* market = model_.Markets().FindMarketRecord(node->MarketId, node->Name);
        if (!market || market->Handle == market_) return;
        KeepTree();
        LoadMarket(*market);
    }

    void KeepTree() {
        const TMarketInfo* market = model_.Markets().Find(market_);
        if (!market || !isEdited_) return;
        TMarketTypeInfo types = market->Types;
        TreeView_SPShow->TakeCategories(types);
        types.Grouped = CheckBox_RunSPShow->isChecked() && !types.RootMarkets.empty();
        Trees.insert_or_assign(market_, std::move(types));
    }

    void AddCodes(QTreeWidgetItem* head) {
        bool isKnown = false;
        for (const TPriceCode& code : chooser_->GetSelectedCodes()) {
            if (TreeView_SPShow->Holds(code))
                isKnown = true;
            else
                TreeView_SPShow->Add(code, head);
        }
        if (isKnown)
            foundation::GetDialogs().ShowMessage(PriceText(cUCodeDispCodeHadBeenInList),
                                                 PriceText(cUCodeDispRemark));
    }

    /// Shows newly made categories. They are made in a copy of the market, which keeps its own if the user
    /// cancels.
    void InitTree() {
        const TMarketInfo* market = model_.Markets().Find(market_);
        if (!market) return;
        TMarketInfo copy = *market;
        if (model_.Markets().RebuildCategories(copy)) TreeView_SPShow->SetCategories(copy.Types);
    }

    bool MayReplaceTree() {
        return TreeView_SPShow->topLevelItemCount() == 0 ||
               foundation::GetDialogs().AskBeforeDestroying(
                   QStringLiteral("以后每次启动都重新生成分类，现在的分类会被替换。确定么？"));
    }

    void KeepFresh(bool on) {
        const TMarketInfo* market = model_.Markets().Find(market_);
        if (!market || market->IsSector()) return;
        if (on && !MayReplaceTree()) return CheckBox1->setChecked(false);
        std::erase(FreshTrees, market->Id);
        if (on) FreshTrees.push_back(market->Id);
    }

    TPriceGlobalData& model_;
    TMarketHandle market_ = TMarketHandle::None;  // whose tree is shown
    bool isEdited_ = false;
    TCodeChooser* chooser_;
    TCategoryTree* TreeView_SPShow;
    QLabel* Label3;
    QCheckBox* CheckBox_RunSPShow;
    QCheckBox* CheckBox1;
    QPushButton* Button1;
};

}  // namespace

void ShowCodeDisplayDialog(TPriceGlobalData& model, TMarketHandle handle, QWidget* parent) {
    TFormCodeDisp form(model, handle, parent);
    if (form.exec() != QDialog::Accepted) return;
    for (auto& [edited, types] : form.Trees) {
        TMarketInfo* market = model.Markets().Find(edited);
        if (!market) continue;
        market->Types = std::move(types);
        market->Types.Modified = true;
    }
    model.Reminders.KeepTreeFresh = form.FreshTrees;
    model.SaveReminders();
    model.SaveMarketsAndNotify();
}

}  // namespace quotetable
