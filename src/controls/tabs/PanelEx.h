#pragma once

#include <QWidget>

#include <functional>

namespace controls {

/// A panel that can be transparent, so that its parent is visible, and on which others can paint.
class TPanelEx : public QWidget {
    Q_OBJECT
public:
    explicit TPanelEx(QWidget* parent = nullptr);

    void SetTransparent(bool on);
    void SetColor(const QColor& color);

    /// Called after the panel's own painting.
    std::function<void(QPainter&)> OnPaint;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    bool transparent_ = false;
};

/// The base of pages and of the row of their titles. It gets the focus when clicked, and knows whether it is
/// closing.
class TBasePanelEx : public QWidget {
    Q_OBJECT
public:
    explicit TBasePanelEx(QWidget* parent = nullptr);

    /// Whether the panel is closing: it then has no title and ignores clicks.
    bool IsClosing() const { return closing_; }

protected:
    /// Called after every release of the left button.
    virtual void PanelClick(const QPoint& position);
    void mouseReleaseEvent(QMouseEvent* event) override;

    bool closing_ = false;
};

}  // namespace controls
