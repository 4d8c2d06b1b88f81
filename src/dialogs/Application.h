#pragma once

#include <QApplication>
#include <QLineEdit>
#include <QPointer>

#include "dialogs/InputRules.h"

namespace dialogs {

/// Catches exceptions that no other code caught. The user is told of the first one, and the program keeps
/// running.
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
    /// Whether there was one. Desktops are not saved after that, as they may be damaged.
    bool HappenedOnce() const { return happened_; }

private:
    void Report(const QString& message);
    bool happened_ = false;
};

/// Recognises the repeats of a key that is held down. They move the cursor and type text, but never press a
/// button, answer a question, or start an order, cancel, payment or deletion. Windows need no check of their
/// own.
class THeldKeys {
public:
    /// Whether a key press or hot key is such a repeat. X11 marks most of them. Over a remote display some
    /// arrive unmarked, as a press right behind a release; quick taps on a slow line look the same, but their
    /// key was down too briefly to repeat.
    bool IsRepeat(const QEvent& event);

private:
    int key_ = 0;  // pressed last
    quint64 downSince_ = 0, releasedAt_ = 0;
    bool isRepeat_ = false;
};

/// Whether a repeated key press or hot key may take effect in the receiver.
bool MayRepeat(QObject& receiver, const QEvent& event);

/// Selects the whole number when the user clicks into a number field, so that typing 5 replaces a 1 instead
/// of making it 15. A click into the field that he has just clicked or typed in only moves the cursor, unless
/// the number is 0. A double click also selects everything: by itself, Qt stops at the decimal point. After a
/// click on a disabled field, no field has the focus.
class TNumberClicks {
public:
    /// To be called before the receiver handles the event.
    void Follow(QObject* receiver, const QEvent& event);

private:
    /// Whether the user is editing the field already.
    bool IsEditing(const QLineEdit& field) const;

    QPointer<QLineEdit> field_;  // being clicked, until the button is released
    // Receivers of the latest click and key press; null once the focus or the wheel has gone elsewhere.
    QPointer<QObject> clicked_, typed_;
    QPointF place_;  // of the click, in the field
    bool isDouble_ = false;
};

/// The application object, which applies the rules above to every event. On a Wayland desktop it runs through
/// XWayland unless the user has set a platform: Wayland doesn't let a program place its windows, keep one on
/// top, or pass the keyboard focus to another.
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
