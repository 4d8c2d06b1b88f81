#pragma once

#include <QComboBox>

#include "controls/Colors.h"

namespace dialogs {

/// A list of colours by name; the last entry leads to every other one.
class TColorBox : public QComboBox {
    Q_OBJECT

public:
    explicit TColorBox(QWidget* parent = nullptr);

    QColor GetColor() const;
    void SetColor(const QColor& color);

Q_SIGNALS:
    /// By the user.
    void ColorChosen(const QColor& color);

private:
    void AddColor(int index, const QString& name, const QColor& color);
    void Activate(int index);

    QColor color_;
};

/// Font, size, effects and colour. False when the user cancelled.
/// Without `withEffects` colour, underline and strike-out aren't offered.
bool AskColorFont(controls::TColorFont& font, QWidget* parent, bool withEffects = true);

}  // namespace dialogs
