#pragma once

#include <QStringList>
#include <QWidget>

#include "datacenter/MarketData.h"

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
    void SetTicker(const QStringList& lines);
    /// In the ticker's place for a while.
    void ShowInfo(const QString& text);
    /// Twice a second: moves the clock and the ticker on.
    void Tick();

    static QString StateText(datacenter::ESessionState state);

private:
    void ShowLine(const QString& text);

    QWidget* lights_;
    QLabel* ticker_;
    QLabel* user_;
    QLabel* clock_;
    QStringList lines_;
    int line_ = 0;
    int ticksLeft_ = 0;
};

}  // namespace shell
