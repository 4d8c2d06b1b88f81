#pragma once

#include "editors/CodeEditor.h"

namespace editors {

/// A function of the formula language, as the delivered help describes it.
struct TFunctionInfo {
    QString Category, Name, Key;
    QString Syntax;  // the text that is inserted into a formula
    QString Params, ParamType, Memo, Example;
};

/// Reads User\parsefunc.xml; empty without that file.
std::vector<TFunctionInfo> LoadFunctions();

/// Gives the editor the words of the formula language: the reserved words, the functions with their hints,
/// and the names in System\parfunc.dat.
void SetFormulaWords(TCodeEditor& editor, const std::vector<TFunctionInfo>& functions);

}  // namespace editors
