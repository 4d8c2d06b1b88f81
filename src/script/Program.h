#pragma once

#include "script/Nodes.h"

namespace script {

class TProgram {
public:
    struct TVariable {
        QString Name;
        TType Type;
    };

    /// The nodes refer to the library and the functions, so these must live as long.
    std::shared_ptr<const TLibrary> Library;
    std::vector<TVariable> Variables;  // by global slot
    std::vector<std::unique_ptr<TScriptFunction>> Functions;
    std::vector<std::unique_ptr<const TArrayBounds>> Arrays;  // for the types of variables
    TStatementPtr Main;
    bool UsesElements = false;  // whether it accesses elements of series or texts by their index
};

}  // namespace script
