#pragma once

#include "dialogs/FormVSkin.h"

class QHBoxLayout;
class QPushButton;
class QVBoxLayout;

namespace dialogs {

/// Base class of dialogs with the buttons "确定" and "取消" below their contents.
class TOkCancelForm : public TFormVSkin {
    Q_OBJECT
public:
    /// The dialog belongs to the window of `parent`, or to the main window if that is nullptr.
    explicit TOkCancelForm(const QString& title, QWidget* parent);

protected:
    /// Called when the user confirms. Subclasses check the input, and only close the dialog if it is right.
    virtual void OkClick() { accept(); }
    /// Lets Tab go through the contents in their visible order, then to the buttons. The first field gets the
    /// focus, unless the subclass has chosen another one.
    void showEvent(QShowEvent* event) override;
    /// Prevents Enter from confirming the dialog, for dialogs in which Enter has another use.
    void IgnoreEnter();

    QVBoxLayout* Contents;
    QHBoxLayout* Buttons;  // the row with the two buttons; widgets inserted at index 0 are at its left
    QPushButton* ButtonOk;
    QPushButton* ButtonCancel;

private:
    bool isOrdered_ = false;
};

}  // namespace dialogs
