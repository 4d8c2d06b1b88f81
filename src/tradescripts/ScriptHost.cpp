#include "tradescripts/ScriptHost.h"

#include <QDateTime>

#include "script/MathFunctions.h"
#include "script/TextFunctions.h"
#include "tradescripts/ScriptFile.h"

namespace tradescripts {

using script::EType;
using script::TRecordType;
using script::TValue;

const QString TradeDeclaration = QStringLiteral(
    "function SafeScriptTrade(var Script_record: TScript_record; const Code: string; Amount: Integer; "
    "Prices, StopPrice: Double; BS, KP, HD: Char): integer;");

namespace {

struct TQuoteField {
    TRecordType::TField Field;
    QString Type, Comment;
};

template <auto Member>
TQuoteField QuoteField(const char16_t* name, const char16_t* comment = u"") {
    using TMember = std::remove_cvref_t<decltype(std::declval<TScriptHQ>().*Member)>;
    constexpr bool isText = std::is_same_v<TMember, QString>;
    constexpr auto type = isText                             ? EType::String
                          : std::is_same_v<TMember, double>  ? EType::Double
                          : std::is_same_v<TMember, quint16> ? EType::Word
                          : std::is_same_v<TMember, qint16>  ? EType::SmallInt
                                                             : EType::Integer;
    const char16_t* const typeName = type == EType::String     ? u"string"
                                     : type == EType::Double   ? u"Double"
                                     : type == EType::Word     ? u"word"
                                     : type == EType::SmallInt ? u"smallint"
                                                               : u"integer";
    const auto get = [](void* object) {
        const auto& value = static_cast<const TScriptHQ*>(object)->*Member;
        if constexpr (isText || type == EType::Double)
            return TValue(value);
        else
            return TValue(int(value));
    };
    // Scripts may change the quote, as each run has its own copy.
    const auto set = [](void* object, const TValue& value) {
        auto& member = static_cast<TScriptHQ*>(object)->*Member;
        if constexpr (isText)
            member = value.ToText();
        else if constexpr (type == EType::Double)
            member = value.ToDouble();
        else
            member = TMember(value.ToInteger());
    };
    return {{QString::fromUtf16(name), type, get, set},
            QString::fromUtf16(typeName),
            QString::fromUtf16(comment)};
}

const std::vector<TQuoteField>& QuoteFields() {
    using HQ = TScriptHQ;
    static const std::vector<TQuoteField> fields{
        QuoteField<&HQ::TradeCode>(u"TradeCode", u"交易码"),
        QuoteField<&HQ::Code>(u"Code", u"行情代码索引"),
        QuoteField<&HQ::MarketNo>(u"MarketNo"),
        QuoteField<&HQ::Open_Price>(u"Open_Price", u"今开盘价"),
        QuoteField<&HQ::High_Price>(u"High_Price", u"最高价"),
        QuoteField<&HQ::Low_Price>(u"Low_Price", u"最低价"),
        QuoteField<&HQ::Close_Price>(u"Close_Price", u"前收盘价"),
        QuoteField<&HQ::Last_Price>(u"Last_Price", u"最新价"),
        QuoteField<&HQ::Accept_Vol>(u"Accept_Vol", u"总成交量"),
        QuoteField<&HQ::Accept_Money>(u"Accept_Money", u"成交额÷价格倍数(两位小数的品种是100)"),
        QuoteField<&HQ::Hold_Vol>(u"Hold_Vol", u"持仓量"),
        QuoteField<&HQ::Account_Price>(u"Account_Price", u"均价"),
        QuoteField<&HQ::Fore_Close_Price>(u"Fore_Close_Price", u"前结价"),
        QuoteField<&HQ::Buy_Price>(u"Buy_Price", u"买一价"),
        QuoteField<&HQ::Buy_Vol>(u"Buy_Vol", u"买一量"),
        QuoteField<&HQ::Buy_Price2>(u"Buy_Price2", u"买二价"),
        QuoteField<&HQ::Buy_Vol2>(u"Buy_Vol2", u"买二量"),
        QuoteField<&HQ::Buy_Price3>(u"Buy_Price3", u"买三价"),
        QuoteField<&HQ::Buy_Vol3>(u"Buy_Vol3", u"买三量"),
        QuoteField<&HQ::Sell_Price>(u"Sell_Price", u"卖一价"),
        QuoteField<&HQ::Sell_Vol>(u"Sell_Vol", u"卖一量"),
        QuoteField<&HQ::Sell_Price2>(u"Sell_Price2", u"卖二价"),
        QuoteField<&HQ::Sell_Vol2>(u"Sell_Vol2", u"卖二量"),
        QuoteField<&HQ::Sell_Price3>(u"Sell_Price3", u"卖三价"),
        QuoteField<&HQ::Sell_Vol3>(u"Sell_Vol3", u"卖三量"),
        QuoteField<&HQ::Buy_Num>(u"Buy_Num", u"买盘"),
        QuoteField<&HQ::Sell_Num>(u"Sell_Num", u"卖盘"),
        QuoteField<&HQ::Current_Accept_Vol>(u"Current_Accept_Vol", u"当前成交手数"),
        QuoteField<&HQ::Current_Hold_Vol>(u"Current_Hold_Vol", u"持仓差"),
        QuoteField<&HQ::LastCloseHold>(u"LastCloseHold", u"昨日收盘持仓量"),
    };
    return fields;
}

TRecordType QuoteType() {
    std::vector<TRecordType::TField> fields;
    for (const TQuoteField& field : QuoteFields())
        fields.push_back(field.Field);
    return {QStringLiteral("TScriptHQ"), std::move(fields)};
}

TScriptEntry& Entry(void* object) {
    return *static_cast<TScriptEntry*>(object);
}

template <auto Member>
TRecordType::TField Number(const char16_t* name, EType type) {
    return {QString::fromUtf16(name), type,
            [](void* object) { return TValue((Entry(object).*Member).load()); },
            [](void* object, const TValue& value) {
                if constexpr (std::is_same_v<decltype((Entry(object).*Member).load()), double>)
                    Entry(object).*Member = value.ToDouble();
                else if constexpr (std::is_same_v<decltype((Entry(object).*Member).load()), bool>)
                    Entry(object).*Member = value.ToBoolean();
                else
                    Entry(object).*Member = value.ToInt32();
            }};
}

TRecordType EntryType() {
    const auto noPointer = [](void*) { return TValue(); };
    return {
        QStringLiteral("TScript_record"),
        {{QStringLiteral("NeedSetup"),
          EType::Boolean,
          [](void* object) { return TValue(Entry(object).NeedSetup); },
          {}},
         Number<&TScriptEntry::YesNo>(u"bYesNo", EType::Boolean),
         Number<&TScriptEntry::Max>(u"iMax", EType::Integer),
         Number<&TScriptEntry::Done>(u"iDone", EType::Integer),
         Number<&TScriptEntry::Time>(u"iTime", EType::Integer),
         {QStringLiteral("sName"),
          EType::String,
          [](void* object) { return TValue(ScriptPath(Entry(object).Name)); },
          {}},
         {QStringLiteral("sCode"), EType::String, [](void* object) { return TValue(Entry(object).Codes()); },
          [](void* object, const TValue& value) { Entry(object).SetCodes(value.ToText()); }},
         {QStringLiteral("sNote"), EType::String, [](void* object) { return TValue(Entry(object).Note()); },
          [](void* object, const TValue& value) { Entry(object).SetNote(value.ToText()); }},
         Number<&TScriptEntry::LastTime>(u"dtLastTime", EType::Double),
         {QStringLiteral("ms"), EType::Pointer, noPointer, {}},
         {QStringLiteral("csLock"), EType::Pointer, noPointer, {}}}};
}

TValue Trade(script::TCall& call) {
    const auto letter = [&call](size_t place) { return call[place].ToText().front(); };
    call.Context.Host<IScriptTrader>().Trade(call.Context, {.Code = call[1].ToText(),
                                                            .Amount = call[2].ToInt32(),
                                                            .Price = call[3].ToDouble(),
                                                            .StopPrice = call[4].ToDouble(),
                                                            .BS = letter(5),
                                                            .KP = letter(6),
                                                            .HD = letter(7)});
    return 0;
}

}  // namespace

std::shared_ptr<const script::TLibrary> ScriptLibrary() {
    static const std::shared_ptr<const script::TLibrary> library = [] {
        auto made = std::make_shared<script::TLibrary>();
        script::AddMathFunctions(*made);
        script::AddTextFunctions(*made);
        made->AddFunction(QStringLiteral("function Now: TDateTime"),
                          [](script::TCall&) -> TValue { return ScriptNow(); });
        made->AddRecordType(QuoteType());
        made->AddRecordType(EntryType());
        made->AddVariable(QStringLiteral("Script_HQ"), *made->FindRecordType(u"TScriptHQ"));
        made->AddVariable(QStringLiteral("Script_record"), *made->FindRecordType(u"TScript_record"));
        made->AddFunction(TradeDeclaration, Trade);
        return made;
    }();
    return library;
}

void BindScript(script::TContext& context, std::shared_ptr<TScriptHQ> quote,
                std::shared_ptr<TScriptEntry> entry, IScriptTrader& trader) {
    const auto library = ScriptLibrary();
    *context.FindVariable(u"Script_HQ") =
        script::TRecordRef{library->FindRecordType(u"TScriptHQ"), std::move(quote)};
    *context.FindVariable(u"Script_record") =
        script::TRecordRef{library->FindRecordType(u"TScript_record"), std::move(entry)};
    context.SetHost(&trader);
}

QList<TFieldHint> QuoteFieldHints() {
    QList<TFieldHint> hints;
    for (const TQuoteField& field : QuoteFields())
        hints += {field.Field.Name, field.Type, field.Comment};
    return hints;
}

QStringList CutCodes(const QString& codes) {
    QStringList result;
    for (const QString& code : QString(codes).replace(u'，', u',').split(u','))
        if (const QString name = code.trimmed(); !name.isEmpty()) result += name;
    return result;
}

double ScriptNow() {
    constexpr double DayLength = 86400000, UnixDay = 25569, BeijingHours = 8;
    return double(QDateTime::currentMSecsSinceEpoch()) / DayLength + UnixDay + BeijingHours / 24;
}

}  // namespace tradescripts
