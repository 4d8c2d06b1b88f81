#pragma once

#include <QStringList>

/// The skins of the client, from the resource file ZorvanSkin.rcc beside the program. Without that file there
/// is only the built-in look.
namespace tradeprog::money {

/// 0 without the resource file.
int GetSkinCount();
/// The names in the resource file: Skin0, Skin1 ...
QStringList SkinNames();
/// Does nothing if there is no skin with this number.
void ApplySkin(int number);

}  // namespace tradeprog::money
