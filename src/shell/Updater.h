#pragma once

#include <QString>

/// The terminal's side of the updater, a program of its own in the program folder.
namespace shell {

bool HasUpdater();
/// Puts a new version of the updater in place when there is one, and starts it without waiting.
void StartUpdater();
/// What the menu command tells: whether an update waits in the program folder.
QString UpdateInformation();

}  // namespace shell
