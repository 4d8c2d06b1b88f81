#include "ScriptFixture.h"

#include "support/RandomText.h"

namespace script {

namespace {

constexpr const char16_t* Words[]{
    u"begin",     u"end",
    u"end.",      u";",
    u";",         u";",
    u":=",        u":=",
    u":",         u",",
    u"(",         u")",
    u"[",         u"]",
    u"..",        u".",
    u"if",        u"then",
    u"else",      u"while",
    u"do",        u"repeat",
    u"until",     u"for",
    u"to",        u"downto",
    u"case",      u"of",
    u"try",       u"except",
    u"with",      u"var",
    u"const",     u"function",
    u"procedure", u"forward",
    u"program",   u"exit",
    u"break",     u"continue",
    u"result",    u"+",
    u"-",         u"*",
    u"/",         u"div",
    u"mod",       u"and",
    u"or",        u"not",
    u"xor",       u"shl",
    u"shr",       u"=",
    u"<>",        u"<",
    u">=",        u"in",
    u"is",        u"i",
    u"i",         u"d",
    u"s",         u"f",
    u"f(1)",      u"x",
    u"Integer",   u"Double",
    u"string",    u"1",
    u"0",         u"-1",
    u"2.5e300",   u"$7FFFFFFFFFFFFFFF",
    u"'a'",       u"'text'",
    u"#65",       u"true",
    u"abs",       u"round",
    u"'",         u"{",
    u"(*",        u"//",
    u"中文",      u"\n",
};

constexpr char16_t Template[] =
    uR"(program P;
const Limit = 3;
var i: Integer; d: Double; s: string;
function f(n: Integer; var t: string): Integer;
begin if n > Limit then result := n * 2 else result := f(n + 1, t) div 2; t := t + 'x' end;
begin
  for i := 1 to 5 do begin d := d + i / 2; if i = 4 then break end;
  case i of 1..2: s := 'a'; 3: s := 'b' else s := s + '4' end;
  repeat i := i - 1 until i <= 0;
  try s[9] := 'q' except with x do i := f(1, s) end;
  while (i < 9) and not (s = '') do i := i + 1;
end.)";

void CompileAndRun(const QString& source, EDialect dialect) {
    static const auto library =
        MakeFormulaLibrary({{QStringLiteral("x"), TSeries{1, NV}}, {QStringLiteral("i"), 1}});
    static const auto bare = MakeFormulaLibrary({});
    const auto compiled = Compile(source, dialect == EDialect::Formula ? library : bare, dialect);
    EXPECT_NE(compiled.Program != nullptr, !compiled.Errors.empty()) << source.toStdString();
    for (const TCompileError& error : compiled.Errors)
        EXPECT_LE(error.Offset, source.size());
    if (!compiled.Program) return;
    TContext context(compiled.Program);
    context.SetTimeLimit(std::chrono::milliseconds(2));
    if (TValue* x = context.FindVariable(u"x"); x && dialect == EDialect::Formula)
        *x = TSeries{1, NV, std::numeric_limits<double>::infinity()};
    context.Run();
}

}  // namespace

TEST(OddInput, AnyTextIsAnErrorOrAProgram) {
    test::TRandomText random(20261224);
    for (int round = 0; round < test::FuzzRounds(6000); ++round) {
        const EDialect dialect = round % 2 ? EDialect::Trading : EDialect::Formula;
        CompileAndRun(
            QStringLiteral("begin ") + random.Words(Words, 1 + random.Number(30)) + QStringLiteral(" end."),
            dialect);
        CompileAndRun(random.Words(Words, 1 + random.Number(30)), dialect);
        CompileAndRun(random.Damaged(QString::fromUtf16(Template)), EDialect::Trading);
    }
}

TEST(OddInput, DeepAndLongTextsAreRefusedOrRun) {
    const auto repeated = [](const char* text, int count) {
        return QString::fromLatin1(text).repeated(count);
    };
    for (const int count : {100, 150, 5000, 20000}) {
        for (const QString& source : {
                 QString("begin i := " + repeated("(", count) + "1" + repeated(")", count) + " end."),
                 QString("begin i := " + repeated("- ", count) + "1 end."),
                 QString("begin i := " + repeated("abs(", count) + "1" + repeated(")", count) + " end."),
                 QString("begin i := 1" + repeated("+1", count) + " end."),
                 QString("begin i := x" + repeated("[0]", count) + " end."),
                 QString(repeated("begin ", count) + repeated("end ", count) + "."),
                 QString("begin " + repeated("if true then ", count) + "i := 1 end."),
                 QString("begin " + repeated("i := i + 1; ", count) + " end."),
                 QString("begin " + repeated("@", count) + " end."),
                 QString("begin " + repeated("case i of 1: ", count) + " end."),
             })
            CompileAndRun(source, EDialect::Formula);
    }
}

}  // namespace script
