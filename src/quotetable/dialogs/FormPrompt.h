#pragma once

#include <QStringList>

class QWidget;

namespace quotetable {

class TPriceGlobalData;

/// Whether the user wants these sectors gone. The question has a box that turns it off for good; without a
/// name there is nothing to ask.
bool ConfirmSectorDelete(TPriceGlobalData& model, const QStringList& names, QWidget* parent);

}  // namespace quotetable
