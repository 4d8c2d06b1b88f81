#pragma once

#include <QDialog>
#include <QPointer>

#include <optional>

namespace dialogs {

/// The questions and messages over a window.
///
/// A window that stays on top lets them over it, which it couldn't make room for. One that closes itself, as
/// after an order's answer, stays until all of them are answered: it would take them along.
class TOpenMessageBoxes : public QObject {
    Q_OBJECT
public:
    using THeld = QList<QPointer<TOpenMessageBoxes>>;

    explicit TOpenMessageBoxes(QDialog& form);

    /// A box runs over this owner, and over those that own it.
    static THeld Hold(QWidget* owner);
    static void Release(const THeld& held);

    /// Closes the window with this result, perhaps later.
    void Close(int result);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QDialog& form_;
    int boxes_ = 0;
    std::optional<int> result_;  // of a window that closes when they are answered
};

}  // namespace dialogs
