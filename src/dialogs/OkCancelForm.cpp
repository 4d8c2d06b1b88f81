#include "dialogs/OkCancelForm.h"

#include <QAbstractButton>
#include <QBoxLayout>
#include <QPushButton>

#include <algorithm>
#include <utility>

#include "controls/skin/Theme.h"

namespace dialogs {

namespace theme = controls::theme;

namespace {

/// Adds the widgets that can be reached by Tab, in the order of the layouts, as subclasses may create their
/// fields in another order.
void AddFields(QWidget& widget, QWidgetList& fields);

void AddFields(const QLayout& layout, QWidgetList& fields) {
    for (int place = 0; place < layout.count(); ++place) {
        QLayoutItem* item = layout.itemAt(place);
        if (item->layout()) AddFields(*item->layout(), fields);
        if (item->widget()) AddFields(*item->widget(), fields);
    }
}

void AddFields(QWidget& widget, QWidgetList& fields) {
    if (widget.focusPolicy() & Qt::TabFocus && !widget.focusProxy()) {
        fields += &widget;
        return;
    }
    if (widget.layout()) return AddFields(*widget.layout(), fields);
    for (QObject* child : widget.children())
        if (child->isWidgetType() && !static_cast<QWidget*>(child)->isWindow())
            AddFields(*static_cast<QWidget*>(child), fields);
}

}  // namespace

TOkCancelForm::TOkCancelForm(const QString& title, QWidget* parent)
    : TFormVSkin(parent ? parent->window() : GetMainForm()),
      Contents(new QVBoxLayout(Scrolled = new QWidget)),
      Buttons(new QHBoxLayout),
      ButtonOk(new QPushButton(QStringLiteral("确定"))),
      ButtonCancel(new QPushButton(QStringLiteral("取消"))) {
    setWindowTitle(title);
    btnMin->hide();
    btnNormal->hide();
    Contents->setContentsMargins({});
    Contents->setSpacing(theme::Spacing);
    Buttons->setSpacing(theme::Spacing);
    Buttons->addStretch();
    for (QPushButton* button : {ButtonOk, ButtonCancel}) {
        button->setMinimumSize(76, theme::ButtonHeight);
        Buttons->addWidget(button);
    }
    connect(ButtonOk, &QPushButton::clicked, this, &TOkCancelForm::OkClick);
    connect(ButtonCancel, &QPushButton::clicked, this, &QDialog::reject);

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Margin);
    column->addWidget(Scrolled, 1);
    column->addLayout(Buttons);
    // Only now, as Enter would press another button if this one wasn't in the window yet.
    ButtonOk->setDefault(true);
}

void TOkCancelForm::showEvent(QShowEvent* event) {
    TFormVSkin::showEvent(event);
    if (std::exchange(isOrdered_, true)) return;
    QWidgetList fields;
    AddFields(*pnlClient, fields);
    for (qsizetype place = 1; place < fields.size(); ++place)
        setTabOrder(fields[place - 1], fields[place]);
    if (focusWidget()) return;
    const auto first = std::ranges::find_if(fields, [this](const QWidget* field) {
        return field->isEnabledTo(this) && field->isVisibleTo(this) &&
               !qobject_cast<const QPushButton*>(field);
    });
    if (first != fields.end()) (*first)->setFocus(Qt::TabFocusReason);
}

void TOkCancelForm::IgnoreEnter() {
    ButtonOk->setDefault(false);
    for (QPushButton* button : findChildren<QPushButton*>())
        button->setAutoDefault(false);
}

}  // namespace dialogs
