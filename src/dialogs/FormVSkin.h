#pragma once

#include "dialogs/FormPlace.h"
#include "dialogs/Keyboard.h"
#include "dialogs/OpenMessageBoxes.h"

class QAbstractButton;
class QLabel;

namespace dialogs {

/// Base of every window of the system: borderless, with a caption bar of its own.
///
/// A subclass puts its controls on `pnlClient` and sets the window title; the caption follows it. The three
/// buttons call virtual handlers. The window is moved by its caption and sized at its edges, not below 10
/// pixels and not while maximised. Its place on the screen is the matter of TFormPlace, questions and
/// messages over it that of TOpenMessageBoxes.
class TFormVSkin : public QDialog {
    Q_OBJECT
public:
    explicit TFormVSkin(QWidget* parent = nullptr);

    /// The window that stands for the program: any window's minimise button minimises it too.
    static void SetMainForm(QWidget* mainForm);
    static QWidget* GetMainForm();

    void setVisible(bool visible) override;
    int exec() override;
    void done(int result) override;

protected:
    virtual void btnMinClick();
    virtual void btnNormalClick();
    /// Closes the window; one that is not deleted on closing is only hidden.
    virtual void btnCloseClick();

    void showEvent(QShowEvent* event) override;
    void changeEvent(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

    QWidget* pnlCaptionCenter;
    QLabel* LabelCaption;
    QAbstractButton* btnMin;
    QAbstractButton* btnNormal;
    QAbstractButton* btnClose;
    QWidget* pnlClient;
    /// What scrolls on a screen that is too low: all of pnlClient, unless a subclass keeps its buttons in
    /// view.
    QWidget* Scrolled;
    /// Escape ends a question; it closes a window beside others only where nothing typed is lost.
    bool ClosesByEscape = false;

private:
    void PlaceGrips();

    TFormPlace place_{*this};
    TOpenMessageBoxes above_{*this};
    QList<QWidget*> grips_;
    QPoint dragStart_;
    bool dragging_ = false;
};

}  // namespace dialogs
