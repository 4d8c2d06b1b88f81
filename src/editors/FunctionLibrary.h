#pragma once

#include "editors/CodeEditor.h"

namespace editors {

/// What the delivered help knows of a function of the formula language.
struct TFunctionInfo {
    QString Category, Name, Key;
    QString Syntax;  // as it is put into a formula
    QString Params, ParamType, Memo, Example;
};

/// User\parsefunc.xml; empty without the file.
std::vector<TFunctionInfo> LoadFunctions();

/// Gives the editor the words of the formula language: those of the script engine, the functions with their
/// hints, and the names that System\parfunc.dat lists.
void SetFormulaWords(TCodeEditor& editor, const std::vector<TFunctionInfo>& functions);

}  // namespace editors
