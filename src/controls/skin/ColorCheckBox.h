#pragma once

#include <QCheckBox>

namespace controls {

/// The check box of all windows: a flat white box in front of the caption. It paints its whole area itself.
class TColorCheckBox : public QCheckBox {
    Q_OBJECT
public:
    explicit TColorCheckBox(const QString& text = {}, QWidget* parent = nullptr);
    explicit TColorCheckBox(QWidget* parent) : TColorCheckBox(QString(), parent) {}

    /// The background of the whole control; by default, the colour of the window.
    QColor GetColor() const;
    void SetColor(const QColor& color);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void paintEvent(QPaintEvent* event) override;
    bool hitButton(const QPoint& position) const override { return rect().contains(position); }

private:
    QColor color_;  // invalid: the window's
};

using TCheckBox = TColorCheckBox;

}  // namespace controls
