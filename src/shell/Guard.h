#pragma once

#include <exception>

#include "foundation/Log.h"

namespace shell {

/// Calls a page, and logs any exception instead of passing it on, so that one page can't stop the others.
template <typename TCall>
void RunGuarded(const char* what, TCall&& call) noexcept {
    try {
        call();
    } catch (const std::exception& error) {
        foundation::WriteLog(
            QStringLiteral("%1: %2").arg(QLatin1String(what), QString::fromUtf8(error.what())));
    } catch (...) {
        foundation::WriteLog(QStringLiteral("%1: unknown error").arg(QLatin1String(what)));
    }
}

}  // namespace shell
