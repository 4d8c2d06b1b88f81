#include "tradeprog/windows/OrderWindows.h"

#include <QAbstractButton>
#include <QAction>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QLabel>
#include <QPushButton>
#include <QTextDocument>

#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"

namespace tradeprog {

namespace theme = controls::theme;

namespace {
constexpr int ReportLines = 3;  // the height is fixed, so that no text moves a button
constexpr int MostPlaces = 8;
}  // namespace

TUnitEasy::TUnitEasy(TOrderDesk& desk) : panel_(new TOrderPanel(desk, TOrderPanel::EKind::Quick)) {
    dialogs::KeepFreeOfNotes(*this);
    setWindowTitle(QStringLiteral("下单  ") + desk.Logon().User);
    setWindowFlag(Qt::Window);
    btnNormal->hide();
    auto* response = new QLabel;
    response->setWordWrap(true);
    response->setTextFormat(Qt::PlainText);
    response->setAlignment(Qt::AlignTop);
    response->setFixedHeight(ReportLines * response->fontMetrics().lineSpacing());
    const auto respond = [response](const QString& text) {
        response->setText(text.simplified());
        response->setToolTip(text.isEmpty() ? text : Qt::convertFromPlainText(text, Qt::WhiteSpaceNormal));
    };
    for (const auto signal : {&TOrderDesk::Answered, &TOrderDesk::Reported})
        connect(&desk, signal, response, respond);
    connect(&desk, &TOrderDesk::DayBegun, response,
            [respond] { respond({}); });  // has yesterday's order number
    for (const auto signal : {&TOrderDesk::WentOn, &TOrderDesk::CurrentChanged})
        connect(&desk, signal, response, [&desk, respond, response] {
            if (desk.IsCurrent(OpOrders) && response->text().startsWith(NoServerText().trimmed()))
                respond({});
        });
    auto* layout = new QVBoxLayout(pnlClient);
    layout->setContentsMargins(4, 4, 4, 4);
    layout->addWidget(panel_);
    layout->addWidget(NewAtOnceButtons());
    layout->addStretch();
    layout->addWidget(response);
    resize(270, 376);

    setContextMenuPolicy(Qt::ActionsContextMenu);
    auto* onTop = new QAction(QStringLiteral("置顶"), this);
    onTop->setCheckable(true);
    connect(onTop, &QAction::toggled, this, [this](bool on) {
        setWindowFlag(Qt::WindowStaysOnTopHint, on);
        show();
    });
    addAction(onTop);
}

QWidget* TUnitEasy::NewAtOnceButtons() {
    const struct {
        QString Caption;
        EBuySell Side;
        EOpenClose Kind;
    } orders[] = {{QStringLiteral("买入订货"), EBuySell::Buy, EOpenClose::Open},
                  {QStringLiteral("卖出订货"), EBuySell::Sell, EOpenClose::Open},
                  {QStringLiteral("买入转让"), EBuySell::Buy, EOpenClose::Close},
                  {QStringLiteral("卖出转让"), EBuySell::Sell, EOpenClose::Close}};
    auto* box = new QWidget;
    auto* mode = new QPushButton(QStringLiteral("快捷下单"));
    mode->setCheckable(true);
    mode->setAutoDefault(false);
    auto* buttons = new QWidget;
    auto* grid = new QGridLayout(buttons);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(4);
    for (const auto& order : orders) {
        auto* button = new QPushButton(order.Caption);
        controls::PreventDoublePress(*button);
        grid->addWidget(button, grid->count() / 2, grid->count() % 2);
        connect(button, &QPushButton::clicked, panel_,
                [this, side = order.Side, kind = order.Kind] { panel_->SendAtOnce(side, kind); });
    }
    buttons->hide();
    auto* column = new QVBoxLayout(box);
    column->setContentsMargins(8, 0, 8, 0);
    column->setSpacing(4);
    column->addWidget(mode);
    column->addWidget(buttons);
    connect(mode, &QPushButton::toggled, this, [this, buttons](bool on) {
        buttons->setVisible(on);
        panel_->SetChoicesGiven(on);
        TOrderDraft one;
        one.Quantity = QStringLiteral("1");
        if (!GetCode().isEmpty()) panel_->Fill(one);
        panel_->FocusCode();
    });
    return box;
}

void TUnitEasy::PlaceOver(const QWidget& owner) {
    if (place_) return;  // where the user has left it
    int others = 0;
    do
        place_ = std::make_unique<platform::TInstanceLock>(QStringLiteral("Tillbrook-order-%1").arg(others));
    while (place_->Take() == platform::TInstanceLock::EResult::HeldByAnother && ++others < MostPlaces);
    const QPoint step(theme::CaptionHeight, theme::CaptionHeight);
    move(owner.geometry().center() - rect().center() + others * step);
}

void TUnitEasy::showEvent(QShowEvent* event) {
    panel_->ApplyInputOrder();
    TFormVSkin::showEvent(event);
    panel_->FocusCode();
}

void TUnitEasy::closeEvent(QCloseEvent* event) {
    event->accept();
    Q_EMIT Closed();
}

void TUnitEasy::keyPressEvent(QKeyEvent* event) {
    if (BeginsOrder(*event))
        panel_->FocusCode(event->text());
    else
        TFormVSkin::keyPressEvent(event);
}

TUnitAppoint::TUnitAppoint(TOrderDesk& desk, const TOrderDraft& position, QWidget* parent)
    : TFormVSkin(parent), panel_(new TOrderPanel(desk, TOrderPanel::EKind::ClosePosition)) {
    dialogs::KeepFreeOfNotes(*this);
    setWindowTitle(QStringLiteral("指定平仓  ") + desk.Logon().User);
    btnMin->hide();
    btnNormal->hide();
    auto* layout = new QVBoxLayout(pnlClient);
    layout->setContentsMargins(4, 4, 4, 4);
    layout->addWidget(panel_);
    resize(270, 230);
    panel_->Fill(position);
    connect(panel_, &TOrderPanel::Finished, this, &QDialog::accept);
    connect(panel_, &TOrderPanel::TypedBehind, this, [this](const QKeyEvent& press) {
        KeysBehind.push_back(std::make_unique<QKeyEvent>(QEvent::KeyPress, press.key(), press.modifiers(),
                                                         press.text(), press.isAutoRepeat()));
        if (isVisible()) accept();
    });
}

void TUnitAppoint::showEvent(QShowEvent* event) {
    TFormVSkin::showEvent(event);
    panel_->FocusPrice();
}

}  // namespace tradeprog
