#include "dialogs/MessageBox.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>

#include "controls/skin/Theme.h"
#include "dialogs/ReadingTime.h"

namespace dialogs {

namespace theme = controls::theme;

namespace {
constexpr QSize BoxSize{337, 168};
constexpr int TextLeft = 28;
constexpr int ButtonRow = 56;
}  // namespace

TfrmMessageBox::TfrmMessageBox(const QString& text, const QString& title, const QString& yes,
                               const QString& no, QWidget* parent)
    : TFormVSkin(parent) {
    setWindowTitle(title);
    btnMin->hide();
    btnNormal->hide();

    txtInfo = new QLabel(text);
    txtInfo->setTextFormat(Qt::PlainText);
    txtInfo->setAlignment(Qt::AlignCenter);

    // The box grows with its text. A text that is too wide for the screen is wrapped, one that is too high
    // scrolls.
    const QSize screenSize = screen()->availableSize() * 3 / 4;
    const QSize chrome(2 * TextLeft + 4, theme::CaptionHeight + ButtonRow + 2 * theme::Margin);
    const int widest = screenSize.width() - chrome.width();
    QSize textSize = txtInfo->sizeHint();
    if (textSize.width() > widest) {
        txtInfo->setWordWrap(true);
        txtInfo->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
        textSize = {widest, txtInfo->heightForWidth(widest)};
    }
    auto* area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setWidgetResizable(true);
    area->setWidget(txtInfo);
    area->setFocusPolicy(Qt::NoFocus);
    setFixedSize((textSize + chrome).boundedTo(screenSize).expandedTo(BoxSize));

    btnOK = new QPushButton(yes);
    btnCancel = new QPushButton(no);
    btnOK->setDefault(true);
    btnCancel->setVisible(!no.isEmpty());
    connect(btnOK, &QPushButton::clicked, this, &QDialog::accept);
    connect(btnCancel, &QPushButton::clicked, this, &QDialog::reject);
    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(theme::Spacing);
    buttons->addStretch();
    for (QPushButton* button : {btnOK, btnCancel}) {
        button->setMinimumSize(76, theme::ButtonHeight);
        button->installEventFilter(this);
        buttons->addWidget(button);
    }
    buttons->addStretch();

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(TextLeft, theme::Margin, TextLeft,
                               ButtonRow - theme::ButtonHeight - theme::Margin);
    column->setSpacing(theme::Margin);
    column->addWidget(area, 1);
    column->addLayout(buttons);
    new TReadingTime(*this, {btnOK, btnCancel, btnClose}, *btnCancel);
}

void TfrmMessageBox::PresetNo() {
    btnCancel->setDefault(true);
}

void TfrmMessageBox::MoveBeside(const QRect& taken) {
    adjustPosition(parentWidget());
    QRect place = geometry();
    if (!place.intersects(taken)) return;
    place.moveTopRight(taken.topLeft() - QPoint(1, 0));
    if (screen()->availableGeometry().contains(place)) move(place.topLeft());
}

bool TfrmMessageBox::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::KeyPress) {
        const int key = static_cast<QKeyEvent*>(event)->key();
        if (watched == btnOK && (key == Qt::Key_Left || key == Qt::Key_Up)) return true;
        if (watched == btnCancel && (key == Qt::Key_Right || key == Qt::Key_Down)) return true;
    }
    return TFormVSkin::eventFilter(watched, event);
}

}  // namespace dialogs
