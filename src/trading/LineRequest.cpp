#include "trading/LineRequest.h"

#include <QRegularExpression>

#include "platform/Gbk.h"

namespace trading {

using platform::ELineState;

namespace {

constexpr int ConnectTimeout = 5000;
constexpr int AnswerTimeout = 10000;
constexpr qint64 MaxLineSize = 100 * 1024 * 1024;

platform::TLineRequest MakeRequest(const platform::TServerAddress& server, const QString& line) {
    platform::TLineRequest request;
    request.Server = server;
    request.Server.ConnectTimeout = ConnectTimeout;
    request.Bytes = platform::ToGbk(line) + "\r\n";
    return request;
}

EFate FateOf(const platform::TLineAnswer& answer) {
    if (answer.IsOk()) return EFate::Answered;
    return answer.State == ELineState::ConnectFailed ? EFate::NotSent : EFate::Unknown;
}

}  // namespace

TTradeAnswer SendRequest(const platform::TServerAddress& server, const QString& line,
                         const platform::TCancelFlag* cancel) {
    platform::TLineRequest request = MakeRequest(server, line);
    request.ReadTimeout = AnswerTimeout;
    request.MaxSize = MaxLineSize;
    const platform::TLineAnswer answer = platform::SendLineRequest(request, cancel);
    const EFate fate = FateOf(answer);
    switch (answer.State) {
        case ELineState::Ok:
            return {true, platform::FromGbk(answer.Bytes), fate};
        case ELineState::ConnectFailed:
            return {false, QStringLiteral("网络连接失败，请重新尝试，若持续失败请重新登录"), fate};
        case ELineState::SendFailed:
            return {false, QStringLiteral("数据发送失败，请重新尝试，若持续失败请重新登录"), fate};
        default:
            return {false, QStringLiteral("数据读取失败，请重新尝试，若持续失败请重新登录"), fate};
    }
}

TTradeAnswer SendRequestLong(const platform::TServerAddress& server, const QString& line,
                             const platform::TCancelFlag* cancel, const TLongAnswer& form) {
    platform::TLineRequest request = MakeRequest(server, line);
    request.Form = platform::EAnswerForm::LengthPrefixed;
    request.ReadTimeout = form.PieceWait;
    request.MaxSize = form.MaxSize;
    request.OnProgress = form.OnProgress;
    const platform::TLineAnswer answer = platform::SendLineRequest(request, cancel);
    const EFate fate = FateOf(answer);
    switch (answer.State) {
        case ELineState::Ok:
            return {true, platform::FromGbk(answer.Bytes), fate};
        case ELineState::ConnectFailed:
            return {false, QStringLiteral("失败：连接超时"), fate};
        case ELineState::TooLong:
            return {false, QStringLiteral("错误：数据量大于%1MB").arg(form.MaxSize / (1024 * 1024)), fate};
        case ELineState::NoContent:
            return {.Text = QStringLiteral("错误：暂无"), .IsEmpty = true};
        default:
            if (!answer.Length && answer.State != ELineState::SendFailed)
                return {false, QStringLiteral("暂无"), fate};
            return {false, QStringLiteral("失败：%1").arg(answer.Error), fate};
    }
}

bool SaysSuccess(const QString& answer) {
    static const QRegularExpression success(QStringLiteral("(?<![不未没])(?<!没有|[不未没]能)成功"));
    const QRegularExpressionMatch match = success.match(answer);
    return match.hasMatch() && !SaysFailure(answer.left(match.capturedStart()));
}

bool SaysFailure(const QString& answer) {
    static const QRegularExpression failure(QStringLiteral("失败|([不未没]能?|没有)成功"));
    return failure.match(answer).hasMatch();
}

bool IsLoginRefused(const QString& answer) {
    // Only the part before the first bar counts: the cells behind it may contain any text.
    static const QRegularExpression refusal(
        QStringLiteral("(未|没有|请先|重新|尚未)登[录陆]|登[录陆]已?(失效|过期|超时)|"
                       "(?<!资金|转帐|转账|银行|原始|原|旧)密码(错|不正确|不对|有误|无效)"));
    return refusal.match(answer.section(u'|', 0, 0)).hasMatch();
}

bool IsPasswordRefused(const QString& answer) {
    return answer.section(u'|', 0, 0).contains(QStringLiteral("密码"));
}

bool IsRefusedForTime(const QString& answer) {
    static const QRegularExpression refusal(
        QStringLiteral("(非|不在|不是|未到|没到)交易时[间段]|[未没尚]有?开[盘市]|休市|闭市|已收盘"));
    return refusal.match(answer.section(u'|', 0, 0)).hasMatch();
}

EFate FateOfOrder(const TTradeAnswer& answer) {
    const bool isUnplaced = !answer.Ok && answer.Fate == EFate::Answered &&
                            (IsLoginRefused(answer.Text) || IsRefusedForTime(answer.Text));
    return isUnplaced ? EFate::NotSent : answer.Fate;
}

bool NamesFault(const QString& answer) {
    // Only the part before the first bar counts: a cell may say that some order has failed.
    const QString head = answer.section(u'|', 0, 0);
    return answer.trimmed().isEmpty() || head.contains(u'错') || SaysFailure(head) || IsLoginRefused(answer);
}

QString EscapeProtocolText(const QString& text) {
    QString escaped = text;
    escaped.replace(u'|', u'┇').replace(u';', u'┇').remove(u'\r').replace(u'\n', u'▲');
    return escaped;
}

bool IsFieldText(const QString& text) {
    for (const QChar character : text)
        if (character == u'|' || character == u'\r' || character == u'\n' || character.isNull()) return false;
    return platform::FromGbk(platform::ToGbk(text)) == text;
}

QByteArray ScrambleWireText(QByteArray bytes) {
    for (char& byte : bytes)
        byte = char(-byte);
    return bytes;
}

}  // namespace trading
