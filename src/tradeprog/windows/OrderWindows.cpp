#include "tradeprog/windows/OrderWindows.h"

#include <QAbstractButton>
#include <QAction>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QLabel>

namespace tradeprog {

TUnitEasy::TUnitEasy(TOrderDesk& desk) : panel_(new TOrderPanel(desk, TOrderPanel::EKind::Quick)) {
    setWindowTitle(QStringLiteral("下单"));
    setWindowFlag(Qt::Window);
    btnNormal->hide();
    auto* response = new QLabel;
    response->setWordWrap(true);
    response->setTextFormat(Qt::PlainText);
    for (const auto signal : {&TOrderDesk::Answered, &TOrderDesk::Reported})
        connect(&desk, signal, response, &QLabel::setText);
    auto* layout = new QVBoxLayout(pnlClient);
    layout->setContentsMargins(4, 4, 4, 4);
    layout->addWidget(panel_, 1);
    layout->addWidget(response);
    resize(270, 350);

    setContextMenuPolicy(Qt::ActionsContextMenu);
    auto* onTop = new QAction(QStringLiteral("置顶"), this);
    onTop->setCheckable(true);
    connect(onTop, &QAction::toggled, this, [this](bool on) {
        setWindowFlag(Qt::WindowStaysOnTopHint, on);
        show();
    });
    addAction(onTop);
}

void TUnitEasy::showEvent(QShowEvent* event) {
    TFormVSkin::showEvent(event);
    panel_->FocusCode();
}

void TUnitEasy::closeEvent(QCloseEvent* event) {
    event->accept();
    Q_EMIT Closed();
}

TUnitAppoint::TUnitAppoint(TOrderDesk& desk, const TOrderDraft& position, QWidget* parent)
    : TFormVSkin(parent), panel_(new TOrderPanel(desk, TOrderPanel::EKind::ClosePosition)) {
    setWindowTitle(QStringLiteral("指定平仓"));
    btnMin->hide();
    btnNormal->hide();
    auto* layout = new QVBoxLayout(pnlClient);
    layout->setContentsMargins(4, 4, 4, 4);
    layout->addWidget(panel_);
    resize(270, 230);
    panel_->Fill(position);
    connect(panel_, &TOrderPanel::Finished, this,
            [this](bool accepted) { done(accepted ? Accepted : Rejected); });
}

void TUnitAppoint::showEvent(QShowEvent* event) {
    TFormVSkin::showEvent(event);
    panel_->FocusPrice();
}

}  // namespace tradeprog
