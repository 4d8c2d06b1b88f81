#pragma once

#include <QWidget>

#include <array>

class QButtonGroup;
class QLabel;
class QProgressBar;
class QPushButton;

namespace kline {

/// A small window that controls a replay. It can be dragged with the mouse and stays on top.
class TFormRelay : public QWidget {
    Q_OBJECT
public:
    explicit TFormRelay(QWidget* parent);

    /// Simulated seconds for each step.
    int Speed() const;
    /// Allows the highest speed. Minute charts can't have it, as they would skip whole bars.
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
