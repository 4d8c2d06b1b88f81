#pragma once

#include "tradeprog/windows/QueryPages.h"

class QPlainTextEdit;

namespace tradeprog::papers {

/// 交易所: shows the exchange's guide to its contracts. It is saved as Future.Txt in the program folder, and
/// replaced when the server has a newer one.
class TGuidePage : public TQueryPage {
    Q_OBJECT
public:
    explicit TGuidePage(TOrderDesk& desk);

    /// Shows the saved guide, and asks the server for a newer one.
    void Query() override;
    /// Downloads the guide in any case.
    void ReloadExchangeGuide();

private:
    QPlainTextEdit* MemoFutureInfo;
};

}  // namespace tradeprog::papers
