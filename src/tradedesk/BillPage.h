#pragma once

#include <QStringList>
#include <QWidget>

#include <functional>

#include "platform/Background.h"
#include "trading/LineRequest.h"

class QComboBox;
class QDateEdit;
class QPlainTextEdit;
class QPushButton;

namespace tradedesk {

/// Shows settlement bills, one below the other, and saves them to a file. A bill may take minutes, so it is
/// loaded in the background; a second press on the button asks anew.
class TBillPage : public QWidget {
    Q_OBJECT
public:
    /// Asks a server for the bill of these days (yyyymmdd). Runs on another thread, so it holds copies.
    using TAsk =
        std::function<trading::TTradeAnswer(int beginDate, int endDate, const platform::TCancelFlag* cancel)>;

    TBillPage(QComboBox* accounts, std::function<TAsk(int account)> question, QWidget* parent = nullptr);

private:
    void Query();
    void SaveFile();

    const std::function<TAsk(int account)> question_;
    platform::TBackgroundTask query_;
    QDateEdit* dtpBillB;
    QDateEdit* dtpBillE;
    QComboBox* cbbBillUserList;
    QPushButton* btnQueryBill;
    QPushButton* btnBillSave;
    QPlainTextEdit* AdvMemoBill;
    // Accounts and first and last days of the bills that are shown.
    QStringList accounts_;
    QList<int> days_;
};

}  // namespace tradedesk
