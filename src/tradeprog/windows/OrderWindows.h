#pragma once

#include "dialogs/FormVSkin.h"
#include "platform/InstanceLock.h"
#include "tradeprog/windows/OrderPanel.h"

namespace tradeprog {

/// The quick-order window, which has only the order panel and replaces the main window.
class TUnitEasy : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TUnitEasy(TOrderDesk& desk);

    QString GetCode() const { return panel_->GetCode(); }
    /// To be called before the window opens. Places it over the main window the first time, but not exactly
    /// over those of other running programs, which may be for other accounts.
    void PlaceOver(const QWidget& owner);

Q_SIGNALS:
    void Closed();

protected:
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    QWidget* NewAtOnceButtons();

    TOrderPanel* panel_;
    std::unique_ptr<platform::TInstanceLock> place_;  // keeps other programs from the same place
};

/// A window that closes one position, identified by its number. It ends after one order, or when the user
/// types the first letter of another one.
class TUnitAppoint : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TUnitAppoint(TOrderDesk& desk, const TOrderDraft& position, QWidget* parent);

    /// The first keys of the next order, if they were typed into this window.
    std::vector<std::unique_ptr<QKeyEvent>> KeysBehind;

protected:
    void showEvent(QShowEvent* event) override;

private:
    TOrderPanel* panel_;
};

}  // namespace tradeprog
