#pragma once

#include <QComboBox>

#include "controls/Colors.h"

namespace dialogs {

/// A list of named colours. Its last entry opens a dialog for choosing any other colour.
class TColorBox : public QComboBox {
    Q_OBJECT

public:
    explicit TColorBox(QWidget* parent = nullptr);

    QColor GetColor() const;
    void SetColor(const QColor& color);

Q_SIGNALS:
    /// The user has chosen another colour.
    void ColorChosen(const QColor& color);

private:
    void AddColor(int index, const QString& name, const QColor& color);
    void Activate(int index);

    QColor color_;
};

/// Lets the user choose a font and its colour. Returns false if he cancelled. Without `withEffects`, colour,
/// underline and strike-out aren't offered.
bool AskColorFont(controls::TColorFont& font, QWidget* parent, bool withEffects = true);

}  // namespace dialogs
