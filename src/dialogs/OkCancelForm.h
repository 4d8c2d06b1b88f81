#pragma once

#include "dialogs/FormVSkin.h"

class QHBoxLayout;
class QPushButton;
class QVBoxLayout;

namespace dialogs {

/// A dialog of the user's settings and choices: its contents above one line with "确定" and "取消".
class TOkCancelForm : public TFormVSkin {
    Q_OBJECT
public:
    /// Belongs to the window of `parent`, without one to the main window.
    explicit TOkCancelForm(const QString& title, QWidget* parent);

protected:
    /// Closes the window; a subclass first checks what was typed, and may keep it open.
    virtual void OkClick() { accept(); }
    /// Tab goes through the contents as they stand and then to the buttons. Unless the subclass has chosen
    /// otherwise, the first field has the focus.
    void showEvent(QShowEvent* event) override;
    /// For windows where Enter goes on to the next thing: only the mouse confirms.
    void IgnoreEnter();

    QVBoxLayout* Contents;
    QHBoxLayout* Buttons;  // widgets inserted in front stand at the left
    QPushButton* ButtonOk;
    QPushButton* ButtonCancel;

private:
    bool isOrdered_ = false;
};

}  // namespace dialogs
