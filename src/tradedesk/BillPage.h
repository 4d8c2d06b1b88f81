#pragma once

#include <QWidget>

#include <functional>

#include "trading/LineRequest.h"

class QComboBox;
class QDateEdit;
class QPlainTextEdit;
class QPushButton;

namespace tradedesk {

/// Settlement bills. They may take minutes, so they come in the background.
class TBillPage : public QWidget {
    Q_OBJECT
public:
    /// Asks a server for these days, yyyymmdd; on another thread, so it holds copies.
    using TAsk =
        std::function<trading::TTradeAnswer(int beginDate, int endDate, const platform::TCancelFlag* cancel)>;

    TBillPage(QComboBox* accounts, std::function<TAsk(int account)> question, QWidget* parent = nullptr);

private:
    void Query();
    void SaveFile();

    const std::function<TAsk(int account)> question_;
    QDateEdit* dtpBillB;
    QDateEdit* dtpBillE;
    QComboBox* cbbBillUserList;
    QPushButton* btnQueryBill;
    QPushButton* btnBillSave;
    QPlainTextEdit* AdvMemoBill;
};

}  // namespace tradedesk
