#include "editors/FunctionPicker.h"

#include <QBoxLayout>
#include <QSplitter>
#include <QTextEdit>
#include <QTreeWidget>

#include "foundation/TextTables.h"

namespace editors {

using foundation::K;

TFrmFuncSelect::TFrmFuncSelect(std::vector<TFunctionInfo> functions, QWidget* parent)
    : TOkCancelForm(K("str207"), parent),
      functions_(std::move(functions)),
      tree_(new QTreeWidget),
      memo_(new QTextEdit) {
    ClosesByEscape = true;
    setWindowFlag(Qt::WindowStaysOnTopHint);  // stays visible when the editor takes the focus
    tree_->setHeaderLabel(K("str108"));
    QTreeWidgetItem* category = nullptr;
    for (int i = 0; i < int(functions_.size()); ++i) {
        const TFunctionInfo& function = functions_[size_t(i)];
        if (!category || category->text(0) != function.Category)
            category = new QTreeWidgetItem(tree_, {function.Category});
        auto* item = new QTreeWidgetItem(category, {function.Name});
        item->setData(0, Qt::UserRole, i);
    }
    memo_->setReadOnly(true);
    auto* splitter = new QSplitter;
    splitter->addWidget(tree_);
    splitter->addWidget(memo_);
    splitter->setSizes({200, 300});
    Contents->addWidget(splitter);
    connect(tree_, &QTreeWidget::currentItemChanged, this, &TFrmFuncSelect::ShowSelected);
    connect(tree_, &QTreeWidget::itemDoubleClicked, this, [this] {
        if (Selected()) OkClick();
    });
    tree_->setFocus();
    resize(520, 420);
}

const TFunctionInfo* TFrmFuncSelect::Selected() const {
    const QTreeWidgetItem* item = tree_->currentItem();
    return item && item->parent() ? &functions_[item->data(0, Qt::UserRole).toUInt()] : nullptr;
}

void TFrmFuncSelect::ShowSelected() {
    const TFunctionInfo* function = Selected();
    QStringList lines;
    const auto add = [&lines](const char* label, const QString& text) {
        if (!text.isEmpty()) lines += K(label) + u'：' + text;
    };
    if (function) {
        add("str53", function->Name);
        add("StrConst860", function->Key);
        add("str108", function->Syntax);
        add("str78", function->Params);
        add("str109", function->ParamType);
        add("str110", function->Memo);
        add("str111", function->Example);
    }
    memo_->setPlainText(lines.join(QStringLiteral("\n\n")));
}

void TFrmFuncSelect::OkClick() {
    if (const TFunctionInfo* function = Selected()) Q_EMIT Chosen(function->Syntax);
    accept();
}

}  // namespace editors
