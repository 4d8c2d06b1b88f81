#pragma once

#include <QLabel>

namespace controls {

/// A line for what comes by itself. It has its room with and without a text, so nothing moves under the
/// mouse; the tooltip has the whole text.
class TNoteLine : public QLabel {
public:
    explicit TNoteLine(QWidget* parent = nullptr);
    void Show(const QStringList& lines, const QColor& color);

protected:
    void paintEvent(QPaintEvent* event) override;
};

}  // namespace controls
