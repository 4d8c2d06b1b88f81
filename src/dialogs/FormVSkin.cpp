#include "dialogs/FormVSkin.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QBoxLayout>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QScrollArea>
#include <QScrollBar>
#include <QTimer>
#include <QWindow>

#include "controls/skin/Theme.h"
#include "controls/tabs/PanelEx.h"
#include "dialogs/CaptionButton.h"

namespace dialogs {

namespace theme = controls::theme;

namespace {

constexpr int SmallestSize = 10;
constexpr int GripWidth = 4;

QPointer<QWidget>& MainForm() {
    static QPointer<QWidget> mainForm;
    return mainForm;
}

/// One edge of a window: shows as a line one pixel wide, sizes the window while the mouse is held on it.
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
        // The window system sizes better than we do, where it can.
        if (window()->windowHandle() && window()->windowHandle()->startSystemResize(edge_)) return;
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

/// The place at which a window opens. While an X11 window manager wraps it in a frame, Qt may take down a
/// wrong one; pop-up lists and messages would then open elsewhere.
class TPlace : public QObject {
public:
    explicit TPlace(QWidget& form) : QObject(&form), form_(form), place_(form.pos()) {
        form.windowHandle()->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        auto& window = static_cast<QWindow&>(*watched);
        const bool isOnScreen = event->type() == QEvent::Expose && window.isExposed();
        if (!isOnScreen && event->type() != QEvent::Hide) return false;
        window.removeEventFilter(this);
        deleteLater();
        if (isOnScreen && !form_.isMaximized()) window.setPosition(place_);
        return false;
    }

private:
    QWidget& form_;
    const QPoint place_;
};

/// The wheel scrolls a window that is too high, also over lists and numbers, which would change unseen.
class TWheelScrolls : public QObject {
public:
    using QObject::QObject;

protected:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::Wheel) return false;
        event->ignore();
        return true;
    }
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
    // The caption never makes the window wider.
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
    const bool isAnswered = !visible && isModal() && isActiveWindow() && parentWidget();
    const bool isPlaced = testAttribute(Qt::WA_Moved);
    QDialog::setVisible(visible);
    setAttribute(Qt::WA_Moved, isPlaced);  // the next time it opens over its owner again
    static int opened = 0;
    if (visible && !testAttribute(Qt::WA_ShowWithoutActivating)) ++opened;
    if (!isAnswered) return;
    // X11 window managers may give the keyboard to a note that came up meanwhile, not to whoever asked, and
    // to nobody when that window closes right behind its question.
    QList<QPointer<QWidget>> askers;
    for (QWidget* asker = parentWidget(); asker; asker = asker->parentWidget())
        if (asker->isWindow()) askers += asker;
    constexpr int Choice = 100;
    QTimer::singleShot(Choice, qApp, [askers, before = opened] {
        const QWidget* const active = QApplication::activeWindow();
        const bool isTaken = active && !active->testAttribute(Qt::WA_ShowWithoutActivating);
        if (isTaken || opened != before) return;  // or another window is about to have it
        for (const QPointer<QWidget>& asker : askers)
            if (asker && asker->isVisible()) return asker->activateWindow();
    });
}

int TFormVSkin::exec() {
    QList<QPointer<TFormVSkin>> below;
    for (QWidget* window = parentWidget(); window; window = window->parentWidget())
        if (auto* const form = qobject_cast<TFormVSkin*>(window)) below += form;
    for (TFormVSkin* form : std::as_const(below))
        ++form->boxes_;
    const int result = QDialog::exec();
    for (TFormVSkin* form : std::as_const(below)) {
        if (!form || --form->boxes_ > 0 || !form->result_) continue;
        // Whoever opened the box has still to do something with its answer.
        QMetaObject::invokeMethod(
            form, [form] { form->TFormVSkin::done(*std::exchange(form->result_, {})); },
            Qt::QueuedConnection);
    }
    return result;
}

void TFormVSkin::done(int result) {
    if (boxes_ > 0)
        result_ = result;
    else
        QDialog::done(result);
}

void TFormVSkin::btnMinClick() {
    if (MainForm()) MainForm()->showMinimized();
    // Windows that the main window owns go with it.
    if (!MainForm() || !MainForm()->isAncestorOf(this)) showMinimized();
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

void TFormVSkin::FitScreen() {
    // Qt places it over its owner, perhaps on another screen than the first one, only after this.
    const bool isPlaced = testAttribute(Qt::WA_Moved) || !parentWidget();
    const QSize room = (isPlaced ? this : parentWidget()->window())->screen()->availableSize();
    if (isMaximized() || size().boundedTo(room) == size()) return;
    if (std::max(minimumHeight(), minimumSizeHint().height()) > room.height()) {
        setMinimumHeight(std::min(minimumHeight(), room.height()));
        ScrollContents();
    }
    resize(size().boundedTo(room));
}

void TFormVSkin::ScrollContents() {
    QLayout* const place = Scrolled->parentWidget()->layout();
    if (!place) return;  // it scrolls since a larger screen
    QWidget* const focused = focusWidget();
    auto* const area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setFocusPolicy(Qt::NoFocus);
    area->setWidgetResizable(true);
    area->setMinimumWidth(Scrolled->minimumSizeHint().width() +
                          area->verticalScrollBar()->sizeHint().width());
    delete place->replaceWidget(Scrolled, area);
    area->setWidget(Scrolled);
    connect(qApp, &QApplication::focusChanged, area, [area](QWidget*, QWidget* field) {
        const bool fits = field && field->height() < area->viewport()->height();
        if (fits && area->widget()->isAncestorOf(field)) area->ensureWidgetVisible(field);
    });
    auto* const wheel = new TWheelScrolls(area);
    for (QWidget* field : Scrolled->findChildren<QWidget*>()) {
        if (!qobject_cast<QComboBox*>(field) && !qobject_cast<QAbstractSpinBox*>(field)) continue;
        field->installEventFilter(wheel);
        if (field->focusPolicy() == Qt::WheelFocus) field->setFocusPolicy(Qt::StrongFocus);
    }
    for (QWidget* late : {Scrolled, static_cast<QWidget*>(area)})
        late->show();
    if (focused) focused->setFocus();  // a move to another parent takes it away
}

void TFormVSkin::showEvent(QShowEvent* event) {
    FitScreen();
    QDialog::showEvent(event);
    setAttribute(Qt::WA_Moved);  // no window manager chooses another place
    new TPlace(*this);
}

bool TFormVSkin::event(QEvent* event) {
    const bool isBlocked = event->type() == QEvent::WindowBlocked;
    if ((isBlocked || event->type() == QEvent::WindowUnblocked) && windowHandle() &&
        windowFlags().testFlag(Qt::WindowStaysOnTopHint))
        windowHandle()->setFlag(Qt::WindowStaysOnTopHint, !isBlocked);
    return QDialog::event(event);
}

void TFormVSkin::changeEvent(QEvent* event) {
    QDialog::changeEvent(event);
    if (event->type() == QEvent::WindowTitleChange) LabelCaption->setText(windowTitle());
    if (event->type() != QEvent::WindowStateChange) return;
    static_cast<TCaptionButton*>(btnNormal)->SetSign(isMaximized() ? TCaptionButton::TSign::Restore
                                                                   : TCaptionButton::TSign::Maximise);
    for (QWidget* grip : std::as_const(grips_))
        grip->setVisible(!isMaximized());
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
    const auto* mouse = dynamic_cast<QMouseEvent*>(event);
    if (watched != pnlCaptionCenter || mouse == nullptr) return QDialog::eventFilter(watched, event);
    switch (event->type()) {
        case QEvent::MouseButtonPress:
            if (mouse->button() != Qt::LeftButton || isMaximized()) break;
            if (windowHandle() && windowHandle()->startSystemMove()) break;
            dragStart_ = mouse->globalPosition().toPoint() - pos();
            dragging_ = true;
            break;
        case QEvent::MouseMove:
            if (dragging_ && mouse->buttons() & Qt::LeftButton)
                move(mouse->globalPosition().toPoint() - dragStart_);
            break;
        case QEvent::MouseButtonRelease:
            dragging_ = false;
            break;
        default:
            break;
    }
    return false;
}

void BringToFront(QWidget& window) {
    if (window.isMinimized()) window.setWindowState(window.windowState() & ~Qt::WindowMinimized);
    window.show();
    window.raise();
    window.activateWindow();
}

}  // namespace dialogs
