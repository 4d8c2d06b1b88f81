#include "dialogs/ColorBox.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QColorDialog>
#include <QFontDialog>
#include <QKeyEvent>
#include <QLabel>

#include "dialogs/OkCancelForm.h"

namespace dialogs {

namespace {

struct TNamedColor {
    const char* Name;
    QRgb Color;
};
constexpr TNamedColor NamedColors[]{
    {"黑色", 0x000000}, {"褐红", 0x800000}, {"绿色", 0x008000}, {"橄榄", 0x808000}, {"藏青", 0x000080},
    {"紫色", 0x800080}, {"青色", 0x008080}, {"灰色", 0x808080}, {"银色", 0xC0C0C0}, {"红色", 0xFF0000},
    {"亮绿", 0x00FF00}, {"黄色", 0xFFFF00}, {"蓝色", 0x0000FF}, {"紫红", 0xFF00FF}, {"水绿", 0x00FFFF},
    {"白色", 0xFFFFFF}, {"浅绿", 0xC0DCC0}, {"天蓝", 0xA6CAF0}, {"奶油", 0xFFFBF0}, {"中灰", 0xA0A0A4},
};

}  // namespace

TColorBox::TColorBox(QWidget* parent) : QComboBox(parent) {
    setIconSize({24, 12});
    for (const TNamedColor& named : NamedColors)
        AddColor(count(), QString::fromUtf8(named.Name), QColor(named.Color));
    addItem(QStringLiteral("自定义..."));
    connect(this, &QComboBox::activated, this, &TColorBox::Activate);
    SetColor(Qt::black);
}

void TColorBox::AddColor(int index, const QString& name, const QColor& color) {
    QPixmap swatch(iconSize());
    swatch.fill(color);
    insertItem(index, swatch, name, color);
}

QColor TColorBox::GetColor() const {
    return color_;
}

void TColorBox::SetColor(const QColor& color) {
    color_ = QColor(color.rgb());
    int index = findData(color_);
    if (index < 0) {
        index = count() - 1;
        AddColor(index, color_.name().toUpper(), color_);
    }
    setCurrentIndex(index);
}

void TColorBox::Activate(int index) {
    QColor color = itemData(index).value<QColor>();
    if (index == count() - 1) color = QColorDialog::getColor(color_, window());
    if (!color.isValid()) color = color_;
    const bool isNew = color != color_;
    SetColor(color);
    if (isNew) Q_EMIT ColorChosen(color);
}

bool AskColorFont(controls::TColorFont& font, QWidget* parent, bool withEffects) {
    /// A font dialog inside another window, to which it leaves Enter and Escape.
    class TFonts : public QFontDialog {
    public:
        using QFontDialog::QFontDialog;

    protected:
        void keyPressEvent(QKeyEvent* event) override { event->ignore(); }
    };
    class TFormColorFont : public TOkCancelForm {
    public:
        TFormColorFont(const controls::TColorFont& font, QWidget* parent, bool withEffects)
            : TOkCancelForm(QStringLiteral("字体"), parent),
              Fonts(new TFonts(font.Font)),
              Color(new TColorBox) {
            Fonts->setWindowFlags(Qt::Widget);
            Fonts->setSizeGripEnabled(false);
            Fonts->setOptions(QFontDialog::NoButtons | QFontDialog::DontUseNativeDialog);
            connect(Fonts, &QDialog::accepted, this, &QDialog::accept);  // by Enter in its lists
            Color->SetColor(font.Color);
            Contents->addWidget(Fonts, 1);
            if (withEffects) {
                Buttons->insertWidget(0, new QLabel(QStringLiteral("颜色")));
                Buttons->insertWidget(1, Color);
            } else {
                Color->setParent(this);
                Color->hide();
                QWidget& effects = *Fonts->findChild<QCheckBox*>()->parentWidget();
                QSizePolicy policy = effects.sizePolicy();
                policy.setRetainSizeWhenHidden(true);  // the sample beside them has their height
                effects.setSizePolicy(policy);
                effects.hide();
            }
            resize(560, 500);
        }
        QFontDialog* Fonts;
        TColorBox* Color;
    };

    TFormColorFont form(font, parent, withEffects);
    if (form.exec() != QDialog::Accepted) return false;
    font.Font = form.Fonts->currentFont();
    font.Color = form.Color->GetColor();
    return true;
}

}  // namespace dialogs
