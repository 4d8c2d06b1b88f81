#pragma once

#include <QApplication>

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

/// The application object, whose events run under that rule.
class TApplication : public QApplication {
    Q_OBJECT
public:
    using QApplication::QApplication;
    bool notify(QObject* receiver, QEvent* event) override {
        if (heldKeys_.IsUnmarkedRepeat(*event)) {
            event->accept();
            return true;
        }
        return Errors.Run([&] { return QApplication::notify(receiver, event); });
    }

    TUnhandledErrors Errors;

private:
    THeldKeys heldKeys_;
};

}  // namespace dialogs
