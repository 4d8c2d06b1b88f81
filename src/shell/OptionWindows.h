#pragma once

#include "datacenter/MarketData.h"
#include "dialogs/FormVSkin.h"

class QPlainTextEdit;
class QTreeWidget;

/// The small windows behind the entries of the menu.
namespace shell {

/// The last lines of the network log, growing.
class TfrmNetLog : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TfrmNetLog(QWidget* parent);
    ~TfrmNetLog() override;

private:
    QPlainTextEdit* lines_;
};

/// Server, state, last frame and tries of every quote session.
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
