#pragma once

#include "dialogs/FormVSkin.h"

class QPushButton;

namespace dialogs {

/// A message box with two buttons, or with one if `no` is empty. Enter answers yes, Escape no. Answers that
/// come before the user can have read the text are ignored (ReadingTime.h).
class TfrmMessageBox : public TFormVSkin {
    Q_OBJECT
public:
    TfrmMessageBox(const QString& text, const QString& title, const QString& yes = QStringLiteral("是"),
                   const QString& no = QStringLiteral("否"), QWidget* parent = nullptr);

    /// Lets Enter answer no, for questions about something that can't be undone.
    void PresetNo();
    /// Moves the box to the left of this place, if it would open over it.
    void MoveBeside(const QRect& taken);

protected:
    /// Keeps arrow keys from going round, so that "→, Enter" always gives the answer on the right.
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QLabel* txtInfo;
    QPushButton* btnOK;
    QPushButton* btnCancel;
};

}  // namespace dialogs
