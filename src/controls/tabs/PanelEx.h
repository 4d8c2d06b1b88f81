#pragma once

#include <QWidget>

#include <functional>

namespace controls {

/// A panel that can let its parent's picture through, and that others may paint on.
class TPanelEx : public QWidget {
    Q_OBJECT
public:
    explicit TPanelEx(QWidget* parent = nullptr);

    void SetTransparent(bool on);
    void SetColor(const QColor& color);

    /// Runs after the panel's own painting.
    std::function<void(QPainter&)> OnPaint;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    bool transparent_ = false;
};

/// Base of tab sheets and tab heads: takes the focus when clicked, and knows when it is about to go.
class TBasePanelEx : public QWidget {
    Q_OBJECT
public:
    explicit TBasePanelEx(QWidget* parent = nullptr);

    /// A closing panel is neither shown as a title nor clicked any more.
    bool IsClosing() const { return closing_; }

protected:
    /// After every release of the left button.
    virtual void PanelClick(const QPoint& position);
    void mouseReleaseEvent(QMouseEvent* event) override;

    bool closing_ = false;
};

}  // namespace controls
