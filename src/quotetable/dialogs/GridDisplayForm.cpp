#include "quotetable/dialogs/GridDisplayForm.h"

#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>
#include <QScopedValueRollback>
#include <QTabWidget>

#include "controls/skin/ColorCheckBox.h"
#include "controls/WholeNumberBox.h"
#include "dialogs/ColorBox.h"
#include "dialogs/OkCancelForm.h"
#include "foundation/Dialogs.h"
#include "quotetable/dialogs/CellPreview.h"
#include "quotetable/grid/PriceGrid.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

using controls::TCellMargin;
using TDisplay = controls::TGridDisplayOptions;

constexpr std::array<bool TDisplay::*, 4> EffectSwitches{
    &TDisplay::DoubleBuffer, &TDisplay::AutoGrowGridColumnWidth, &TDisplay::GDIPlusEnabled,
    &TDisplay::GDIAntiAliasEnabled};

/// A choice between speed and appearance, with the switches that it sets.
struct TPreset {
    int Model;
    EPriceText Caption;
    std::array<bool, EffectSwitches.size()> Switches;
};
constexpr int CustomModel = 50;  // the user sets the switches
constexpr TPreset Presets[]{
    {10, cUnitGridOptionHighefficiency, {false, false, false, false}},
    {20, cUnitGridOptionNormall, {true, true, false, false}},
    {30, cUnitGridOptionHigheffect, {true, true, true, false}},
    {40, cUnitGridOptionHighestEffect, {true, true, true, true}},
    {CustomModel, cUnitGridOptioncustom, {}},
};

/// The choice that fits the present switches, which may also have come from the default settings.
int GetModel(const TGridSettings& settings) {
    const auto fits = [&settings](const TPreset& preset) {
        for (size_t i = 0; i < EffectSwitches.size(); ++i)
            if (settings.Display.*EffectSwitches[i] != preset.Switches[i]) return false;
        return true;
    };
    if (settings.PictureModel == CustomModel) return CustomModel;
    const TPreset* const end = std::end(Presets) - 1;
    const TPreset* const found = std::find_if(std::begin(Presets), end, fits);
    return found == end ? CustomModel : found->Model;
}

class TGridDisplayPropertyForm : public dialogs::TOkCancelForm {
public:
    explicit TGridDisplayPropertyForm(TPriceGrid& grid)
        : TOkCancelForm(PriceText(cUnitGridOptionCaption), &grid), grid_(grid) {
        static int lastPage = 0;
        auto* pages = new QTabWidget;
        pages->addTab(BuildBasicPage(), PriceText(cUnitGridOptionTabSheet1Caption));
        pages->addTab(BuildCellPage(), PriceText(cUnitGridOptionTabSheet2Caption));
        pages->setCurrentIndex(lastPage);
        connect(pages, &QTabWidget::currentChanged, this, [](int page) { lastPage = page; });
        Contents->addWidget(pages);
        BuildButtons();
        IgnoreEnter();
        Show();
        resize(520, sizeHint().height());
    }

private:
    QWidget* BuildBasicPage() {
        auto* page = new QWidget;
        auto* form = new QFormLayout(page);
        AddColor(*form, cUnitGridOptionLabelaCaption, &TDisplay::BackGroundColor);
        AddColor(*form, cUnitGridOptionLabeldCaption, &TDisplay::FixedColor);
        AddColor(*form, cUnitGridOptionLabelfCaption, &TDisplay::SelectedColor);
        AddColor(*form, cUnitGridOptionLabeleCaption, &TDisplay::NewPriceColor);
        AddColor(*form, cUnitGridOptionLabelUCaption, &TDisplay::TitleLineColor);
        form->addRow(PriceText(cUnitGridOptionLabeliCaption),
                     MakeFontButton(TCellPreview::Title, &TDisplay::FixedFont));
        form->addRow(PriceText(cUnitGridOptionLabeljCaption),
                     MakeFontButton(TCellPreview::Price, &TDisplay::PriceFont));
        auto* rowEffect = new QComboBox;
        rowEffect->addItem(QStringLiteral("默认"));
        rowEffect->setEnabled(false);
        form->addRow(PriceText(cUnitGridOptionLabelkCaption), rowEffect);
        form->addRow(MakeSwitch(cUnitGridOptionCheckBox5Caption, &TDisplay::DecimalNeedUnderLine));
        auto* twoNames = new controls::TCheckBox(PriceText(cUnitGridOptionChangeNameTextModel));
        connect(twoNames, &QCheckBox::toggled, this,
                [this](bool on) { Change([on](TGridSettings& to) { to.IsMarNameModelTow = on; }); });
        show_.push_back(
            [twoNames](const TGridSettings& from) { twoNames->setChecked(from.IsMarNameModelTow); });
        form->addRow(twoNames);
        form->addRow(MakePresets());
        return page;
    }

    QWidget* BuildCellPage() {
        auto* page = new QWidget;
        auto* form = new QFormLayout(page);
        AddColor(*form, cUnitGridOptionLabelbCaption, &TDisplay::GridLineColor);
        auto* lines = new QComboBox;
        lines->addItems(PriceText(cUnitGridOptionComboBox1Text).split(QStringLiteral("\r\n")));
        connect(lines, &QComboBox::currentIndexChanged, this, [this](int index) {
            Change([index](TGridSettings& to) { to.Display.GridLineType = index; });
        });
        show_.push_back(
            [lines](const TGridSettings& from) { lines->setCurrentIndex(from.Display.GridLineType); });
        form->addRow(PriceText(cUnitGridOptionLabelhCaption), lines);
        AddMargin(*form, cUnitGridOptionLabelOCaption, &TCellMargin::Left);
        AddMargin(*form, cUnitGridOptionLabelPCaption, &TCellMargin::Right);
        AddMargin(*form, cUnitGridOptionLabelQCaption, &TCellMargin::Top);
        AddMargin(*form, cUnitGridOptionLabelRCaption, &TCellMargin::Bottom);
        AddMargin(*form, cUnitGridOptionLabelSCaption, &TCellMargin::SignAdjustment);
        AddMargin(*form, cUnitGridOptionLabelTCaption, &TCellMargin::BlankWidth);
        return page;
    }

    void AddColor(QFormLayout& form, EPriceText caption, QColor TDisplay::*option) {
        auto* box = new dialogs::TColorBox;
        connect(box, &dialogs::TColorBox::ColorChosen, this, [this, option](const QColor& color) {
            Change([&](TGridSettings& to) { to.Display.*option = color; });
        });
        show_.push_back([box, option](const TGridSettings& from) { box->SetColor(from.Display.*option); });
        form.addRow(PriceText(caption), box);
    }

    QWidget* MakeFontButton(TCellPreview::TKind kind, controls::TColorFont TDisplay::*option) {
        auto* preview = new TCellPreview(kind);
        connect(preview, &QAbstractButton::clicked, this, [this, kind, option] {
            controls::TColorFont font = grid_.DisplayOptions().*option;
            // The colour of a price isn't for the user to choose: it shows whether the price has risen or
            // fallen.
            if (!dialogs::AskColorFont(font, this, kind == TCellPreview::Title)) return;
            Change([&](TGridSettings& to) {
                to.Display.*option = font;
                if (kind == TCellPreview::Title) to.isDefaultFont = false;
            });
        });
        show_.push_back([preview](const TGridSettings& from) { preview->SetOptions(from.Display); });
        return preview;
    }

    QWidget* MakeSwitch(EPriceText caption, bool TDisplay::*option) {
        auto* box = new controls::TCheckBox(PriceText(caption));
        connect(box, &QCheckBox::toggled, this,
                [this, option](bool on) { Change([&](TGridSettings& to) { to.Display.*option = on; }); });
        show_.push_back([box, option](const TGridSettings& from) { box->setChecked(from.Display.*option); });
        return box;
    }

    void AddMargin(QFormLayout& form, EPriceText caption, int TCellMargin::*side) {
        auto* box = new controls::TWholeNumberBox;
        box->setRange(-99, 99);
        connect(box, &QSpinBox::valueChanged, this, [this, side](int pixels) {
            Change([&](TGridSettings& to) { to.Display.CellMargin.*side = pixels; });
        });
        show_.push_back(
            [box, side](const TGridSettings& from) { box->setValue(from.Display.CellMargin.*side); });
        form.addRow(PriceText(caption), box);
    }

    QWidget* MakePresets() {
        auto* group = new QGroupBox(PriceText(cUnitGridOptionGrpConst));
        auto* column = new QVBoxLayout(group);
        auto* row = new QHBoxLayout;
        column->addLayout(row);
        for (const TPreset& preset : Presets) {
            auto* button = new QRadioButton(PriceText(preset.Caption));
            connect(button, &QRadioButton::clicked, this, [this, &preset] {
                Change([&](TGridSettings& to) {
                    to.PictureModel = preset.Model;
                    for (size_t i = 0; preset.Model != CustomModel && i < EffectSwitches.size(); ++i)
                        to.Display.*EffectSwitches[i] = preset.Switches[i];
                });
            });
            show_.push_back([button, &preset](const TGridSettings& from) {
                button->setChecked(GetModel(from) == preset.Model);
            });
            row->addWidget(button);
        }

        auto* own = new QWidget;
        auto* switches = new QVBoxLayout(own);
        switches->setContentsMargins({});
        switches->addWidget(MakeSwitch(cUnitGridOptionCheckBox6Caption, &TDisplay::DoubleBuffer));
        switches->addWidget(MakeSwitch(cUnitGridOptionCheckBox3Caption, &TDisplay::AutoGrowGridColumnWidth));
        switches->addWidget(MakeSwitch(cUnitGridOptionCheckBox2Caption, &TDisplay::GDIPlusEnabled));
        QWidget* sharp = MakeSwitch(cUnitGridOptionCheckBox4Caption, &TDisplay::GDIAntiAliasEnabled);
        switches->addWidget(sharp);
        column->addWidget(own);
        show_.push_back([own, sharp](const TGridSettings& from) {
            own->setEnabled(GetModel(from) == CustomModel);
            sharp->setEnabled(from.Display.GDIPlusEnabled);
        });
        return group;
    }

    void BuildButtons() {
        auto* restore = new QPushButton(PriceText(cUnitGridOptionButton1Caption));
        auto* save = new QPushButton(PriceText(cUnitGridOptionButton2Caption));
        connect(restore, &QPushButton::clicked, this, [this] {
            if (!AskToLoadDefaultLook()) return;
            Change([this](TGridSettings& to) {
                LoadGridOptions(platform::TIniFile(grid_.Model().GetSettingsFile()), to);
                // The file doesn't have these settings.
                to.IsMarNameModelTow = false;
                to.PictureModel = TGridSettings().PictureModel;
            });
        });
        connect(save, &QPushButton::clicked, this, [this] {
            grid_.Model().SaveDefaults(
                [this](platform::TIniFile& file) { SaveGridOptions(file, grid_.GetSettings()); });
        });
        Buttons->insertWidget(0, restore);
        Buttons->insertWidget(1, save);
        ButtonOk->hide();
        ButtonCancel->setText(PriceText(cUnitGridOptionButtonCancelId));
    }

    template <typename TEdit>
    void Change(const TEdit& edit) {
        if (isShowing_) return;
        TGridSettings settings = grid_.GetSettings();
        settings.PictureModel = GetModel(settings);
        edit(settings);
        grid_.SetSettings(settings);
        Show();
    }

    /// Updates all controls from the grid's settings.
    void Show() {
        const QScopedValueRollback showing(isShowing_, true);
        const TGridSettings settings = grid_.GetSettings();
        for (const auto& show : show_)
            show(settings);
    }

    TPriceGrid& grid_;
    std::vector<std::function<void(const TGridSettings&)>> show_;
    bool isShowing_ = false;
};

}  // namespace

bool AskToLoadDefaultLook() {
    return foundation::GetDialogs().AskBeforeDestroying(
        QStringLiteral("现在的颜色、字体和其它设置会被替换。确定么？"));
}

void ShowGridDisplayPropertyForm(TPriceGrid& grid) {
    TGridDisplayPropertyForm(grid).exec();
}

}  // namespace quotetable
