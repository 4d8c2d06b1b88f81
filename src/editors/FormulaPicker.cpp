#include "editors/FormulaPicker.h"

#include <QBoxLayout>
#include <QSplitter>
#include <QTextEdit>

#include "dialogs/OkCancelForm.h"
#include "dialogs/Warn.h"
#include "editors/CatalogueTree.h"
#include "formula/IndicatorEntry.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"

namespace editors {

using foundation::K;

namespace {

class TfrmInsertCode : public dialogs::TOkCancelForm {
public:
    std::vector<formula::TIndicatorParam> Params;

    TfrmInsertCode(const QDomElement& root, QString& text, QWidget* parent)
        : TOkCancelForm(K("str205"), parent),
          text_(text),
          tree_(new TCatalogueTree(root, {K("str214"), K("StrConst860")})),
          memo_(new QTextEdit) {
        memo_->setReadOnly(true);
        auto* splitter = new QSplitter;
        splitter->addWidget(tree_);
        splitter->addWidget(memo_);
        splitter->setSizes({240, 360});
        Contents->addWidget(splitter);
        connect(tree_, &QTreeWidget::currentItemChanged, this, [this] { memo_->setPlainText(Formula()); });
        resize(640, 460);
    }

protected:
    void OkClick() override {
        const QString formula = Formula();
        if (formula.isEmpty()) return;
        const formula::TIndicator chosen =
            formula::ReadIndicator(TCatalogueTree::ElementOf(tree_->currentItem()));
        if (chosen.IsProtected) return dialogs::Warn(QStringLiteral("这个公式已加密，不能插入"), tree_);
        if (text_.trimmed().isEmpty()) {
            text_ = tree_->currentItem()->text(0) + QStringLiteral(";\n") + formula;
        } else {
            if (!foundation::GetDialogs().AskYesNo(K("str8"), K("str9"), K("str55"), K("str56"))) return;
            text_ += u'\n' + formula;
        }
        Params = chosen.Params;
        accept();
    }

private:
    /// The selected formula; if it is protected, in its stored form.
    QString Formula() const {
        const QTreeWidgetItem* item = tree_->currentItem();
        if (!item || !item->parent()) return {};
        const QDomElement entry = TCatalogueTree::ElementOf(item);
        const formula::TIndicator indicator = formula::ReadIndicator(entry);
        return indicator.IsProtected ? entry.firstChildElement(QStringLiteral("Code")).text()
                                     : indicator.Formula;
    }

    QString& text_;
    TCatalogueTree* tree_;
    QTextEdit* memo_;
};

}  // namespace

bool InsertFormula(const QDomElement& catalogueRoot, QString& text, QWidget* parent,
                   std::vector<formula::TIndicatorParam>* params) {
    TfrmInsertCode form(catalogueRoot, text, parent);
    if (form.exec() != QDialog::Accepted) return false;
    if (params) *params = form.Params;
    return true;
}

}  // namespace editors
