#include "tradeprog/money/AddPages.h"

#include <QAction>
#include <QBoxLayout>
#include <QGroupBox>
#include <QListWidget>
#include <QSlider>
#include <QWheelEvent>

#include "tradeprog/money/FavouriteCodes.h"
#include "tradeprog/money/PasswordForm.h"
#include "tradeprog/money/Skins.h"
#include "tradeprog/money/TransferPage.h"
#include "tradeprog/windows/MainForm.h"

namespace tradeprog::money {

namespace {

constexpr int Opaque = 255, MostHidden = 204, OpacityTick = 25;  // at least a fifth of the opacity remains

/// Ignores the mouse wheel: scrolling the page must not make the window transparent.
class TOpacityBar : public QSlider {
public:
    using QSlider::QSlider;

protected:
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }
};

QWidget* MakeOpacity(TMainForm& form) {
    auto* group = new QGroupBox(QStringLiteral("窗口透明度："));
    auto* slider = new TOpacityBar(Qt::Horizontal);
    slider->setRange(0, MostHidden);
    slider->setTickInterval(OpacityTick);
    slider->setTickPosition(QSlider::TicksBelow);
    slider->setMinimumWidth(140);
    QObject::connect(slider, &QSlider::valueChanged, &form,
                     [&form](int hidden) { form.SetOpacity(double(Opaque - hidden) / Opaque); });
    (new QVBoxLayout(group))->addWidget(slider);
    return group;
}

QWidget* MakeSkinList(TMainForm& form) {
    TClientSettings& settings = form.GetDesk().Settings();
    auto* group = new QGroupBox(QStringLiteral("自定义皮肤"));
    auto* list = new QListWidget;
    list->addItems(SkinNames());
    list->setCurrentRow(settings.LastSkinIndex);
    list->setMaximumHeight(90);
    QObject::connect(list, &QListWidget::currentRowChanged, &form, [&form, &settings](int number) {
        if (number < 0) return;
        settings.LastSkinIndex = number;
        ApplySkin(number);
        form.Store();
    });
    (new QVBoxLayout(group))->addWidget(list);
    return group;
}

}  // namespace

void AddPages(TMainForm& form) {
    TOrderDesk& desk = form.GetDesk();
    auto* transfer = new TTransferPage(desk);
    form.AddPage(QStringLiteral("资金转帐"), transfer, {}, false);
    const auto add = [&form](const QString& caption, auto act) {
        auto* action = new QAction(caption, &form);
        QObject::connect(action, &QAction::triggered, &form, act);
        form.AddCommand({}, action);
    };
    add(QStringLiteral("资金转帐(&W)"), [&form, transfer] { form.ShowPage(transfer); });
    add(QStringLiteral("修改密码(&U)"), [&form, &desk] {
        // Not modal, so that the user can trade while the server takes long to answer.
        auto* window = form.findChild<TFormModifyPassword*>();
        if (window == nullptr) window = new TFormModifyPassword(desk, &form);
        window->setAttribute(Qt::WA_DeleteOnClose);
        dialogs::BringToFront(*window);
    });

    auto* looks = new QWidget;
    auto* column = new QVBoxLayout(looks);
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(MakeOpacity(form));
    if (GetSkinCount() > 0) {
        ApplySkin(desk.Settings().LastSkinIndex);
        column->addWidget(MakeSkinList(form));
    }
    column->addStretch();
    form.AddOptions(looks);
    form.AddOptions(new TFavouriteCodes(desk));
}

}  // namespace tradeprog::money
