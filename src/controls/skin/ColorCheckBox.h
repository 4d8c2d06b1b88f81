#pragma once

#include <QCheckBox>

namespace controls {

/// The check box of every window: paints its whole area itself, a flat white box in front of the caption.
class TColorCheckBox : public QCheckBox {
    Q_OBJECT
public:
    explicit TColorCheckBox(const QString& text = {}, QWidget* parent = nullptr);
    explicit TColorCheckBox(QWidget* parent) : TColorCheckBox(QString(), parent) {}

    /// Fill of the whole control; until set, the colour of the window around it.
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
