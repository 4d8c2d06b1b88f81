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

/// What lies at a place of the screen.
struct TThing {
    QPointer<QWidget> Widget = nullptr;  // a button, or a list
    QString Name = {};                   // its caption, or what names the row
    bool IsRow = false;
    bool IsMeans = false;  // to order or to cancel, or to a window that does
    QRect Place = {};

    bool operator==(const TThing& other) const {
        return Widget == other.Widget && (!IsRow || Name == other.Name);
    }
};

/// What the mouse met when it was pressed.
struct TPress {
    TThing Thing;
    int SeenFor = 0;    // milliseconds since it had come there
    int AfterLast = 0;  // since the press before
    int Happened = 0;   // until then
};

/// The screen and the mouse, for the user-interface thread. It notes what was ordered or cancelled by no
/// click that was meant.
class TScreen : public QObject {
public:
    static constexpr int Unseen = 200, Seen = 350;  // milliseconds

    TScreen(const TProgram& program, unsigned seed);

    TThing Find(const QPoint& place) const;
    /// All that may be clicked to order or to cancel.
    QList<TThing> GetMeans() const;
    /// The button that answers the message in front, if there is one.
    std::optional<TThing> GetAnswer() const;
    /// Beside what he aims at, where a tip opens that covers it.
    std::optional<QPoint> GetPlaceOfTip(const QPoint& aim);
    bool IsTipAt(const QPoint& place) const;
    /// The drop-down list above what he aims at, then its item that is nearest to that.
    std::optional<QPoint> GetList(const QPoint& aim) const;
    std::optional<QPoint> GetItem(const QPoint& aim) const;

    /// He looks there from now on.
    void LookAt(const QPoint& place);
    /// Something else lies under his hand, and he can't have seen it.
    bool IsSudden() const;
    void Move(const QPoint& place);
    void Press();
    void Release();
    /// The latest one; of a double click the first.
    const TPress& GetPress() const { return press_; }

    /// How often something was ordered or cancelled, or a window has come up.
    int CountHappened() const { return happened_; }
    QStringList Wrong;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    /// He pressed what may order or cancel.
    struct TMeant {
        qint64 At;
        QString Order;  // that he cancels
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
    qint64 cameAt_ = 0, arrivedAt_ = 0, pressedAt_ = 0;  // the thing, the mouse
    TPress press_, latest_;  // the latter also the second half of a double click, on something else
    QList<TMeant> meant_;    // nothing has gone out yet
    qsizetype requests_ = 0;
    int happened_ = 0;
};
