#pragma once

#include <QStringList>

/// The looks that the client can take, from a library of resources beside the program: ZorvanSkin.rcc.
/// Without it there is the built-in look alone.
namespace tradeprog::money {

/// 0 without the library.
int GetSkinCount();
/// Names as the library has them: Skin0, Skin1 ...
QStringList SkinNames();
/// A number that the library lacks changes nothing.
void ApplySkin(int number);

}  // namespace tradeprog::money
