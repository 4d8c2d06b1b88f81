#include "ScriptFixture.h"

#include "script/TextFunctions.h"

#include <mutex>

namespace script {

namespace {

/// An object that the host shares with running scripts. It records their calls.
struct TEntry {
    std::mutex Lock;
    bool NeedSetup = false;
    int Done = 0;
    QString Codes;
    QStringList Orders;
};

TRecordType EntryType() {
    const auto locked = [](auto get) {
        return [get](void* object) {
            auto& entry = *static_cast<TEntry*>(object);
            const std::lock_guard lock(entry.Lock);
            return TValue(get(entry));
        };
    };
    return TRecordType(
        QStringLiteral("TScript_record"),
        {{QStringLiteral("NeedSetup"), EType::Boolean, locked([](TEntry& e) { return e.NeedSetup; }), {}},
         {QStringLiteral("iDone"), EType::Integer, locked([](TEntry& e) { return e.Done; }),
          [](void* object, const TValue& value) { static_cast<TEntry*>(object)->Done = value.ToInt32(); }},
         {QStringLiteral("sCode"), EType::String, locked([](TEntry& e) { return e.Codes; }),
          [](void* object, const TValue& value) { static_cast<TEntry*>(object)->Codes = value.ToText(); }}});
}

std::shared_ptr<const TLibrary> MakeTradingLibrary() {
    auto library = std::make_shared<TLibrary>();
    AddMathFunctions(*library);
    library->AddRecordType(EntryType());
    library->AddVariable(QStringLiteral("Script_record"), *library->FindRecordType(u"TScript_record"));
    library->AddFunction(
        QStringLiteral("function SafeScriptTrade(var Script_record: TScript_record; Const Code:String; "
                       "Amount:Integer; Prices,StopPrice:Double; BS,KP,HD:Char):integer;"),
        [](TCall& call) -> TValue {
            auto& entry = *static_cast<TEntry*>(call[0].Record().Object.get());
            entry.Orders += QStringLiteral("%1 %2 %3 %4")
                                .arg(call[1].ToText())
                                .arg(call[2].ToInteger())
                                .arg(call[3].ToDouble())
                                .arg(call[5].ToText());
            return 0;
        });
    AddTextFunctions(*library);
    return library;
}

QString RunScript(const QString& source, const std::shared_ptr<TEntry>& entry) {
    const auto library = MakeTradingLibrary();
    const TCompileResult compiled = Compile(source, library, EDialect::Trading);
    if (!compiled.Program) {
        QStringList errors;
        for (const TCompileError& error : compiled.Errors)
            errors += QStringLiteral("%1: %2").arg(error.Line).arg(error.Message);
        return errors.join(u'|');
    }
    TContext context(compiled.Program);
    *context.FindVariable(u"Script_record") = TRecordRef{library->FindRecordType(u"TScript_record"), entry};
    return context.Run() ? QString() : context.LastError()->Message;
}

}  // namespace

TEST(TradingDialect, RunsTheTemplateInItsSettingsRun) {
    const auto entry = std::make_shared<TEntry>();
    const QString source = QStringLiteral(R"(program Demo;

//交易文件模板范例
var
  //用户自定义参量
  i: Integer;
  d: Double;
  c: Char;

function f1(i:integer):integer;
begin
  //用户自定义函数(有返回值)
  result := 0;
end;

procedure p1;
begin
  //用户自定义函数(无返回值)
end;

procedure Setup;
begin
  Script_record.sCode := 'lwg50,Au100';
end;

begin
  if Script_record.NeedSetup then
    Setup
  else
  begin
    SafeScriptTrade(Script_record, 'Au100', 2, 380.5, 0, '1', '1', '0');
  end;
end.
)");
    entry->NeedSetup = true;
    EXPECT_EQ(RunScript(source, entry), QString());
    EXPECT_EQ(entry->Codes, QStringLiteral("lwg50,Au100"));
    EXPECT_TRUE(entry->Orders.isEmpty());

    entry->NeedSetup = false;
    EXPECT_EQ(RunScript(source, entry), QString());
    EXPECT_EQ(entry->Orders, QStringList{QStringLiteral("Au100 2 380.5 1")});
}

TEST(TradingDialect, FunctionsParametersAndRecursion) {
    const auto entry = std::make_shared<TEntry>();
    const QString source = QStringLiteral(R"(
const Base = 10; Note = 'n';
var total: Integer = Base * 2; text: string;
function Odd(n: Integer): Boolean; forward;
function Even(n: Integer): Boolean;
begin if n = 0 then Even := True else Even := Odd(n - 1) end;
function Odd(n: Integer): Boolean;
begin if n = 0 then result := False else result := Even(n - 1) end;
function Fact(n: Integer): Integer;
begin if n <= 1 then begin result := 1; exit end; result := n * Fact(n - 1) end;
procedure Swap(var a, b: Integer);
var t: Integer;
begin t := a; a := b; b := t end;
procedure Add(var target: Integer; const step: Integer);
begin target := target + step end;
var one, two: Integer;
begin
  one := 1; two := 2;
  Swap(one, two);
  total := total + Fact(5) + one * 1000 + two * 100;   // 20 + 120 + 2100
  if Even(10) and not Odd(4) then total := total + 1;
  Add(Script_record.iDone, total);
  Inc(total); Inc(Script_record.iDone, 5);
  with Script_record do sCode := sCode + Note + '1';
  try text := 'x'; total := Fact(5) div (total - total); except text := text + 'caught' end;
  Script_record.sCode := Script_record.sCode + text[2] + text;
end.
)");
    EXPECT_EQ(RunScript(source, entry), QString());
    EXPECT_EQ(entry->Done, 2246);
    EXPECT_EQ(entry->Codes, QStringLiteral("n1cxcaught"));
}

TEST(TradingDialect, ReportsEveryWrongStatement) {
    const QString source = QStringLiteral(R"(program P;
var i: Integer; d: Double; c: Char;
begin
  i := 1.5;
  i := d;
  c := 'ab';
  x := 1;
  d := i;
  if i then d := 1;
  Script_record.NeedSetup := True;
  SafeScriptTrade(i, 'a', 1, 1, 1, '1', '1', '1');
  i := 'a' + 1;
  i := 5
  d := 6;
end.
)");
    const QStringList errors = RunScript(source, std::make_shared<TEntry>()).split(u'|');
    QStringList lines;
    for (const QString& error : errors)
        lines += error.section(u':', 0, 0);
    EXPECT_EQ(lines, (QStringList{"4", "5", "6", "7", "9", "10", "11", "12", "14"}))
        << errors.join(u'\n').toStdString();
}

TEST(TradingDialect, ErrorsSayWhatIsWanted) {
    const QString brackets = QStringLiteral("(a > 1) and (b > 2)");
    const struct {
        const char* Statement;
        QString Error;
    } cases[]{
        {"i := d", QStringLiteral("需要整数，这里是小数")},
        {"if d then i := 1", QStringLiteral("需要真假值，这里是小数")},
        {"i := 'a' + 1", QStringLiteral("单个字符和整数")},
        {"if d > 1 and d < 2 then i := 1", brackets},  // 1 and d
        {"if i > 1 and i < 2 then i := 1", brackets},  // (i > (1 and i)) < 2
        {"\n{ open\n i := 1", QStringLiteral("2: 注释缺少结束的 }")},
    };
    for (const auto& [statement, error] : cases) {
        const QString source = QStringLiteral("var i: Integer; d: Double; begin %1; end.");
        const QString errors =
            RunScript(source.arg(QString::fromLatin1(statement)), std::make_shared<TEntry>());
        EXPECT_TRUE(errors.section(u'|', 0, 0).contains(error)) << errors.toStdString();
    }
}

TEST(TradingDialect, LimitsEndARunCleanly) {
    const auto entry = std::make_shared<TEntry>();
    EXPECT_TRUE(RunScript(QStringLiteral("function f(n: Integer): Integer; begin result := f(n + 1) + 1 end; "
                                         "begin try f(1) except end end."),
                          entry)
                    .contains(QStringLiteral("调用层次太深")));
    EXPECT_TRUE(
        RunScript(QStringLiteral("var s: string; begin s := 'x'; while True do s := s + s end."), entry)
            .contains(QStringLiteral("文字太长")));
    EXPECT_TRUE(RunScript(QStringLiteral("var i: Integer; begin i := 2147483647; i := i + 1 end."), entry)
                    .contains(QStringLiteral("取值范围")));
    // Endless recursion with large variables has to end before the memory is full.
    EXPECT_TRUE(
        RunScript(QStringLiteral("procedure f; var a: array[1..200000] of Double; begin a[1] := 1; f end; "
                                 "begin f end."),
                  entry)
            .contains(QStringLiteral("调用层次太深")));
}

TEST(TradingDialect, ArraysHaveBounds) {
    const auto entry = std::make_shared<TEntry>();
    EXPECT_EQ(RunScript(QStringLiteral(R"(program P;
var a, b: array[-1..3] of Integer; s: array[1..2] of string; i: Integer;
begin
  for i := -1 to 3 do a[i] := i * i;
  b := a;
  a[3] := 100;
  Inc(a[3], 5);
  Dec(b[-1]);
  s[2] := IntToStr(a[3]) + ',' + FloatToStr(b[3] / 2) + ',' + IntToStr(b[-1]);
  s[1] := Copy(s[2], Pos(',', s[2]) + 1, 3);
  Script_record.sCode := s[2] + ';' + s[1];
  Script_record.iDone := StrToInt('7') + Length(s[2]);
end.
)"),
                        entry),
              QString());
    EXPECT_EQ(entry->Codes, QStringLiteral("105,4.5,0;4.5"));
    EXPECT_EQ(entry->Done, 16);

    const QString head = QStringLiteral(
        "var a: array[1..5] of Integer; b: array[1..5] of Integer; i: Integer; "
        "v: Variant; begin i := 6; ");
    const struct {
        QString Statement, Error;
    } wrong[]{{QStringLiteral("a[i] := 1"), QStringLiteral("下标 6 超出范围")},
              {QStringLiteral("a[1] := 2.5 * 1e300"), QStringLiteral("类型不符")},
              {QStringLiteral("a := b"), QStringLiteral("类型不符")},
              {QStringLiteral("v := a"), QStringLiteral("类型不符")},
              {QStringLiteral("v := v + a"), QStringLiteral("类型不符")},
              {QStringLiteral("i := StrToInt('1x')"), QStringLiteral("不是数值")}};
    for (const auto& [statement, error] : wrong)
        EXPECT_TRUE(RunScript(head + statement + QStringLiteral(" end."), entry).contains(error))
            << statement.toStdString();
    for (const char16_t* bounds : {u"1..2000000", u"5..1", u"1.5..3", u"1..500000"})
        EXPECT_NE(
            RunScript(
                QStringLiteral("var a: array[%1] of Double; begin end.").arg(QString::fromUtf16(bounds)),
                entry),
            QString())
            << QString::fromUtf16(bounds).toStdString();
}

}  // namespace script
