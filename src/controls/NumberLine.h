#pragma once

#include <QLineEdit>

namespace controls {

/// A line for one number. What is pasted stands there as the number that it means. Nothing that the user
/// enters is dropped, and nothing old comes back in its place: what is no number can be seen, and the window
/// refuses it.
class TNumberLine : public QLineEdit {
    Q_OBJECT
public:
    explicit TNumberLine(const QString& text = {}, QWidget* parent = nullptr);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    class TReader;
    TReader* reader_;
};

}  // namespace controls
