#include "editors/FunctionLibrary.h"

#include "foundation/Log.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

#include <algorithm>

namespace editors {

std::vector<TFunctionInfo> LoadFunctions() {
    const platform::TXmlLoadResult file =
        platform::LoadXmlFile(platform::AppPath(QStringLiteral("User/parsefunc.xml")));
    if (!file.Error.isEmpty()) foundation::WriteLog(file.Error);
    std::vector<TFunctionInfo> functions;
    for (QDomElement category = file.Document.documentElement().firstChildElement(); !category.isNull();
         category = category.nextSiblingElement())
        for (QDomElement element = category.firstChildElement(); !element.isNull();
             element = element.nextSiblingElement()) {
            TFunctionInfo info;
            info.Category = category.namespaceURI();
            info.Name = element.attribute(QStringLiteral("name")).trimmed();
            info.Key = element.attribute(QStringLiteral("key"));
            if (info.Name.isEmpty()) continue;
            const auto text = [&element](const char* child) {
                return element.firstChildElement(QString::fromLatin1(child)).text().trimmed();
            };
            info.Syntax = text("parse");
            info.Params = text("param");
            info.ParamType =
                element.firstChildElement(QStringLiteral("param")).attribute(QStringLiteral("iType"));
            info.Memo = text("memo");
            info.Example = text("example");
            functions.push_back(info);
        }
    return functions;
}

void SetFormulaWords(TCodeEditor& editor, const std::vector<TFunctionInfo>& functions) {
    editor.SetReservedWords(QStringLiteral("and array as begin case const div do downto else end except "
                                           "exit finally for function if in is mod not of or procedure "
                                           "repeat shl shr then to try until var while with xor break "
                                           "continue true false")
                                .split(u' '));
    std::vector<TCodeWord> words;
    for (const TFunctionInfo& function : functions) {
        QString hint;
        if (!function.Syntax.isEmpty())
            hint = function.Category + u'-' + function.Name + u'\n' + function.Syntax;
        words.push_back({function.Name, hint});
    }
    const platform::TIniFile file(platform::AppPath(QStringLiteral("System/parfunc.dat")));
    for (const QString& name : file.ReadSection(QStringLiteral("FUNCTION"))) {
        const bool isKnown = std::ranges::any_of(functions, [&name](const TFunctionInfo& function) {
            return function.Name.compare(name, Qt::CaseInsensitive) == 0;
        });
        if (!isKnown) words.push_back({name, {}});
    }
    editor.SetWords(std::move(words));
}

}  // namespace editors
