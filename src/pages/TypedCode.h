#pragma once

#include "datacenter/QuoteCode.h"

namespace pages {

/// For components that do more with a typed code than show it. For example, a quote table adds it to its
/// sector.
class ITypedCode {
public:
    virtual ~ITypedCode() = default;
    /// Called for every code that the user types, even if the desktop shows it already. The pages have got
    /// the code by then.
    virtual void TakeTypedCode(const datacenter::TQuoteCode& code) = 0;
};

}  // namespace pages
