#include "dialogs/FormVSkin.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QWindow>

#include "controls/skin/Theme.h"
#include "controls/tabs/PanelEx.h"
#include "dialogs/CaptionButton.h"
#include "platform/WindowManager.h"

namespace dialogs {

namespace theme = controls::theme;

namespace {

constexpr int SmallestSize = 10;
constexpr int GripWidth = 4;

QPointer<QWidget>& MainForm() {
    static QPointer<QWidget> mainForm;
    return mainForm;
}

/// The native window, which can ask the window manager to move or resize it; nullptr for tool tips, as
/// window managers ignore them.
QWindow* Managed(const QWidget& window) {
    return window.windowType() == Qt::ToolTip ? nullptr : window.windowHandle();
}

void Minimise(QWidget& window) {
    if (!platform::Minimise(window.winId())) window.showMinimized();
}

/// One edge of a window, at which the mouse resizes it. Looks like a line, one pixel wide.
class TGrip : public QWidget {
public:
    TGrip(Qt::Edge edge, QWidget* window) : QWidget(window), edge_(edge) {
        setCursor(IsSide() ? Qt::SizeHorCursor : Qt::SizeVerCursor);
    }

    void Place() {
        const QRect area = parentWidget()->rect();
        const bool fixed = parentWidget()->minimumSize() == parentWidget()->maximumSize();
        setAttribute(Qt::WA_TransparentForMouseEvents, fixed);
        switch (edge_) {
            case Qt::TopEdge:
                setGeometry(0, 0, area.width(), GripWidth);
                break;
            case Qt::BottomEdge:
                setGeometry(0, area.height() - GripWidth, area.width(), GripWidth);
                break;
            case Qt::LeftEdge:
                setGeometry(0, 0, GripWidth, area.height());
                break;
            case Qt::RightEdge:
                setGeometry(area.width() - GripWidth, 0, GripWidth, area.height());
                break;
        }
        raise();
    }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        QRect line = rect();
        if (edge_ == Qt::TopEdge) line.setHeight(1);
        if (edge_ == Qt::BottomEdge) line.setTop(line.bottom());
        if (edge_ == Qt::LeftEdge) line.setWidth(1);
        if (edge_ == Qt::RightEdge) line.setLeft(line.right());
        painter.fillRect(line, theme::Border);
    }

    void mousePressEvent(QMouseEvent* event) override {
        if (event->button() != Qt::LeftButton) return;
        if (QWindow* const managed = Managed(*window()); managed && managed->startSystemResize(edge_)) return;
        start_ = event->globalPosition().toPoint();
        startGeometry_ = window()->geometry();
        held_ = true;
    }

    void mouseMoveEvent(QMouseEvent* event) override {
        if (!held_) return;
        const QPoint moved = event->globalPosition().toPoint() - start_;
        const QSize smallest = window()->minimumSize().expandedTo({SmallestSize, SmallestSize});
        QRect area = startGeometry_;
        if (edge_ == Qt::TopEdge)
            area.setTop(qMin(area.top() + moved.y(), area.bottom() + 1 - smallest.height()));
        if (edge_ == Qt::BottomEdge) area.setHeight(qMax(area.height() + moved.y(), smallest.height()));
        if (edge_ == Qt::LeftEdge)
            area.setLeft(qMin(area.left() + moved.x(), area.right() + 1 - smallest.width()));
        if (edge_ == Qt::RightEdge) area.setWidth(qMax(area.width() + moved.x(), smallest.width()));
        window()->setGeometry(area);
    }

    void mouseReleaseEvent(QMouseEvent*) override { held_ = false; }

private:
    bool IsSide() const { return edge_ == Qt::LeftEdge || edge_ == Qt::RightEdge; }

    Qt::Edge edge_;
    QPoint start_;
    QRect startGeometry_;
    bool held_ = false;
};

}  // namespace

TFormVSkin::TFormVSkin(QWidget* parent) : QDialog(parent, Qt::Dialog | Qt::FramelessWindowHint) {
    auto* caption = new controls::TPanelEx;
    caption->SetColor(theme::Raised);
    caption->setFixedHeight(theme::CaptionHeight);

    pnlCaptionCenter = new QWidget;
    pnlCaptionCenter->installEventFilter(this);
    LabelCaption = new QLabel;
    LabelCaption->setTextFormat(Qt::PlainText);
    // A long caption must not make the window wider.
    LabelCaption->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    auto* captionRow = new QHBoxLayout(pnlCaptionCenter);
    captionRow->setContentsMargins(theme::Margin, 0, theme::Margin, 0);
    captionRow->addWidget(LabelCaption);

    btnMin = new TCaptionButton(TCaptionButton::TSign::Minimise);
    btnNormal = new TCaptionButton(TCaptionButton::TSign::Maximise);
    btnClose = new TCaptionButton(TCaptionButton::TSign::Close);
    connect(btnMin, &QAbstractButton::clicked, this, [this] { btnMinClick(); });
    connect(btnNormal, &QAbstractButton::clicked, this, [this] { btnNormalClick(); });
    connect(btnClose, &QAbstractButton::clicked, this, [this] { btnCloseClick(); });

    auto* bar = new QHBoxLayout(caption);
    bar->setContentsMargins(0, 0, 0, 0);
    bar->setSpacing(0);
    bar->addWidget(pnlCaptionCenter, 1);
    for (QWidget* button : {btnMin, btnNormal, btnClose})
        bar->addWidget(button);

    pnlClient = Scrolled = new QWidget;
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(1, 1, 1, 1);
    column->setSpacing(0);
    column->addWidget(caption);
    column->addWidget(pnlClient, 1);

    for (const Qt::Edge edge : {Qt::TopEdge, Qt::RightEdge, Qt::LeftEdge, Qt::BottomEdge})
        grips_.append(new TGrip(edge, this));
    PlaceGrips();
}

void TFormVSkin::SetMainForm(QWidget* mainForm) {
    MainForm() = mainForm;
}

QWidget* TFormVSkin::GetMainForm() {
    return MainForm();
}

void TFormVSkin::setVisible(bool visible) {
    const bool isPlaced = testAttribute(Qt::WA_Moved);
    if (!visible) PassKeyboardOn(*this);
    QDialog::setVisible(visible);
    setAttribute(Qt::WA_Moved, isPlaced);  // so that it opens over its owner again next time
}

int TFormVSkin::exec() {
    const TOpenMessageBoxes::THeld owners = TOpenMessageBoxes::Hold(parentWidget());
    const int result = QDialog::exec();
    TOpenMessageBoxes::Release(owners);
    return result;
}

void TFormVSkin::done(int result) {
    above_.Close(result);
}

void TFormVSkin::btnMinClick() {
    if (MainForm()) Minimise(*MainForm());
    // The system minimises windows that belong to the main window together with it.
    if (!MainForm() || !MainForm()->isAncestorOf(this)) Minimise(*this);
}

void TFormVSkin::btnNormalClick() {
    if (isMaximized())
        showNormal();
    else
        showMaximized();
}

void TFormVSkin::btnCloseClick() {
    close();
}

void TFormVSkin::showEvent(QShowEvent* event) {
    const bool opens = !event->spontaneous();  // spontaneous: it was minimised and is restored
    if (opens) place_.Fit(*Scrolled);
    QDialog::showEvent(event);
    if (opens) place_.Hold();
}

void TFormVSkin::changeEvent(QEvent* event) {
    QDialog::changeEvent(event);
    if (event->type() == QEvent::WindowTitleChange) LabelCaption->setText(windowTitle());
    if (event->type() != QEvent::WindowStateChange) return;
    static_cast<TCaptionButton*>(btnNormal)->SetSign(isMaximized() ? TCaptionButton::TSign::Restore
                                                                   : TCaptionButton::TSign::Maximise);
    for (QWidget* grip : std::as_const(grips_))
        grip->setVisible(!isMaximized());
    if (!isMaximized()) place_.Return();
}

void TFormVSkin::resizeEvent(QResizeEvent* event) {
    QDialog::resizeEvent(event);
    PlaceGrips();
}

void TFormVSkin::PlaceGrips() {
    for (QWidget* grip : std::as_const(grips_))
        static_cast<TGrip*>(grip)->Place();
}

void TFormVSkin::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape && !isModal()) {
        if (ClosesByEscape)
            close();
        else
            event->ignore();
        return;
    }
    QDialog::keyPressEvent(event);
}

bool TFormVSkin::eventFilter(QObject* watched, QEvent* event) {
    if (watched != pnlCaptionCenter) return QDialog::eventFilter(watched, event);
    if (const auto* mouse = dynamic_cast<QMouseEvent*>(event)) Drag(*mouse);
    return false;
}

void TFormVSkin::Drag(const QMouseEvent& event) {
    if (event.type() == QEvent::MouseButtonPress) {
        dragging_ = event.button() == Qt::LeftButton && !isMaximized();
        dragStart_ = event.globalPosition().toPoint() - pos();
    } else if (event.type() != QEvent::MouseMove || !(event.buttons() & Qt::LeftButton)) {
        dragging_ = false;
    } else if (dragging_) {
        // Not at the press: after a short click, the window manager would take the keyboard until Enter.
        if (QWindow* const managed = Managed(*this); managed && managed->startSystemMove())
            dragging_ = false;
        else
            move(event.globalPosition().toPoint() - dragStart_);
    }
}

}  // namespace dialogs
