#include "editors/IndicatorCatalogue.h"

#include <QFormLayout>
#include <QHeaderView>
#include <QLineEdit>
#include <QPushButton>
#include <QTabWidget>

#include "controls/skin/Theme.h"
#include "editors/FormulaEditor.h"
#include "formula/IndicatorEntry.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"

namespace editors {

namespace theme = controls::theme;

using foundation::K;

namespace {

const QString NameAttribute = QStringLiteral("Name"), MemoAttribute = QStringLiteral("Memo"),
              CommonAttribute = QStringLiteral("DefZB");

void Tell(const char* text, const char* caption) {
    foundation::GetDialogs().ShowMessage(K(text), K(caption));
}

/// The dialog for the name and the description of a group.
class TFrmInputZBFL : public dialogs::TOkCancelForm {
public:
    TFrmInputZBFL(const QString& name, const QString& memo, QWidget* parent)
        : TOkCancelForm(QStringLiteral("指标分类"), parent),
          Name(new QLineEdit(name)),
          Memo(new QLineEdit(memo)) {
        auto* form = new QFormLayout;
        form->addRow(QStringLiteral("名称"), Name);
        form->addRow(QStringLiteral("说明"), Memo);
        Contents->addLayout(form);
        setFixedSize(320, sizeHint().height());
    }

    QLineEdit *Name, *Memo;

protected:
    void OkClick() override {
        if (!Name->text().trimmed().isEmpty()) return accept();
        Tell("StrConst377", "StrConst378");
        Name->setFocus();
    }
};

/// Puts a column of buttons beside a list.
QWidget* WithButtons(QWidget* list,
                     std::initializer_list<std::pair<const char*, std::function<void()>>> commands) {
    auto* page = new QWidget;
    auto* column = new QVBoxLayout;
    column->setSpacing(theme::Spacing);
    for (const auto& [caption, command] : commands) {
        auto* button = new QPushButton(K(caption));
        button->setMinimumSize(88, theme::ButtonHeight);
        button->setAutoDefault(false);
        QObject::connect(button, &QPushButton::clicked, page, command);
        column->addWidget(button);
    }
    column->addStretch();
    auto* row = new QHBoxLayout(page);
    row->setContentsMargins(theme::Spacing, theme::Spacing, theme::Spacing, theme::Spacing);
    row->setSpacing(theme::Margin);
    row->addWidget(list, 1);
    row->addLayout(column);
    return page;
}

}  // namespace

TFrmSelZB::TFrmSelZB(foundation::TZBManager& catalogue, datacenter::TMarketServices& services,
                     QWidget* parent)
    : TFormVSkin(parent ? parent->window() : GetMainForm()), catalogue_(catalogue), services_(services) {
    setWindowTitle(K("StrConst80"));
    btnMin->hide();
    btnNormal->hide();
    auto* tabs = new QTabWidget;
    tabs->addTab(MakeTree(), K("str66"));
    tabs->addTab(MakeCommonList(), K("str67"));
    auto* close = new QPushButton(QStringLiteral("关闭"));
    close->setMinimumSize(88, theme::ButtonHeight);
    close->setDefault(true);
    connect(close, &QPushButton::clicked, this, &QDialog::accept);
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Margin);
    column->addWidget(tabs, 1);
    column->addWidget(close, 0, Qt::AlignRight);
    resize(520, 520);
}

QWidget* TFrmSelZB::MakeTree() {
    tree_ = new TCatalogueTree(catalogue_.GetRoot(), {K("str53"), K("str68")});
    connect(tree_, &QTreeWidget::itemDoubleClicked, this, [this](QTreeWidgetItem* item) {
        if (item->parent()) ChangeIndicator(item);
    });
    tree_->setExpandsOnDoubleClick(false);
    tree_->setObjectName(QStringLiteral("all"));
    return WithButtons(tree_, {{"str69", [this] { AddGroup(); }},
                               {"str70", [this] { DeleteGroup(); }},
                               {"str71", [this] { ChangeGroup(); }},
                               {"str72", [this] { AddIndicator(); }},
                               {"str73", [this] { ChangeIndicator(tree_->currentItem()); }},
                               {"str74", [this] { SetCommon(tree_->currentItem(), true); }},
                               {"str75", [this] { DeleteIndicator(); }}});
}

QWidget* TFrmSelZB::MakeCommonList() {
    common_ = new QTreeWidget;
    common_->setHeaderLabels({K("str53"), K("StrConst860")});
    common_->setRootIsDecorated(false);
    common_->setObjectName(QStringLiteral("common"));
    common_->header()->setSectionResizeMode(0, QHeaderView::Stretch);
    common_->header()->setStretchLastSection(false);
    connect(common_, &QTreeWidget::itemDoubleClicked, this, &TFrmSelZB::ChangeIndicator);
    FillCommonList();
    return WithButtons(common_, {{"str75", [this] { SetCommon(common_->currentItem(), false); }},
                                 {"str73", [this] { ChangeIndicator(common_->currentItem()); }}});
}

void TFrmSelZB::FillCommonList() {
    common_->clear();
    for (QTreeWidgetItemIterator item(tree_); *item; ++item) {
        const QDomElement entry = TCatalogueTree::ElementOf(*item);
        if (!(*item)->parent() || !formula::ReadFlag(entry, CommonAttribute)) continue;
        auto* row = new QTreeWidgetItem(common_, {(*item)->text(0), (*item)->text(1)});
        row->setData(0, Qt::UserRole, (*item)->data(0, Qt::UserRole));
    }
}

void TFrmSelZB::SaveCatalogue() {
    QString error;
    if (!catalogue_.Save(&error)) foundation::ReportUnsaved(error);
}

bool TFrmSelZB::IsGroupNameTaken(const QString& name, const QDomElement& except) const {
    for (QDomElement group = catalogue_.GetRoot().firstChildElement(); !group.isNull();
         group = group.nextSiblingElement())
        if (group != except && TCatalogueTree::GroupName(group) == name) return true;
    return false;
}

void TFrmSelZB::AddGroup() {
    TFrmInputZBFL form({}, {}, this);
    if (form.exec() != QDialog::Accepted) return;
    const QString name = form.Name->text().trimmed();
    if (IsGroupNameTaken(name)) return Tell("StrConst839", "StrConst840");
    QDomElement root = catalogue_.GetRoot();
    QDomElement group = root.ownerDocument().createElementNS(name, QStringLiteral("ZBFL"));
    group.setAttribute(MemoAttribute, form.Memo->text());
    root.appendChild(group);
    tree_->setCurrentItem(tree_->AddGroup(group));
    SaveCatalogue();
}

void TFrmSelZB::DeleteGroup() {
    QTreeWidgetItem* item = tree_->currentItem();
    if (!item || item->parent()) return Tell("StrConst846", "StrConst842");
    if (item->childCount() > 0)
        return foundation::GetDialogs().ShowMessage(QStringLiteral("该分类中还有指标，请先删除这些指标！"),
                                                    K("StrConst842"));
    if (!foundation::GetDialogs().AskBeforeDestroying(K("StrConst841"))) return;
    catalogue_.GetRoot().removeChild(TCatalogueTree::ElementOf(item));
    delete item;
    SaveCatalogue();
}

void TFrmSelZB::ChangeGroup() {
    QTreeWidgetItem* item = tree_->currentItem();
    if (!item || item->parent()) return Tell("StrConst846", "StrConst842");
    QDomElement group = TCatalogueTree::ElementOf(item);
    TFrmInputZBFL form(item->text(0), group.attribute(MemoAttribute), this);
    if (form.exec() != QDialog::Accepted) return;
    const QString name = form.Name->text().trimmed();
    if (IsGroupNameTaken(name, group)) return Tell("StrConst839", "StrConst840");
    group.setAttribute(NameAttribute, name);
    group.setAttribute(MemoAttribute, form.Memo->text());
    item->setText(0, TCatalogueTree::GroupName(group));
    item->setText(1, form.Memo->text());
    SaveCatalogue();
}

void TFrmSelZB::AddIndicator() {
    QTreeWidgetItem* item = tree_->currentItem();
    if (!item) return Tell("StrConst846", "StrConst842");
    if (item->parent()) item = item->parent();
    QDomElement group = TCatalogueTree::ElementOf(item);
    QDomElement entry = group.ownerDocument().createElement(QStringLiteral("ZBItem"));
    group.appendChild(entry);
    const EFormulaEdit result = EditFormula(catalogue_, entry, services_, this);
    if (result == EFormulaEdit::NotSaved) group.removeChild(entry);
    if (result == EFormulaEdit::NotSaved || result == EFormulaEdit::Deleted) return;
    tree_->setCurrentItem(tree_->AddIndicator(item, entry));
}

void TFrmSelZB::ChangeIndicator(QTreeWidgetItem* item) {
    if (!item || (item->treeWidget() == tree_ && !item->parent())) return Tell("StrConst845", "StrConst842");
    const QDomElement entry = TCatalogueTree::ElementOf(item);
    const QString before = entry.attribute(NameAttribute);
    const EFormulaEdit result = EditFormula(catalogue_, entry, services_, this);
    if (result == EFormulaEdit::NotSaved) return;
    // The entry may have been opened in the list of common indicators: the tree shows it, too.
    for (QTreeWidgetItemIterator shown(tree_); *shown; ++shown) {
        if (TCatalogueTree::ElementOf(*shown) != entry) continue;
        if (result == EFormulaEdit::Deleted)
            delete *shown;
        else
            TCatalogueTree::UpdateIndicator(**shown);
        break;
    }
    FillCommonList();
    if (result == EFormulaEdit::Deleted) SaveCatalogue();
    Q_EMIT IndicatorChanged(before, entry.attribute(NameAttribute));
}

void TFrmSelZB::DeleteIndicator() {
    QTreeWidgetItem* item = tree_->currentItem();
    if (!item || !item->parent()) return Tell("StrConst856", "StrConst842");
    if (formula::ReadIndicator(TCatalogueTree::ElementOf(item)).IsSystem)
        return Tell("str122", "StrConst842");
    if (!foundation::GetDialogs().AskBeforeDestroying(K("StrConst857") + item->text(0) + K("StrConst858")))
        return;
    const QString name = item->text(0);
    TCatalogueTree::ElementOf(item->parent()).removeChild(TCatalogueTree::ElementOf(item));
    delete item;
    FillCommonList();
    SaveCatalogue();
    Q_EMIT IndicatorChanged(name, name);
}

void TFrmSelZB::SetCommon(QTreeWidgetItem* item, bool common) {
    if (!item || (item->treeWidget() == tree_ && !item->parent())) return Tell("StrConst845", "StrConst842");
    TCatalogueTree::ElementOf(item).setAttribute(CommonAttribute,
                                                 common ? QStringLiteral("True") : QStringLiteral("False"));
    FillCommonList();
    SaveCatalogue();
}

}  // namespace editors
