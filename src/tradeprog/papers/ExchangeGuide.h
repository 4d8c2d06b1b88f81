#pragma once

#include "tradeprog/windows/QueryPages.h"

class QPlainTextEdit;

namespace tradeprog::papers {

/// 交易所: the exchange's guide to its contracts. Future.Txt in the program folder keeps it; a newer one of
/// the server takes its place.
class TGuidePage : public TQueryPage {
    Q_OBJECT
public:
    explicit TGuidePage(TOrderDesk& desk);

    /// Asks whether the server has a newer one.
    void Query() override;
    /// Downloads it in any case.
    void ReloadExchangeGuide();

private:
    QPlainTextEdit* MemoFutureInfo;
};

}  // namespace tradeprog::papers
