#pragma once

#include <QString>

#include <functional>

class QWidget;

namespace dialogs {

enum class ETextKind { Plain, Number, Password };

/// Asks for one line of text. What `take` answers is why the text won't do: the window then stays for
/// another.
void AskText(QWidget* parent, const QString& title, const QString& question,
             const std::function<QString(const QString&)>& take, ETextKind kind = ETextKind::Plain);

}  // namespace dialogs
