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
        /// The current password, which the user has to type as the old one; a null text if only the server
        /// can check that.
        std::function<QString(int account, int kind)> GetPassword;
        /// Changes the password, and waits for the answer.
        std::function<trading::TTradeAnswer(int account, int kind, const QString& oldPassword,
                                            const QString& newPassword)>
            Change;
        QStringList Kinds = {};  // names of the passwords, if an account has several
    };
    TPasswordPage(QComboBox* accounts, TServer server, QWidget* parent = nullptr);

private:
    void AddKinds(QGridLayout& grid);
    void Change();
    /// What is wrong with the input, and the field to correct; an empty text if nothing is.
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
