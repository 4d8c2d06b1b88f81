#pragma once

#include <QElapsedTimer>

#include "dialogs/FormVSkin.h"

class QPushButton;

namespace dialogs {

/// The skinned question: two buttons, or one when `no` is empty. Enter answers yes, Escape no.
class TfrmMessageBox : public TFormVSkin {
    Q_OBJECT
public:
    TfrmMessageBox(const QString& text, const QString& title, const QString& yes = QStringLiteral("是"),
                   const QString& no = QStringLiteral("否"), QWidget* parent = nullptr);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QLabel* txtInfo;
    QPushButton* btnOK;
    QPushButton* btnCancel;
    QElapsedTimer opened_;
};

}  // namespace dialogs
