#pragma once

#include <QWidget>

#include "datacenter/MarketData.h"
#include "pages/PageInterfaces.h"

class QLabel;

namespace shell {

/// The bar at the bottom of the main window: a light per quote server, the news ticker, the user and the
/// clock.
class TStatusStrip : public QWidget {
    Q_OBJECT
public:
    explicit TStatusStrip(QWidget* parent);

    void SetStatus(const std::vector<datacenter::TSessionStatus>& status);
    void SetUser(const QString& user);
    /// Shows these lines in turn. `open` is called with the key of a line that the user clicks.
    void SetTicker(const QList<pages::TTickerLine>& lines, std::function<void(const QString&)> open);
    /// Shows a text in place of the ticker for ten seconds.
    void ShowInfo(const QString& text);
    /// To be called twice a second. Moves the ticker on and shows the market's time.
    void Tick(foundation::TSec1900 marketTime);

    static QString StateText(datacenter::ESessionState state);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void ShowLine(const pages::TTickerLine& line);

    QWidget* lights_;
    QLabel* ticker_;
    QLabel* user_;
    QLabel* clock_;
    QList<pages::TTickerLine> lines_;
    std::function<void(const QString&)> open_;
    QString key_;  // of the displayed line
    int line_ = 0;
    int ticksLeft_ = 0;
};

}  // namespace shell
