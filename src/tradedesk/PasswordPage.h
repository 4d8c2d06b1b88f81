#pragma once

#include <QWidget>

#include <functional>

#include "trading/LineRequest.h"

class QButtonGroup;
class QComboBox;
class QGridLayout;
class QLineEdit;
class QPushButton;

namespace tradedesk {

/// Changes a password of an account that is logged in.
class TPasswordPage : public QWidget {
    Q_OBJECT
public:
    struct TServer {
        /// The password that the user has to know; a null text when only the server can tell.
        std::function<QString(int account, int kind)> GetPassword;
        /// Waits for the answer.
        std::function<trading::TTradeAnswer(int account, int kind, const QString& oldPassword,
                                            const QString& newPassword)>
            Change;
        QStringList Kinds = {};  // of passwords, when there are several
    };
    TPasswordPage(QComboBox* accounts, TServer server, QWidget* parent = nullptr);

private:
    void AddKinds(QGridLayout& grid);
    void Change();
    /// What is wrong with the input, and where; no text when nothing is.
    std::pair<QString, QWidget*> FindFault() const;
    int Kind() const;

    const TServer server_;
    QComboBox* cbbMDUserList;
    QLineEdit* EditPasOld;
    QLineEdit* EditPasNew;
    QLineEdit* EditPasNewT;
    QButtonGroup* kinds_;
    QPushButton* btnModiPas;
};

}  // namespace tradedesk
