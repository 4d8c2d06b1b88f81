#include "quotetable/dialogs/TitleModeChooser.h"

#include <QAction>
#include <QBoxLayout>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>

#include "dialogs/OkCancelForm.h"
#include "foundation/Dialogs.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

class TFormNewTitleMode : public dialogs::TOkCancelForm {
public:
    TFormNewTitleMode(const TPriceGlobalData& model, const TTitleModes& chosen, QWidget* parent)
        : TOkCancelForm(PriceText(cUnitNewTitleModeCaption), parent),
          model_(model),
          modes_(CollectTitleModes(model, chosen)),
          before_(chosen),
          CheckListBox1(new QListWidget),
          columns_(new QLabel) {
        CheckListBox1->setContextMenuPolicy(Qt::ActionsContextMenu);
        for (const TTitleMode& mode : modes_) {
            auto* item = new QListWidgetItem(mode.Name, CheckListBox1);
            item->setCheckState(FindTitleMode(mode.Name, chosen) >= 0 ? Qt::Checked : Qt::Unchecked);
        }
        AddCheckAction(cUnitVisibleMarketsN1Caption, Qt::Key_A, Qt::Checked);
        AddCheckAction(cUnitVisibleMarketsN2Caption, Qt::Key_C, Qt::Unchecked);
        columns_->setWordWrap(true);
        columns_->setTextFormat(Qt::PlainText);
        columns_->setMinimumHeight(3 * fontMetrics().height());
        columns_->setAlignment(Qt::AlignTop);
        Contents->addWidget(CheckListBox1, 1);
        Contents->addWidget(columns_);
        connect(CheckListBox1, &QListWidget::currentRowChanged, this, [this](int row) {
            if (row < 0) return;
            // Layout texts have "_" instead of blanks in names.
            QString captions = model_.Titles.GetTitleLayoutCaptions(modes_[size_t(row)].Layout);
            columns_->setText(captions.remove(u'_'));
        });
        connect(CheckListBox1, &QListWidget::itemChanged, this, [this] {
            isChanged_ = true;
            ButtonOk->setEnabled(!Chosen().empty());
        });
        CheckListBox1->setCurrentRow(0);
        resize(480, 420);
    }

    TTitleModes Chosen() const {
        TTitleModes modes;
        for (int row = 0; row < CheckListBox1->count(); ++row)
            if (CheckListBox1->item(row)->checkState() == Qt::Checked) modes.push_back(modes_[size_t(row)]);
        return modes;
    }

protected:
    void OkClick() override {
        const QStringList lost = NamesOfLost();
        if (lost.isEmpty() ||
            foundation::GetDialogs().AskBeforeDestroying(DeleteModesQuestion(lost.join(u','))))
            done(isChanged_ ? Accepted : Rejected);
    }

private:
    /// The unchecked layouts that the user has made or changed.
    QStringList NamesOfLost() const {
        const TTitleModes builtIn = model_.Titles.GetBuiltInTitleModes();
        const TTitleModes chosen = Chosen();
        QStringList names;
        for (const TTitleMode& mode : before_) {
            const int at = FindTitleMode(mode.Name, builtIn);
            const bool isOwn = at < 0 || builtIn[size_t(at)].Layout != mode.Layout;
            if (isOwn && FindTitleMode(mode.Name, chosen) < 0) names += mode.Name;
        }
        return names;
    }

    void AddCheckAction(EPriceText caption, Qt::Key key, Qt::CheckState state) {
        auto* action = new QAction(PriceText(caption), CheckListBox1);
        action->setShortcut(Qt::CTRL | Qt::ALT | key);
        CheckListBox1->addAction(action);
        connect(action, &QAction::triggered, this, [this, state] {
            for (int row = 0; row < CheckListBox1->count(); ++row)
                CheckListBox1->item(row)->setCheckState(state);
        });
    }

    const TPriceGlobalData& model_;
    const TTitleModes modes_;
    const TTitleModes before_;
    QListWidget* CheckListBox1;
    QLabel* columns_;
    bool isChanged_ = false;
};

}  // namespace

TTitleModes CollectTitleModes(const TPriceGlobalData& model, const TTitleModes& own) {
    TTitleModes modes = model.Titles.GetBuiltInTitleModes();
    for (TTitleMode& mode : modes) {
        const int place = FindTitleMode(mode.Name, own);
        if (place >= 0) mode = own[size_t(place)];
    }
    const auto add = [&modes](const TTitleModes& more) {
        for (const TTitleMode& mode : more)
            if (FindTitleMode(mode.Name, modes) < 0) modes.push_back(mode);
    };
    add(own);
    for (const auto& market : model.Markets().GetMarkets())
        add(market->TitleModes);
    return modes;
}

QString DeleteModesQuestion(const QString& names) {
    return QStringLiteral("你确定要删除抬头[%1]么？").arg(names);
}

bool ShowTitleModeChooser(const TPriceGlobalData& model, TTitleModes& modes, QWidget* parent) {
    TFormNewTitleMode form(model, modes, parent);
    if (form.exec() != QDialog::Accepted) return false;
    modes = form.Chosen();
    return true;
}

}  // namespace quotetable
