#pragma once

#include <QDialog>

#include <optional>

class QAbstractButton;
class QLabel;

namespace dialogs {

/// Base of every window of the system: borderless, with a caption bar of its own.
///
/// A subclass puts its controls on `pnlClient` and sets the window title; the caption follows it. The three
/// buttons call virtual handlers. The window is moved by its caption and sized at its edges, not below 10
/// pixels and not while maximised. It opens no larger than the screen: what has no room there is scrolled.
///
/// A window that stays on top lets questions and messages over it, which it couldn't make room for.
///
/// A window that closes itself, as after an order's answer, stays until every question and message that was
/// opened over it is answered: it would take them along.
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

    bool event(QEvent* event) override;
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
    void FitScreen();
    void ScrollContents();

    QList<QWidget*> grips_;
    QPoint dragStart_;
    bool dragging_ = false;
    int boxes_ = 0;              // that run over this window
    std::optional<int> result_;  // of a window that closes when they are answered
};

/// Lets the window leave a minimised or hidden state and rise above the others.
void BringToFront(QWidget& window);

}  // namespace dialogs
