#include "dialogs/HintAtControl.h"

#include <QApplication>
#include <QBoxLayout>
#include <QEventLoop>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QScreen>
#include <QTimer>

#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"

namespace dialogs {

namespace theme = controls::theme;

namespace {

constexpr int ArrowSize = 8;
constexpr int ArrowLeft = 16;
constexpr int ShownFor = 8000;

/// A balloon that points at the control. A click elsewhere closes it, and has its usual effect, too.
class TBalloon : public QWidget {
public:
    /// Ends `loop` when the balloon closes.
    TBalloon(QWidget& control, const QString& text, bool withCheckBox, QEventLoop& loop)
        : QWidget(&control, Qt::ToolTip | Qt::FramelessWindowHint), loop_(loop) {
        auto* label = new QLabel(text);
        label->setTextFormat(Qt::PlainText);
        column_ = new QVBoxLayout(this);
        column_->setSpacing(theme::Spacing);
        column_->addWidget(label);
        if (withCheckBox) {
            checkBox_ = new controls::TCheckBox(QStringLiteral("不再显示"));
            column_->addWidget(checkBox_);
        }
        PlaceAt(control);

        timer_.setSingleShot(true);
        connect(&timer_, &QTimer::timeout, this, [this] {
            if (geometry().contains(QCursor::pos()))
                timer_.start(ShownFor);
            else
                hide();
        });
        timer_.start(ShownFor);
        qApp->installEventFilter(this);
    }

    bool IsChecked() const { return checkBox_ && checkBox_->isChecked(); }

protected:
    bool eventFilter(QObject*, QEvent* event) override {
        const bool isPress = event->type() == QEvent::MouseButtonPress ||
                             event->type() == QEvent::NonClientAreaMouseButtonPress;
        if (isPress && !geometry().contains(static_cast<QMouseEvent*>(event)->globalPosition().toPoint()))
            hide();
        if (event->type() == QEvent::ApplicationDeactivate) hide();
        return false;
    }

    void hideEvent(QHideEvent*) override { loop_.quit(); }

    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.fillRect(rect(), theme::Border);
        painter.setPen(Qt::NoPen);
        painter.setBrush(theme::Raised);
        painter.drawPolygon(Outline(1));
    }

private:
    void PlaceAt(const QWidget& control) {
        const QRect target(control.mapToGlobal(QPoint()), control.size());
        const QRect screen = control.screen()->availableGeometry();
        const int height = sizeHint().height() + ArrowSize;
        below_ = target.bottom() + height <= screen.bottom();
        column_->setContentsMargins(12, 10 + (below_ ? ArrowSize : 0), 12, 10 + (below_ ? 0 : ArrowSize));
        adjustSize();
        const int left = qBound(screen.left(), target.left(), qMax(screen.left(), screen.right() - width()));
        move(left, below_ ? target.bottom() + 1 : target.top() - this->height());
        setMask(Outline(0));
    }

    /// The outline of the balloon, moved inwards by `inset` on every side.
    QPolygon Outline(int inset) const {
        const int left = inset;
        const int right = width() - inset;
        const int top = (below_ ? ArrowSize : 0) + inset;
        const int bottom = height() - (below_ ? 0 : ArrowSize) - inset;
        const int tip = ArrowLeft + ArrowSize;
        const int size = ArrowSize;
        if (below_)
            return QPolygon({{left, top},
                             {tip - size, top},
                             {tip, top - size},
                             {tip + size, top},
                             {right, top},
                             {right, bottom},
                             {left, bottom}});
        return QPolygon({{left, top},
                         {right, top},
                         {right, bottom},
                         {tip + size, bottom},
                         {tip, bottom + size},
                         {tip - size, bottom},
                         {left, bottom}});
    }

    QEventLoop& loop_;
    QVBoxLayout* column_;
    controls::TCheckBox* checkBox_ = nullptr;
    QTimer timer_;
    bool below_ = true;
};

}  // namespace

bool ShowHintAtControl(QWidget* control, const QString& text, bool withCheckBox) {
    if (!control || !control->isVisible()) return false;
    QEventLoop loop;
    // If the control is deleted meanwhile, the balloon is deleted with it.
    const QPointer<TBalloon> balloon = new TBalloon(*control, text, withCheckBox, loop);
    QObject::connect(balloon, &QObject::destroyed, &loop, &QEventLoop::quit);
    balloon->show();
    loop.exec();
    const bool checked = balloon && balloon->IsChecked();
    delete balloon.data();
    return checked;
}

}  // namespace dialogs
