#include "tradescripts/ScriptFile.h"

#include <QCryptographicHash>
#include <QFileInfo>

#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "tradescripts/ScriptHost.h"

namespace tradescripts {

namespace {

const QByteArray Mark = "QZPCU 1 ";
constexpr std::chrono::milliseconds SettingsTime{1000};
constexpr qint64 MaxFileSize = 4 << 20;

QByteArray CheckSum(const QByteArray& source) {
    return QCryptographicHash::hash(source, QCryptographicHash::Sha256).toHex();
}

QByteArray Seal(const QString& source) {
    const QByteArray bytes = source.toUtf8();
    return Mark + CheckSum(bytes) + '\n' + bytes;
}

QString Exchange(const QString& path, const char16_t* extension) {
    const QFileInfo file(platform::ResolvePath(path));
    return platform::ResolvePath(file.path() + u'/' + file.completeBaseName() +
                                 QString::fromUtf16(extension));
}

class TNoTrader : public IScriptTrader {
    void Trade(script::TContext&, const TScriptOrder&) override {}
};

}  // namespace

const QString ScriptTemplate = QStringLiteral(R"(program Demo;

//交易文件模板范例
var
  //用户自定义参量
  i: Integer;
  d: Double;
  c: Char;

function f1(i: integer): integer;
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
  //这是交易文件设置函数，需要用户填写下面2个参数
  Script_record.sCode := 'lwg50,Au100'; //用户希望本交易文件适用的合约名称,可以有多个
  Script_record.sNote := '这是备注说明文字'; //任意的备注说明文字
end;

begin
  if Script_record.NeedSetup then
    Setup //这里系统执行初始化设置,用户请不要改动
  else
  begin
    //在这里开始执行用户写的交易文件语句

  end;
end.
)")
                                   .replace(u'\n', QStringLiteral("\r\n"));

bool ReadSource(const QString& path, QString& source, QString& error) {
    bool ok = QFileInfo(platform::ResolvePath(path)).size() <= MaxFileSize;
    const QByteArray bytes = ok ? platform::ReadWholeFile(path, &ok) : QByteArray();
    if (ok)
        source = platform::FromGbk(bytes);
    else
        error = QStringLiteral("无法读取文件 %1").arg(path);
    return ok;
}

bool WriteSource(const QString& path, const QString& source, QString& error) {
    return platform::WriteFileSafely(path, platform::ToGbk(source), &error);
}

QString SourcePathOf(const QString& compiledPath) {
    return Exchange(compiledPath, u".pas");
}

QString CompiledPathOf(const QString& sourcePath) {
    return Exchange(sourcePath, u".pcu");
}

TScriptCompilation CompileScript(const QString& module, const QString& source, const QString& targetPath) {
    script::TCompileResult compiled = script::Compile(source, ScriptLibrary(), script::EDialect::Trading);
    TScriptCompilation result{bool(compiled.Program), {}, std::move(compiled.Errors)};
    if (result.Ok) {
        result.Ok =
            targetPath.isEmpty() || platform::WriteFileSafely(targetPath, Seal(source), &result.Report);
        if (result.Ok) result.Report = QStringLiteral("脚本编译成功\r\n");
        return result;
    }
    result.Report = QStringLiteral("编译错误数量 %1\r\n").arg(result.Errors.size());
    for (const script::TCompileError& error : result.Errors)
        result.Report += QStringLiteral(
                             "编译错误Module名 %1\r\n编译错误在第几行 %2\r\n编译错误行文字 %3\r\n"
                             "编译错误信息 %4\r\n\r\n")
                             .arg(module, QString::number(error.Line), error.LineText, error.Message);
    return result;
}

bool IsOutdated(const QString& path) {
    const QString sourcePath = SourcePathOf(path);
    QString source, error;
    return QFileInfo::exists(sourcePath) &&
           (!ReadSource(sourcePath, source, error) || platform::ReadWholeFile(path) != Seal(source));
}

TLoadedScript LoadScript(const QString& path, const platform::TCancelFlag* cancel) {
    TLoadedScript loaded;
    const QFileInfo file(platform::ResolvePath(path));
    if (!file.isFile()) {
        loaded.Problem = QStringLiteral("文件不存在");
        return loaded;
    }
    const QByteArray bytes = file.size() <= MaxFileSize ? platform::ReadWholeFile(path) : QByteArray();
    const qsizetype end = bytes.indexOf('\n');
    const QByteArray source = bytes.sliced(end + 1);
    loaded.Source = QString::fromUtf8(source);
    if (end > 0 && bytes.first(end) == Mark + CheckSum(source) && !IsOutdated(path))
        loaded.Program = script::Compile(loaded.Source, ScriptLibrary(), script::EDialect::Trading).Program;
    if (!loaded.Program) {
        loaded.Problem = QStringLiteral("请重新编译");
        return loaded;
    }
    const auto entry = std::make_shared<TScriptEntry>(path, true);
    TNoTrader noTrader;
    script::TContext context(loaded.Program);
    BindScript(context, std::make_shared<TScriptHQ>(), entry, noTrader);
    context.SetTimeLimit(SettingsTime);
    const bool ok = context.Run(cancel);
    loaded.Codes = entry->Codes();
    loaded.Note = entry->Note();
    if (!ok) {
        loaded.Problem = QStringLiteral("设置出错：") + context.LastError()->Message;
        loaded.Program = nullptr;
    } else if (CutCodes(loaded.Codes).isEmpty()) {
        loaded.Problem = QStringLiteral("没有设置合约(sCode)");
    }
    return loaded;
}

QString ScriptPath(const QString& name) {
    if (!name.contains(u'/') && !name.contains(u'\\'))
        return platform::AppPath(QStringLiteral("script/") + name);
    return platform::ResolvePath(name);
}

}  // namespace tradescripts
