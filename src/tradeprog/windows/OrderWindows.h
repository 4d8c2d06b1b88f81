#pragma once

#include "dialogs/FormVSkin.h"
#include "tradeprog/windows/OrderPanel.h"

namespace tradeprog {

/// A small window for orders alone, in place of the main window.
class TUnitEasy : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TUnitEasy(TOrderDesk& desk);

    QString GetCode() const { return panel_->GetCode(); }

Q_SIGNALS:
    void Closed();

protected:
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    QWidget* NewAtOnceButtons();

    TOrderPanel* panel_;
};

/// Closes one position, known by its number. It takes one order; the first letter of another one ends it too.
class TUnitAppoint : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TUnitAppoint(TOrderDesk& desk, const TOrderDraft& position, QWidget* parent);

    /// The beginning of the next order, typed before another window had the keyboard.
    std::vector<std::unique_ptr<QKeyEvent>> KeysBehind;

protected:
    void showEvent(QShowEvent* event) override;

private:
    TOrderPanel* panel_;
};

}  // namespace tradeprog
