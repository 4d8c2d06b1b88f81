#pragma once

#include <QLineEdit>

class QToolButton;

namespace controls {

/// A line of text that small arrows at its right, and the wheel while it has the focus, step up and down.
class TStepEdit : public QLineEdit {
    Q_OBJECT
public:
    /// `steps`: without it, a plain line.
    explicit TStepEdit(const QString& text, bool steps = true, QWidget* parent = nullptr);

    virtual void StepBy(int steps) = 0;

protected:
    bool HasSteps() const { return up_ != nullptr; }
    void wheelEvent(QWheelEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    QToolButton *up_ = nullptr, *down_ = nullptr;
    int turn_ = 0;
};

}  // namespace controls
