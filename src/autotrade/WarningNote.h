#pragma once

#include <QTimer>

#include "dialogs/FormVSkin.h"

class QPlainTextEdit;
class QPushButton;

namespace autotrade {

/// What automatic trading has to tell at once. It comes to the front without the keyboard, so that no key
/// meant for an order closes it unread, and gathers what comes while it is open.
class TWarningNote : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TWarningNote(QWidget* parent);

    void Add(const QString& text);

private:
    void EnableClosing(bool on);

    QPlainTextEdit* text_;
    QPushButton* close_;
    QTimer unread_;
};

}  // namespace autotrade
