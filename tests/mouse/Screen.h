#pragma once

#include <QElapsedTimer>
#include <QEvent>
#include <QPointer>
#include <QStringList>
#include <QTimer>
#include <QWidget>

#include <optional>
#include <random>

#include "typing/Program.h"

/// Something that can be clicked on the screen.
struct TThing {
    QPointer<QWidget> Widget = nullptr;  // a button or a list
    QString Name = {};                   // the button's caption, or the text that identifies the row
    bool IsRow = false;
    bool IsMeans = false;  // whether it orders or cancels, or opens a window that does
    QRect Place = {};

    bool operator==(const TThing& other) const {
        return Widget == other.Widget && (!IsRow || Name == other.Name);
    }
};

/// The target of a mouse press.
struct TPress {
    TThing Thing;
    int SeenFor = 0;       // how long the target had been there, in milliseconds
    bool WasBusy = false;  // meanwhile the program was late, which doesn't count as time to see the target
    int AfterLast = 0;     // milliseconds since the previous press
    int Happened = 0;      // `CountHappened` before the press
};

/// The screen and the mouse. Records each order or cancel that no intended click has caused. To be used on
/// the user-interface thread.
class TScreen : public QObject {
public:
    // Limits in milliseconds: targets that appeared less than `Unseen` ago must ignore a click, those older
    // than `Seen` must not.
    static constexpr int Unseen = 200, Seen = 350;

    TScreen(const TProgram& program, unsigned seed);

    TThing Find(const QPoint& place) const;
    /// Everything that can be clicked to order or to cancel.
    QList<TThing> GetMeans() const;
    /// The button that answers the message in front, if there is one.
    std::optional<TThing> GetAnswer() const;
    /// A place near the target at which a tool tip opens that covers the target.
    std::optional<QPoint> GetPlaceOfTip(const QPoint& aim);
    bool IsTipAt(const QPoint& place) const;
    /// The drop-down list above the target, and the item of the open list that is nearest to the target.
    std::optional<QPoint> GetList(const QPoint& aim) const;
    std::optional<QPoint> GetItem(const QPoint& aim) const;

    /// The user looks at this place from now on.
    void LookAt(const QPoint& place);
    /// Whether something new has appeared under the mouse, too recently for the user to notice.
    bool IsSudden() const;
    void Move(const QPoint& place);
    void Press();
    void Release();
    /// The latest press, or the first one of a double click.
    const TPress& GetPress() const { return press_; }

    /// The number of orders, cancels, opened windows, and notes about orders that weren't sent.
    int CountHappened() const {
        const TView view = program_.Look();
        return happened_ + view.ToldToWait + view.Mistakes;
    }
    QStringList Wrong;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    /// A click that was meant to order or cancel.
    struct TMeant {
        qint64 At;
        QString Order;  // the order that he wants to cancel
    };

    void Watch();
    void Send(QEvent::Type type, Qt::MouseButtons buttons, Qt::MouseButton button);
    void Open(QWidget& window);

    const TProgram& program_;
    std::mt19937 random_;
    QTimer watch_;
    QElapsedTimer clock_;
    QPoint mouse_, place_;
    TThing thing_;
    // When the thing appeared there; when the mouse arrived; when it was pressed last.
    qint64 cameAt_ = 0, arrivedAt_ = 0, pressedAt_ = 0;
    qint64 watchedAt_ = 0, busyAt_ = 0;
    // `latest_` may also be the second press of a double click, if it hit something else.
    TPress press_, latest_;
    QList<TMeant> meant_;  // clicks whose request hasn't been sent yet
    qsizetype requests_ = 0;
    int happened_ = 0;
};
