#pragma once

#include <QDialog>
#include <QPointer>

#include <optional>

namespace dialogs {

/// Takes care of the message boxes that are open in front of a window. A window that stays on top doesn't
/// while there is one, as it could cover the box. A window that closes itself, for example after an order was
/// answered, waits until all boxes are answered, as they would close with it.
class TOpenMessageBoxes : public QObject {
    Q_OBJECT
public:
    using THeld = QList<QPointer<TOpenMessageBoxes>>;

    explicit TOpenMessageBoxes(QDialog& form);

    /// To be called before a box opens in front of `owner`, with `Release` after it has closed. Also counts
    /// the box for the windows that own `owner`.
    static THeld Hold(QWidget* owner);
    static void Release(const THeld& held);

    /// Closes the window with this result, as soon as no box is open.
    void Close(int result);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QDialog& form_;
    int boxes_ = 0;
    std::optional<int> result_;  // set if the window closes when all boxes are answered
};

}  // namespace dialogs
