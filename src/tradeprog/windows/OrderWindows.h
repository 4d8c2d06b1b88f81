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

private:
    QWidget* NewAtOnceButtons(TOrderDesk& desk);

    TOrderPanel* panel_;
};

/// Closes one position, known by its number. Accepted: the positions may have changed.
class TUnitAppoint : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TUnitAppoint(TOrderDesk& desk, const TOrderDraft& position, QWidget* parent);

protected:
    void showEvent(QShowEvent* event) override;

private:
    TOrderPanel* panel_;
};

}  // namespace tradeprog
