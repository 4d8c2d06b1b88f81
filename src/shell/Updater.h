#pragma once

#include <QString>

/// Starts the updater, a program of its own in the program folder.
namespace shell {

bool HasUpdater();
/// Puts a new version of the updater in place when there is one, and starts it without waiting.
void StartUpdater();
/// The text behind the command 更新信息: whether an update is waiting in the program folder.
QString UpdateInformation();

}  // namespace shell
