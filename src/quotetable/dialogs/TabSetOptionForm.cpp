#include "quotetable/dialogs/TabSetOptionForm.h"

#include <QFormLayout>
#include <QPushButton>

#include "controls/tabs/TabSet.h"
#include "dialogs/ColorBox.h"
#include "dialogs/OkCancelForm.h"
#include "quotetable/files/GridSettings.h"
#include "quotetable/model/PriceTexts.h"
#include "quotetable/model/QuoteModel.h"

namespace quotetable {

namespace {

class TTabSetOptionForm : public dialogs::TOkCancelForm {
public:
    TTabSetOptionForm(TPriceGlobalData& model, controls::ITabSetOption& tabs, QWidget* parent)
        : TOkCancelForm(PriceText(cUnitTabSetOptionCaption), parent), model_(model), tabs_(tabs) {
        using controls::ITabSetOption;
        auto* form = new QFormLayout;
        const auto add = [&](EPriceText caption, auto get, auto set) {
            auto* box = new dialogs::TColorBox;
            connect(box, &dialogs::TColorBox::ColorChosen, this,
                    [this, set](const QColor& color) { (tabs_.*set)(color); });
            form->addRow(PriceText(caption), box);
            if (const auto* set = dynamic_cast<controls::TTabSet*>(&tabs_); set && set->GetImageStyle()) {
                box->setEnabled(false);
                box->setToolTip(QStringLiteral("当前风格的标签是图片，没有可选的颜色"));
            }
            colors_.push_back([this, box, get] { box->SetColor((tabs_.*get)()); });
        };
        add(cUnitTabSetOptionLabelaCaption, &ITabSetOption::GetBackgroundColor,
            &ITabSetOption::SetBackgroundColor);
        add(cUnitTabSetOptionLabelbCaption, &ITabSetOption::GetSelectedColor,
            &ITabSetOption::SetSelectedColor);
        add(cUnitTabSetOptionLabelcCaption, &ITabSetOption::GetUnselectedColor,
            &ITabSetOption::SetUnselectedColor);
        add(cUnitTabSetOptionLabeldCaption, &ITabSetOption::GetSelectedFontColor,
            &ITabSetOption::SetSelectedFontColor);
        PanelFont = new QPushButton;
        form->addRow(PriceText(cUnitTabSetOptionLabelFontCaption), PanelFont);
        connect(PanelFont, &QPushButton::clicked, this, [this] {
            controls::TColorFont font = tabs_.GetFont();
            if (!dialogs::AskColorFont(font, this)) return;
            tabs_.SetFont(font);
            Show();
        });
        Contents->addLayout(form);

        auto* restore = new QPushButton(PriceText(cUnitGridOptionButton1Caption));
        auto* save = new QPushButton(PriceText(cUnitGridOptionButton2Caption));
        connect(restore, &QPushButton::clicked, this, [this] {
            LoadTabSetOptions(platform::TIniFile(model_.GetSettingsFile()), tabs_);
            Show();
        });
        connect(save, &QPushButton::clicked, this, [this] {
            model_.SaveDefaults([this](platform::TIniFile& file) { SaveTabSetOptions(file, tabs_); });
        });
        Buttons->insertWidget(0, restore);
        Buttons->insertWidget(1, save);
        ButtonOk->hide();
        ButtonCancel->setText(PriceText(cUnitGridOptionButtonCancelId));
        Show();
        resize(480, sizeHint().height());
    }

private:
    void Show() {
        for (const auto& show : colors_)
            show();
        QFont font = tabs_.GetFont().Font;
        PanelFont->setText(font.family() + QStringLiteral(" %1").arg(font.pointSizeF()));
        font.setPointSizeF(PanelFont->font().pointSizeF());
        PanelFont->setFont(font);
    }

    TPriceGlobalData& model_;
    controls::ITabSetOption& tabs_;
    std::vector<std::function<void()>> colors_;
    QPushButton* PanelFont;
};

}  // namespace

void ShowTabSetOptionForm(TPriceGlobalData& model, controls::ITabSetOption& tabs, QWidget* parent) {
    TTabSetOptionForm(model, tabs, parent).exec();
}

}  // namespace quotetable
