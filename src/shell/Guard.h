#pragma once

#include <exception>

#include "foundation/Log.h"

namespace shell {

/// Runs a call into a page. What it throws is logged and ends there, so that one page can't stop the others.
template <typename TCall>
void Guarded(const char* what, TCall&& call) noexcept {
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
