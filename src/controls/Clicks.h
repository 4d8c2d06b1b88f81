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

/// Ignores mouse presses that the user didn't aim at what they hit.
///
/// The screen may change under the pointer just as he presses: a message closes and uncovers a button, a
/// window opens, a list gets a new row. A press on something that appeared less than 0.27 s ago was aimed at
/// what was there before, so it presses no button.
///
/// Quick clicks at one place belong together, like the halves of a double click. They count for the window of
/// the first one and press a button only once. If a double click has moved the focus to a field, a third
/// click doesn't move it back. If the first click was ignored, so are the others, for up to a second.
///
/// In an open list or menu every click counts by itself. So does the click that follows a choice, unless
/// it comes at the same place within 0.22 s: then it is the second half of a double click. The click that
/// opens a menu can't also choose an entry. Combo boxes see to that themselves.
///
/// Tool tips don't count as windows. They close when the mouse reaches them.
///
/// `PreventDoublePress`, `ReportList` and the close buttons of tabs use this class; pages and windows need
/// not.
class TClicks : public QObject {
public:
    static TClicks& Get();

    /// Protects a button from presses that weren't aimed at it and from the rest of a double click. A
    /// target that isn't a button gets them all the same, and has to ask `IsAimed` whether one counts.
    void Watch(QWidget& target);
    /// Reports that these places of the screen now show something else, such as rows that have moved: in the
    /// target, or in all widgets there if it is null.
    void NoteNew(const QWidget* target, const QRegion& places);
    /// Whether the latest press hit something that the user had time to see.
    bool IsAimed() const { return !isUnseen_; }
    /// Whether everything on the screen has been there long enough to be seen.
    bool HasSettled() const { return !compare_.isActive() && new_.empty(); }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct TTarget {
        QPointer<QWidget> Widget;
        QRect Place;  // on the screen; empty while hidden
    };
    struct TNew {
        const QWidget* Target;  // null: all widgets there
        QRegion Places;
        qint64 TimeLeft;
    };

    TClicks();
    void ComparePlaces();
    void LetTimePass();
    /// Whether the event belongs to the click that opened the current menu.
    bool HasOpenedPopup(const QMouseEvent& event) const;
    /// Whether the press belongs to the one before, like the second half of a double click.
    bool IsRepeated(const QMouseEvent& press) const;
    void FollowPress(QWindow& target, const QMouseEvent& press);

    std::vector<TTarget> targets_;
    QTimer compare_;  // active while the targets' places have to be compared again
    std::vector<TNew> new_;
    QTimer tick_;  // active while `new_` has entries
    QElapsedTimer sinceTick_;

    // The latest click, or the quick clicks that belong together.
    QPointer<const QWidget> window_;
    quint64 beganAt_ = 0, pressedAt_ = 0;  // first and latest press, in the window system's time
    QPoint place_;
    quint64 span_ = 0;  // milliseconds in which another press may belong to the latest one
    Qt::MouseButton button_ = Qt::NoButton;
    QPointer<QWidget> focus_;  // the focused widget after the second click
    bool isUnseen_ = false;
    bool isLost_ = false;  // the latest press is ignored
};

}  // namespace controls
