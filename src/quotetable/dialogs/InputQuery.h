#pragma once

#include <QString>

#include <optional>

class QLineEdit;
class QWidget;

namespace quotetable {

/// One line of text, empty when the user cancelled.
std::optional<QString> InputQuery2(const QString& caption, const QString& prompt, const QString& value,
                                   QWidget* parent);
/// Without blanks around it, and never an empty one.
std::optional<QString> AskForTitleModeName(const QString& value, QWidget* parent);

/// Names stand in lists that these characters divide, so "=", "," and "$" can't be typed or pasted.
void RefuseListMarks(QLineEdit& edit);

}  // namespace quotetable
