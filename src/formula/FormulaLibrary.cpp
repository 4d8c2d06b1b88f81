#include "formula/FormulaLibrary.h"

#include "formula/ColorNames.h"
#include "formula/FormulaRun.h"

#include "script/MathFunctions.h"

namespace formula {

using script::TCall;
using script::TValue;

namespace {

void AddConstants(script::TLibrary& library) {
    const std::pair<const char*, int> constants[]{
        {"LINE", LineTypeLine},
        {"VOLSTICK", LineTypeVolumeStick},
        {"COLORSTICK", LineTypeColorStick},
        {"LINESTICK", LineTypeLineStick},
        {"DASHED", LineTypeDashed},
        {"POINTDOT", LineTypeDots},
        {"KLINE", LineTypeKLine},
        {"USAKLINE", LineTypeBarKLine},
        {"DouBleY", SecondScale},
        {"INVALID_VALUE", 2147483647},
    };
    for (const auto& [name, value] : constants)
        library.AddConstant(QString::fromLatin1(name), script::EType::Integer, value);
    for (const TColorName& color : ColorNames())
        library.AddConstant(color.Name.toString(), script::EType::Integer, color.Value);
}

void AddHostRoutines(script::TLibrary& library) {
    library.AddFunction(QStringLiteral("function IntToStr(i: Integer): String;"),
                        [](TCall& call) -> TValue { return QString::number(call[0].ToInteger()); });
    library.AddFunction(
        QStringLiteral("function GetInitArray(Name: String): array of Double;"),
        [](TCall& call) -> TValue { return call.Context.Host<TFormulaRun>().ValueOf(call[0].ToText()); });
    library.AddFunction(QStringLiteral("function GetParam(Name: String): Integer;"),
                        [](TCall& call) -> TValue {
                            return call.Context.Host<TFormulaRun>().GetParameter(call[0].ToText());
                        });
    library.AddFunction(QStringLiteral("procedure ChangeShowName(sSource, sDest: String);"),
                        [](TCall& call) -> TValue {
                            auto* variable = call.Context.Host<TFormulaRun>().FindVariable(call[0].ToText());
                            if (variable) variable->SetDisplayName(call[1].ToText());
                            return {};
                        });
}

}  // namespace

std::shared_ptr<const script::TLibrary> FormulaLibrary() {
    static const std::shared_ptr<const script::TLibrary> library = [] {
        auto made = std::make_shared<script::TLibrary>();
        script::AddMathFunctions(*made);
        AddConstants(*made);
        AddHostRoutines(*made);
        AddDrawingRoutines(*made);
        AddSeriesFunctions(*made);
        return made;
    }();
    return library;
}

}  // namespace formula
