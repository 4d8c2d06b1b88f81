#pragma once

#include <QWidget>

#include "platform/Background.h"
#include "tradedesk/TradeDesk.h"

class QComboBox;
class QDateEdit;
class QLineEdit;
class QPlainTextEdit;
class QPushButton;

namespace tradewin {

/// Changes the trading password of an account that is logged in.
class TPasswordPage : public QWidget {
    Q_OBJECT
public:
    explicit TPasswordPage(tradedesk::ITradeDesk& desk, QWidget* parent = nullptr);

private:
    void Change();
    /// What is wrong with the input, and where; no text when nothing is.
    std::pair<QString, QWidget*> FindFault() const;

    tradedesk::ITradeDesk& desk_;
    QComboBox* cbbMDUserList;
    QLineEdit* EditPasOld;
    QLineEdit* EditPasNew;
    QLineEdit* EditPasNewT;
    QPushButton* btnModiPas;
};

/// Settlement bills. They may take minutes, so they come in the background.
class TBillPage : public QWidget {
    Q_OBJECT
public:
    explicit TBillPage(tradedesk::ITradeDesk& desk, QWidget* parent = nullptr);

private:
    void Query();
    void SaveFile();

    tradedesk::ITradeDesk& desk_;
    QDateEdit* dtpBillB;
    QDateEdit* dtpBillE;
    QComboBox* cbbBillUserList;
    QPushButton* btnQueryBill;
    QPushButton* btnBillSave;
    QPlainTextEdit* AdvMemoBill;
};

}  // namespace tradewin
