#pragma once

#include "datacenter/QuoteCode.h"

namespace pages {

/// A component that does something with a code that the user typed, which is more than showing the code that
/// its desk hands out: a quote table puts it into its sector.
class ITypedCode {
public:
    virtual ~ITypedCode() = default;
    /// For every code typed, the desk's present one too; after the desk has handed it out.
    virtual void TakeTypedCode(const datacenter::TQuoteCode& code) = 0;
};

}  // namespace pages
