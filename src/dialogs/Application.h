#pragma once

#include <QApplication>
#include <QLineEdit>
#include <QPointer>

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

/// Finds the presses that a held key goes on sending although nobody pressed it again. X11 marks most of them
/// as repeated, but not all: an Enter that is held too long would answer the next question.
class THeldKeys {
public:
    bool IsUnmarkedRepeat(const QEvent& event);

private:
    int releasedKey_ = 0;
    quint64 releasedAt_ = 0;
};

/// Enter that goes on being held over a button or a dialog: it would press again and again.
bool IsHeldEnter(const QObject& receiver, const QEvent& event);

/// A double click takes the whole of a number. Fields take the digits on one side of the point, and what is
/// typed over them makes another price.
class TNumberClicks {
public:
    /// Before the receiver handles the event.
    void Follow(QObject* receiver, const QEvent& event);

private:
    QPointer<QLineEdit> field_;  // of the double click that still holds the button
};

/// The application object, whose events run under these rules.
class TApplication : public QApplication {
    Q_OBJECT
public:
    using QApplication::QApplication;
    bool notify(QObject* receiver, QEvent* event) override {
        if (heldKeys_.IsUnmarkedRepeat(*event) || IsHeldEnter(*receiver, *event)) {
            event->accept();
            return true;
        }
        numberClicks_.Follow(receiver, *event);
        return Errors.Run([&] { return QApplication::notify(receiver, event); });
    }

    TUnhandledErrors Errors;

private:
    THeldKeys heldKeys_;
    TNumberClicks numberClicks_;
};

}  // namespace dialogs
