#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QPoint>
#include <QPointer>
#include <QRegion>
#include <QTimer>
#include <QWindow>

#include <vector>

class QMouseEvent;
class QWidget;

namespace controls {

/// A press of the mouse means what the user saw there when he decided to press.
///
/// Nobody has seen what came there a moment ago by itself: a button that a message has covered, or that a
/// window or a layout brings, another row of a list. Quick clicks are one act: they belong to the window of
/// the first one, press no button twice, and lead nobody back from the field to which a double click has led
/// him. When the first one met what nobody had seen, the others still mean what was there before, for a
/// second at most.
///
/// A hint is no window: it goes when the mouse reaches it, and has covered nothing.
///
/// In an open list or menu each click is an act of its own, and so is the next one elsewhere, unless it is
/// the second half of a double click. But the click under which a menu has opened chooses nothing there,
/// neither by a trembling hand nor by its second half. Lists that open beside their box know that click
/// themselves.
///
/// PressOnce and ReportList use it: pages and windows have nothing to do.
class TClicks : public QObject {
public:
    static TClicks& Get();

    /// A button is pressed once by each act, and only where the user has seen it; else it isn't pressed at
    /// all. Others ask whether a press was aimed.
    void Watch(QWidget& target);
    /// Something else stands there, like rows that have moved. On the screen.
    void NoteNew(const QWidget* target, const QRegion& places);
    /// Whether the latest press met what the user had seen.
    bool IsAimed() const { return !isUnseen_; }
    /// All has been seen.
    bool HasSettled() const { return !compare_.isActive() && new_.empty(); }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct TTarget {
        QPointer<QWidget> Widget;
        QRect Place;  // on the screen; empty while it isn't there
    };
    struct TNew {
        const QWidget* Target;  // null: all that is there
        QRegion Places;
        qint64 TimeLeft;
    };

    TClicks();
    void ComparePlaces();
    void LetTimePass();
    /// Under the hand, by the click to which this belongs.
    bool HasOpenedPopup(const QMouseEvent& event) const;
    void FollowPress(QWindow& window, const QMouseEvent& press);

    std::vector<TTarget> targets_;
    QTimer compare_;  // active: places may have changed, and nobody has looked yet
    std::vector<TNew> new_;
    QTimer tick_;  // active: something is new
    QElapsedTimer sinceTick_;

    // The latest act.
    QPointer<const QWidget> window_;
    quint64 beganAt_ = 0, pressedAt_ = 0;  // its first press and its latest one, by the window system's time
    QPoint place_;
    Qt::MouseButton button_ = Qt::NoButton;  // none: a choice from a list or menu
    QPointer<QWidget> focus_;                // when a double click began
    bool isUnseen_ = false;
    bool isLost_ = false;  // the latest press
};

}  // namespace controls
