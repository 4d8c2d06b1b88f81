#pragma once

#include <QWidget>

#include "controls/grid/ReportList.h"
#include "tradesets/PageSetAccount.h"
#include "tradesets/ZyqStore.h"
#include "trading/PreOrderSender.h"

class QButtonGroup;
class QPushButton;

namespace tradesets {

/// The page 预埋单: orders that are kept on this computer until the user sends them.
class TPreOrderPage : public QWidget {
    Q_OBJECT
public:
    TPreOrderPage(TPageSetAccount& account, std::shared_ptr<TZyqStore> store);

private:
    void ShowRows();
    void Send(const QList<QStringList>& rows);
    void Delete(const QList<QStringList>& rows);

    TPageSetAccount& account_;
    const std::shared_ptr<TZyqStore> store_;
    trading::TPreOrderSender sender_;
    QButtonGroup* rgZyqQueryPreMode;
    QList<QPushButton*> commits_;
    controls::TReportList* lvZyqPre;
};

}  // namespace tradesets
