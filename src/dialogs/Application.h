#pragma once

#include <QApplication>
#include <QLineEdit>
#include <QPointer>

#include "dialogs/InputRules.h"

namespace dialogs {

/// Exceptions that nobody caught: the first is told to the user, the program goes on.
class TUnhandledErrors {
public:
    template <typename TCall>
    bool Run(TCall&& call) {
        try {
            return call();
        } catch (const std::exception& error) {
            Report(QString::fromUtf8(error.what()));
        } catch (...) {
            Report(QStringLiteral("unknown error"));
        }
        return false;
    }
    /// Desktops are not saved then.
    bool HappenedOnce() const { return happened_; }

private:
    void Report(const QString& message);
    bool happened_ = false;
};

/// A held key goes on moving and typing, and does nothing else: it presses no button, answers no question,
/// and starts no order, cancel, payment or deletion. So no window needs a guard of its own.
class THeldKeys {
public:
    /// Whether a key press or hot key comes from a key that nobody pressed anew. The window system marks such
    /// presses; over a remote display some look like new ones that follow the release at once. So do taps
    /// that a slow line has held back: they count, as their key wasn't down long enough to repeat.
    bool IsRepeat(const QEvent& event);

private:
    int key_ = 0;  // the latest
    quint64 downSince_ = 0, releasedAt_ = 0;
    bool isRepeat_ = false;
};

/// Of a press or hot key that is a repeat.
bool MayRepeat(QObject& receiver, const QEvent& event);

/// A click into a number selects the whole of it, whoever wrote it: a 5 behind a 1 would be 15. Whoever has
/// just clicked or typed in the field means a place in it, but for a 0. A double click selects all as well:
/// fields would take the digits on one side of the point.
class TNumberClicks {
public:
    /// Before the receiver handles the event.
    void Follow(QObject* receiver, const QEvent& event);

private:
    bool IsIn(const QLineEdit& field) const;

    QPointer<QLineEdit> field_;  // of the click that still holds the button
    // What the latest click or key went to; null when he has gone elsewhere since.
    QPointer<QObject> clicked_, typed_;
    QPointF place_;  // of that click, in the field
    bool isDouble_ = false;
};

/// The application object, whose events run under these rules. It asks for X11, also on a Wayland desktop,
/// unless the user has chosen: Wayland lets no program place a window, keep it on top or leave the keyboard
/// to another one.
class TApplication : public QApplication {
    Q_OBJECT
public:
    TApplication(int& argc, char** argv);
    bool notify(QObject* receiver, QEvent* event) override;

    TUnhandledErrors Errors;

private:
    THeldKeys heldKeys_;
    TNumberClicks numberClicks_;
    TInputRules inputRules_;
};

}  // namespace dialogs
