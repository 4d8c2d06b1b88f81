#pragma once

#include <QString>

#include <functional>

class QWidget;

namespace dialogs {

enum class ETextKind { Plain, Number, Password };

/// Asks for one line of text, and passes it to `take` when the user confirms. If that returns a sentence on
/// what is wrong with the text, the window shows the sentence and stays open.
void AskText(QWidget* parent, const QString& title, const QString& question,
             const std::function<QString(const QString&)>& take, ETextKind kind = ETextKind::Plain);

}  // namespace dialogs
