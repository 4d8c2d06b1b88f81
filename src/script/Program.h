#pragma once

#include "script/Nodes.h"

namespace script {

class TProgram {
public:
    struct TVariable {
        QString Name;
        TType Type;
    };

    /// What the nodes refer to: the library and the functions must live as long as they do.
    std::shared_ptr<const TLibrary> Library;
    std::vector<TVariable> Variables;  // by global slot
    std::vector<std::unique_ptr<TScriptFunction>> Functions;
    std::vector<std::unique_ptr<const TArrayBounds>> Arrays;  // of the declared types
    TStatementPtr Main;
    bool UsesElements = false;  // reads or writes single elements of series or texts by their numbers
};

}  // namespace script
