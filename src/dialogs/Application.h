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

/// A double click takes the whole of a number. Fields take the digits on one side of the point, and what is
/// typed over them makes another price. Of a number that nobody typed, as it came with a quote or was ordered
/// already, the click that reaches the field is enough: a 5 behind it would be 15. So is the first one where
/// the program has led there. Of a 0 it is any click.
class TNumberClicks {
public:
    /// Before the receiver handles the event.
    void Follow(QObject* receiver, const QEvent& event);

private:
    QPointer<QLineEdit> field_;     // of the click that still holds the button
    QPointer<QLineEdit> selected_;  // by the latest one: the next means a place in it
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
