#pragma once

#include "datacenter/MarketData.h"
#include "dialogs/FormVSkin.h"

class QPlainTextEdit;
class QTreeWidget;

/// The small windows that the menu opens.
namespace shell {

/// Shows the latest lines of the network log, and new ones as they come.
class TfrmNetLog : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TfrmNetLog(QWidget* parent);
    ~TfrmNetLog() override;

private:
    QPlainTextEdit* lines_;
};

/// Shows server, state, time of the latest data and number of retries for each quote session.
class TfrmNetStatus : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TfrmNetStatus(const datacenter::TMarketData& market, QWidget* parent);

private:
    void Fill();

    const datacenter::TMarketData& market_;
    QTreeWidget* sessions_;
};

class TfrmAbout : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TfrmAbout(QWidget* parent);
};

}  // namespace shell
