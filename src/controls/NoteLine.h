#pragma once

#include <QLabel>

namespace controls {

/// A line for messages that come by themselves. It is as high without a text as with one, so that nothing
/// moves under the mouse. The tool tip has the whole text.
class TNoteLine : public QLabel {
public:
    explicit TNoteLine(QWidget* parent = nullptr);
    void Show(const QStringList& lines, const QColor& color);

protected:
    void paintEvent(QPaintEvent* event) override;
};

}  // namespace controls
