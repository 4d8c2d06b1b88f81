#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QPoint>
#include <QPointer>
#include <QRect>
#include <QTimer>

#include <vector>

class QMouseEvent;
class QWidget;

namespace controls {

/// Nobody has aimed at what comes under a mouse that rests: a button that a message has covered, one that a
/// window or a layout brings, another row of a list. For half a second no press counts there, also not one
/// that was on its way. Whoever moves onto it clicks at once.
///
/// PressOnce and ReportList use it: pages and windows have nothing to do.
class TRestingMouse : public QObject {
public:
    static TRestingMouse& Get();

    /// What must not act when it comes under the mouse. A button isn't even pressed then; others ask.
    void Watch(QWidget& target);
    /// The same for what only its owner knows, like rows. Global, where the mouse was.
    void NoteNew(const QPoint& mouse);
    /// Whether what is pressed there has just come by itself.
    bool IsOnNew(const QMouseEvent& press);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct TTarget {
        QPointer<QWidget> Widget;
        QRect Place;  // on the screen; empty while it isn't there
    };

    TRestingMouse();
    void CompareAll();
    bool TakesPress(QObject& receiver, const QMouseEvent& press);

    std::vector<TTarget> targets_;
    QTimer compare_;  // active: places may have changed, and nobody has looked yet
    QTimer tick_;     // active: the latest is new
    QElapsedTimer sinceTick_;
    qint64 timeLeft_ = 0;
    QPoint mouse_;  // when the latest came
};

}  // namespace controls
