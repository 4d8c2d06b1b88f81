#include "shell/ProgramParts.h"

#include <QToolButton>

#include "foundation/ValueFile.h"
#include "shell/Config.h"
#include "shell/Guard.h"

namespace shell {

namespace {
constexpr int UsualPanelHeight = 260;
}

void TProgramParts::Begin() {
    for (const auto& create : registry_.GetAll())
        RunGuarded("TProgramParts", [&] { parts_.push_back(create(*this)); });
}

void TProgramParts::End() {
    while (!parts_.empty())
        parts_.pop_back();
}

QString TProgramParts::GetReasonToStay() const {
    QString reason;
    for (const auto& part : parts_)
        if (reason.isEmpty()) RunGuarded("GetReasonToStay", [&] { reason = part->GetReasonToStay(); });
    return reason;
}

QString TProgramParts::GetEndWarning() const {
    QStringList warnings;
    for (const auto& part : parts_)
        RunGuarded("GetEndWarning", [&] { warnings += part->GetEndWarning(); });
    warnings.removeAll(QString());
    return warnings.join(u'\n');
}

void TProgramParts::AddBottomPanel(QWidget* panel) {
    QSplitter& panels = places_.Panels;
    QList<int> sizes = panels.sizes();
    panels.addWidget(panel);
    sizes.append(foundation::GetConfig().ReadInteger(config::BottomPanelHeight, UsualPanelHeight));
    panels.setSizes(sizes);
    QObject::connect(&panels, &QSplitter::splitterMoved, panel, [&panels, panel] {
        if (panel->isVisible())
            foundation::GetConfig().WriteInteger(config::BottomPanelHeight, panel->height());
    });
}

void TProgramParts::AddMenuCommand(QAction* command) {
    places_.Menu.insertAction(places_.MenuEnd, command);
    places_.Menu.parentWidget()->addAction(command);  // lets the shortcut work while the menu is closed
}

void TProgramParts::AddCaptionButton(QAction* command) {
    auto* button = new QToolButton;
    button->setDefaultAction(command);
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::NoFocus);
    button->setVisible(command->isVisible());
    places_.CaptionBar.insertWidget(places_.ButtonsAt++, button);
    QObject::connect(command, &QAction::changed, button,
                     [button, command] { button->setVisible(command->isVisible()); });
    QObject::connect(command, &QObject::destroyed, button, [this, button] {
        --places_.ButtonsAt;
        delete button;
    });
}

}  // namespace shell
