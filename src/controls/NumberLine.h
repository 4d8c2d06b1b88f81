#pragma once

#include <QLineEdit>

namespace controls {

/// A field for one number. A pasted number is written without separators and units. Any other text is kept,
/// and no old value replaces it: the user can see what he has entered, and the window refuses it.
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
