#include "editors/IndicatorSettings.h"

#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QScrollArea>
#include <QSignalBlocker>
#include <QTabWidget>
#include <QTextEdit>

#include "controls/Colors.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "controls/WholeNumberBox.h"
#include "dialogs/ColorBox.h"
#include "dialogs/Warn.h"
#include "formula/ParseScript.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"

namespace editors {

namespace theme = controls::theme;

using formula::TLineLook;
using foundation::K;

namespace {

constexpr std::pair<int, const char*> LineTypes[]{
    {formula::LineTypeLine, "str17"},       {formula::LineTypeVolumeStick, "str18"},
    {formula::LineTypeColorStick, "str19"}, {formula::LineTypeLineStick, "str20"},
    {formula::LineTypeDashed, "str21"},     {formula::LineTypeDots, "str22"},
    {formula::LineTypeKLine, "str14"},      {formula::LineTypeBarKLine, "str23"}};

bool IsPlain(int type) {
    return type >= formula::LineTypeLine && type <= formula::LineTypeDots;
}
bool IsKLine(int type) {
    return type == formula::LineTypeKLine || type == formula::LineTypeBarKLine;
}

int TypeWithoutScale(const TLineLook& look) {
    return look.Type % formula::SecondScale;
}

int IntOr(const QString& text, int fallback) {
    bool isNumber = false;
    const double value = text.trimmed().toDouble(&isNumber);
    return isNumber ? qRound(value) : fallback;
}

}  // namespace

/// The field for a parameter. When it loses the focus, the previous number replaces a text that is no number
/// within the limits. The field remembers this text and shows it again when it gets the focus, so that the
/// dialog can refuse it instead of taking a number that the user has replaced.
class TParamBox : public controls::TWholeNumberBox {
public:
    explicit TParamBox(QLabel& caption) : caption_(caption) {
        connect(lineEdit(), &QLineEdit::textEdited, this, &TParamBox::Check);
    }
    bool Fits() const { return !refused_; }
    void stepBy(int steps) override {
        TWholeNumberBox::stepBy(steps);
        Check(text());
    }

protected:
    void focusInEvent(QFocusEvent* event) override {
        TWholeNumberBox::focusInEvent(event);
        if (!refused_) return;
        lineEdit()->setText(*refused_);
        selectAll();
    }

private:
    void Check(QString text) {
        int position = 0;
        const bool fits = validate(text, position) == QValidator::Acceptable;
        refused_ = fits ? std::nullopt : std::optional(text);
        caption_.setStyleSheet(fits ? QString() : QStringLiteral("color: ") + theme::ErrorText.name());
    }

    QLabel& caption_;
    std::optional<QString> refused_;
};

TFrmNewParseSet::TFrmNewParseSet(foundation::TZBManager& catalogue, const QString& name, QWidget* parent)
    : TFormVSkin(parent ? parent->window() : GetMainForm()),
      catalogue_(catalogue),
      entry_(catalogue.FindByName(name)),
      original_(entry_.cloneNode()) {
    btnMin->hide();
    btnNormal->hide();
    Read();
    setWindowTitle(indicator_.Name + K("StrConst930"));
    MakeControls();
    ListLines();
    connect(list_, &QListWidget::currentRowChanged, this, &TFrmNewParseSet::ShowLine);
    connect(list_, &QListWidget::itemChanged, this, [this](const QListWidgetItem* item) {
        lines_[size_t(list_->row(item))].Visible = item->checkState() == Qt::Checked;
        SetChanged(true);
    });
    list_->setCurrentRow(0);
    ShowLine();
    resize(460, 420);
}

void TFrmNewParseSet::Read() {
    indicator_ = formula::ReadIndicator(entry_);
    places_.clear();
    lines_.clear();
    formula::TParseScript script;
    script.ResetIfChanged(indicator_.Formula);
    if (!script.Compile(indicator_.Formula, formula::NumberParams(indicator_),
                        formula::SeriesParams(indicator_)) ||
        !script.Execute())
        return;
    places_ = script.GetLookPlaces();
    for (int i = 0; i < script.GetOutputCount(); ++i) {
        const formula::IOutputLine& output = *script.GetOutputLine(i);
        TLine line{output.GetName(), output.GetDisplayName(), {}, {}, true};
        line.Loaded = {output.GetColor(), output.GetLineType(), output.GetLineWidth()};
        line.Look = line.Loaded;
        line.Visible = !IsPlain(TypeWithoutScale(line.Look)) || formula::IsLineVisible(entry_, line.Title);
        lines_.push_back(line);
    }
}

void TFrmNewParseSet::ListLines() {
    const QSignalBlocker blocker(list_);
    const int row = list_->currentRow();
    list_->clear();
    for (const TLine& line : lines_) {
        auto* item = new QListWidgetItem(line.Title, list_);
        item->setCheckState(line.Visible ? Qt::Checked : Qt::Unchecked);
        // Candles and drawings can't be hidden, as they belong to their indicator.
        if (!IsPlain(TypeWithoutScale(line.Look))) item->setFlags(item->flags() & ~Qt::ItemIsUserCheckable);
    }
    list_->setCurrentRow(std::min(row, list_->count() - 1));
}

QColor TFrmNewParseSet::ColorOf(const TLine& shown) const {
    if (shown.Look.Color >= 0) return controls::ColorFromRef(quint32(shown.Look.Color));
    const auto before = std::count_if(lines_.data(), &shown, [](const TLine& l) { return l.Look.Color < 0; });
    return controls::ColorFromRef(quint32(formula::AutomaticColor(size_t(before))));
}

void TFrmNewParseSet::MakeControls() {
    auto* memo = new QTextEdit(indicator_.Memo.toHtmlEscaped());
    memo->setReadOnly(true);
    memo->setFixedHeight(64);
    auto* tabs = new QTabWidget;
    tabs->addTab(MakeParams(), K("str78"));
    tabs->addTab(MakeLines(), K("str196"));

    apply_ = new QPushButton(K("str201"));
    save_ = new QPushButton(K("str200"));
    connect(apply_, &QPushButton::clicked, this, &TFrmNewParseSet::Apply);
    connect(save_, &QPushButton::clicked, this, &TFrmNewParseSet::Save);
    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(theme::Spacing);
    buttons->addStretch();
    for (QPushButton* button : {save_, apply_}) {
        button->setMinimumSize(88, theme::ButtonHeight);
        buttons->addWidget(button);
    }
    apply_->setEnabled(false);

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    column->addWidget(memo);
    column->addWidget(tabs, 1);
    column->addLayout(buttons);
}

QWidget* TFrmNewParseSet::MakeParams() {
    auto* page = new QWidget;
    auto* form = new QFormLayout(page);
    form->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    form->setSpacing(theme::Spacing);
    form->addRow(new QLabel(K("str183")));
    for (const formula::TIndicatorParam& param : indicator_.Params) {
        if (param.Name.trimmed().isEmpty() || formula::ParamKindOf(param.Kind) != formula::EParamKind::Number)
            continue;
        auto* name = new QLabel;
        auto* value = new TParamBox(*name);
        // The present value remains possible, even if it is outside the limits.
        const int present = IntOr(param.Value, 1);
        value->setRange(std::min(IntOr(param.Min, 1), present), std::max(IntOr(param.Max, 100), present));
        value->setValue(present);
        value->setFixedWidth(88);
        value->setObjectName(param.Name);
        connect(value, &QSpinBox::valueChanged, this, [this] { SetChanged(true); });
        // A pasted number outside the limits doesn't change the value, but has to be refused too.
        connect(value->findChild<QLineEdit*>(), &QLineEdit::textEdited, this, [=, this] {
            if (!value->Fits()) SetChanged(true);
        });
        const QString range = QStringLiteral("  (%1--%2)").arg(value->minimum()).arg(value->maximum());
        name->setText((param.Alias.isEmpty() ? param.Name.trimmed() : param.Alias) + range);
        auto* row = new QHBoxLayout;
        row->addWidget(value);
        row->addWidget(name, 1);
        form->addRow(row);
        params_.push_back({param.Name, value});
    }
    auto* scroll = new QScrollArea;
    scroll->setFrameShape(QFrame::NoFrame);
    scroll->setWidgetResizable(true);
    scroll->setWidget(page);
    return scroll;
}

QWidget* TFrmNewParseSet::MakeLines() {
    list_ = new QListWidget;
    color_ = new dialogs::TColorBox;
    type_ = new QComboBox;
    rightAxis_ = new controls::TCheckBox(K("str198"));
    width_ = new controls::TWholeNumberBox;
    width_->setRange(1, 10);
    const auto change = [this](auto set) {
        return [this, set](auto value) {
            if (!Current()) return;
            TLineLook look = Current()->Look;
            set(look, value);
            ChangeLook(look);
        };
    };
    connect(color_, &dialogs::TColorBox::ColorChosen, this, change([](TLineLook& look, const QColor& color) {
                look.Color = int(controls::ColorToRef(color));
            }));
    connect(type_, &QComboBox::activated, this, change([this](TLineLook& look, int index) {
                look.Type += type_->itemData(index).toInt() - TypeWithoutScale(look);
            }));
    connect(rightAxis_, &QCheckBox::clicked, this, change([](TLineLook& look, bool isOn) {
                look.Type = TypeWithoutScale(look) + (isOn ? int(formula::SecondScale) : 0);
            }));
    connect(width_, &QSpinBox::valueChanged, this,
            change([](TLineLook& look, int value) { look.Width = value; }));

    auto* form = new QFormLayout;
    form->setSpacing(theme::Margin);
    form->addRow(K("str196"), color_);
    form->addRow(K("str197"), type_);
    form->addRow(K("str199"), width_);
    form->addRow(rightAxis_);
    auto* page = new QWidget;
    auto* row = new QHBoxLayout(page);
    row->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    row->setSpacing(theme::Margin);
    row->addWidget(list_, 1);
    row->addLayout(form, 1);
    return page;
}

TFrmNewParseSet::TLine* TFrmNewParseSet::Current() {
    const int row = list_->currentRow();
    return row >= 0 ? &lines_[size_t(row)] : nullptr;
}

void TFrmNewParseSet::ShowLine() {
    const TLine* line = Current();
    const int type = line ? TypeWithoutScale(line->Look) : 0;
    for (QWidget* control : std::initializer_list<QWidget*>{color_, rightAxis_, width_})
        control->setEnabled(IsPlain(type));
    type_->setEnabled(IsPlain(type) || IsKLine(type));
    if (!line) return;
    const QSignalBlocker width(width_);
    color_->SetColor(ColorOf(*line));
    width_->setValue(line->Look.Width);
    rightAxis_->setChecked(line->Look.Type >= formula::SecondScale);
    type_->clear();
    const auto places = std::ranges::find(places_, line->Name, &formula::TLookPlaces::Line);
    const bool isCall = places != places_.end() && places->IsCall;
    for (const auto& [kind, caption] : LineTypes) {
        // Only a call of `drawline` can make a dashed line: there is no attribute for one.
        if (kind == formula::LineTypeDashed && !isCall) continue;
        if ((IsPlain(type) && IsPlain(kind)) || (IsKLine(type) && IsKLine(kind)))
            type_->addItem(K(caption), kind);
    }
    type_->setCurrentIndex(type_->findData(type));
}

void TFrmNewParseSet::ChangeLook(const TLineLook& look) {
    if (look == Current()->Look) return;
    Current()->Look = look;
    SetChanged(true);
}

void TFrmNewParseSet::SetChanged(bool changed) {
    isChanged_ = changed;
    apply_->setEnabled(changed);
}

void TFrmNewParseSet::SelectLine(const QString& name) {
    const QList<QListWidgetItem*> found = list_->findItems(name, Qt::MatchFixedString);
    if (found.isEmpty()) return;
    list_->setCurrentItem(found.front());
    findChild<QTabWidget*>()->setCurrentIndex(1);
}

bool TFrmNewParseSet::Apply() {
    const auto wrong =
        std::ranges::find_if(params_, [](const TParam& param) { return !param.Value->Fits(); });
    if (wrong != params_.end()) {
        const TParamBox& box = *wrong->Value;
        findChild<QTabWidget*>()->setCurrentIndex(0);
        dialogs::Warn(QStringLiteral("请输入 %1 到 %2 的整数").arg(box.minimum()).arg(box.maximum()),
                      wrong->Value);
        return false;
    }
    std::vector<formula::TLookChange> changes;
    QStringList hidden;
    for (const TLine& line : lines_) {
        changes.push_back({line.Name, line.Loaded, line.Look});
        if (!line.Visible) hidden += line.Name;
    }
    const QString text = formula::ChangeLooks(indicator_.Formula, places_, changes);
    if (text != indicator_.Formula) {
        indicator_.Formula = text;
        formula::WriteFormula(entry_, indicator_);
    }
    for (QDomElement param = entry_.firstChildElement(QStringLiteral("Param")); !param.isNull();
         param = param.nextSiblingElement(QStringLiteral("Param")))
        for (const TParam& edited : params_)
            if (edited.Name == param.attribute(QStringLiteral("name")) &&
                edited.Value->value() != IntOr(param.attribute(QStringLiteral("val")), 1))
                param.setAttribute(QStringLiteral("val"), edited.Value->value());

    Read();  // the places in the formula have moved, and titles depend on the parameters
    for (TLine& line : lines_) {
        line.Visible = !hidden.contains(line.Name);
        formula::SetLineVisible(entry_, line.Title, line.Visible);
    }
    ListLines();
    ShowLine();
    SetChanged(false);
    Publish();
    return true;
}

void TFrmNewParseSet::Publish() {
    QString error;
    if (!catalogue_.Save(&error)) foundation::ReportUnsaved(error);
    Q_EMIT Applied(indicator_.Name);
}

void TFrmNewParseSet::Save() {
    if (isChanged_ && !Apply()) return;
    accept();
}

void TFrmNewParseSet::reject() {
    if (!isChanged_) return TFormVSkin::reject();
    if (!foundation::GetDialogs().AskBeforeDestroying(QStringLiteral("是否放弃修改并恢复默认值？"))) return;
    while (!entry_.firstChild().isNull())
        entry_.removeChild(entry_.firstChild());
    for (QDomNode child = original_.firstChild(); !child.isNull(); child = original_.firstChild())
        entry_.appendChild(child);
    Publish();
    TFormVSkin::reject();
}

}  // namespace editors
