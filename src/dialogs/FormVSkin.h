#pragma once

#include "dialogs/FormPlace.h"
#include "dialogs/Keyboard.h"
#include "dialogs/OpenMessageBoxes.h"

class QAbstractButton;
class QLabel;

namespace dialogs {

/// Base class of the programs' windows, which have a caption bar of their own instead of the system's frame.
///
/// Subclasses put their controls on `pnlClient`, and set the window title, which the caption shows. The three
/// buttons call virtual functions. The user moves the window by its caption, and resizes it at its edges.
class TFormVSkin : public QDialog {
    Q_OBJECT
public:
    explicit TFormVSkin(QWidget* parent = nullptr);

    /// Sets the program's main window. The minimise button of any window minimises this one, too.
    static void SetMainForm(QWidget* mainForm);
    static QWidget* GetMainForm();

    void setVisible(bool visible) override;
    int exec() override;
    void done(int result) override;

protected:
    virtual void btnMinClick();
    virtual void btnNormalClick();
    /// Closes the window. Without `Qt::WA_DeleteOnClose` it is only hidden.
    virtual void btnCloseClick();

    void showEvent(QShowEvent* event) override;
    void changeEvent(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    /// Moves the window. To be called for all mouse events of a part by which it can be dragged.
    void Drag(const QMouseEvent& event);

    QWidget* pnlCaptionCenter;
    QLabel* LabelCaption;
    QAbstractButton* btnMin;
    QAbstractButton* btnNormal;
    QAbstractButton* btnClose;
    QWidget* pnlClient;
    /// The part that scrolls if the screen is too low: all of `pnlClient`, unless a subclass chooses a
    /// smaller part, so that its buttons stay visible.
    QWidget* Scrolled;
    /// Whether Escape closes the window, which is only right if no typed text is lost. Modal windows are
    /// always closed by Escape.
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
