#pragma once

#include <QStringList>

class QWidget;

namespace tradedesk {

/// What the fields of an order window show. A window that closes after its order compares: it stays when the
/// user has begun the next one while he waited.
QStringList FieldTexts(const QWidget& window);

}  // namespace tradedesk
