#pragma once

#include <functional>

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

/// Asks for one line of text. What `take` answers is why the text won't do: the window then stays for
/// another.
void AskText(QWidget* parent, const QString& title, const QString& question,
             const std::function<QString(const QString&)>& take);

}  // namespace shell
