#pragma once

#include <QWidget>

#include <array>

class QButtonGroup;
class QLabel;
class QProgressBar;
class QPushButton;

namespace kline {

/// The small window that steers a replay. It can be dragged anywhere and stays above the others.
class TFormRelay : public QWidget {
    Q_OBJECT
public:
    explicit TFormRelay(QWidget* parent);

    /// Simulated seconds for each step.
    int Speed() const;
    /// Minute charts would jump over whole bars at the highest speed.
    void AllowHighestSpeed(bool allowed);

    void SetStatus(const QString& text);
    void SetReady(bool ready);
    void SetPaused(bool paused);
    void SetProgress(int position, int count);

Q_SIGNALS:
    void DataWanted();
    void Played();
    void Paused();
    void Left();

protected:
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    void ChangeSpeed(int direction);

    QButtonGroup* speeds_;
    std::array<QPushButton*, 4> steering_;  // play, pause, slower, faster
    QProgressBar* progress_;
    QLabel* status_;
    QPoint dragFrom_;
};

}  // namespace kline
