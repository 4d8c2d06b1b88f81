#pragma once

#include "dialogs/FormVSkin.h"

class QPushButton;

namespace dialogs {

/// The skinned question: two buttons, or one when `no` is empty. Enter answers yes, Escape no, both only when
/// there was time to read it (ReadingTime.h).
class TfrmMessageBox : public TFormVSkin {
    Q_OBJECT
public:
    TfrmMessageBox(const QString& text, const QString& title, const QString& yes = QStringLiteral("是"),
                   const QString& no = QStringLiteral("否"), QWidget* parent = nullptr);

    /// For what can't be undone: Enter answers no.
    void PresetNo();

private:
    QLabel* txtInfo;
    QPushButton* btnOK;
    QPushButton* btnCancel;
};

}  // namespace dialogs
