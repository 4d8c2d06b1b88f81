#pragma once

#include <QString>

class QWidget;

namespace details {

/// Asks for another name of an instrument, without outer blanks; empty when the user cancelled.
QString AskNewProductName(QWidget* parent);

}  // namespace details
