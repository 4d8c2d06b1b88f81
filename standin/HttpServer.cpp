#include "standin/HttpServer.h"

namespace standin {

namespace {

const QByteArray LengthName = "Content-Length: ";

QByteArray FindHeader(QByteArrayView head, QByteArrayView name) {
    for (const QByteArray& line : head.toByteArray().split('\n')) {
        const qsizetype colon = line.indexOf(':');
        if (colon > 0 && line.first(colon).trimmed().compare(name, Qt::CaseInsensitive) == 0)
            return line.mid(colon + 1).trimmed();
    }
    return {};
}

qsizetype FindRequest(QByteArrayView received) {
    const qsizetype end = received.indexOf("\r\n\r\n");
    if (end < 0) return 0;
    const qsizetype size = end + 4 + std::max(0, FindHeader(received.first(end), "Content-Length").toInt());
    return received.size() < size ? 0 : size;
}

THttpQuery ParseQuery(const QByteArray& request) {
    THttpQuery query;
    const qsizetype end = request.indexOf("\r\n\r\n");
    query.Head = request.first(end);
    query.Body = request.mid(end + 4);
    const QByteArray line = query.Head.first(std::max<qsizetype>(query.Head.indexOf("\r\n"), 0));
    const QByteArray first = line.isEmpty() ? query.Head : line;
    const qsizetype blank = first.indexOf(' '), version = first.lastIndexOf(" HTTP/");
    query.Method = first.first(std::max<qsizetype>(blank, 0));
    query.Target = first.mid(blank + 1, version > blank ? version - blank - 1 : -1);
    return query;
}

QByteArray WriteReply(const THttpReply& reply) {
    QByteArray bytes = "HTTP/1.1 " + QByteArray::number(reply.Status) +
                       (reply.Status < 400 ? " OK\r\n" : " Error\r\n") + "Content-Type: " + reply.Type +
                       "\r\nConnection: close\r\n" + LengthName + QByteArray::number(reply.Body.size());
    for (const QByteArray& header : reply.Headers)
        bytes += "\r\n" + header;
    return bytes + "\r\n\r\n" + reply.Body;
}

void ChangeLength(QByteArray& answer, int difference) {
    const qsizetype start = answer.indexOf(LengthName) + LengthName.size();
    const qsizetype end = answer.indexOf("\r\n", start);
    answer.replace(start, end - start,
                   QByteArray::number(answer.mid(start, end - start).toLongLong() + difference));
}

}  // namespace

QByteArray THttpQuery::GetHeader(QByteArrayView name) const {
    return FindHeader(Head, name);
}

QByteArray THttpQuery::GetValue(QByteArrayView name) const {
    const qsizetype question = Target.indexOf('?');
    if (question < 0) return {};
    for (QByteArray part : Target.mid(question + 1).split('&'))
        if (part.startsWith(name.toByteArray() + '='))
            return QByteArray::fromPercentEncoding(part.mid(name.size() + 1).replace('+', ' '));
    return {};
}

TServerRules HttpRules(std::function<THttpReply(const THttpQuery&)> answer) {
    TServerRules rules;
    rules.FindRequest = FindRequest;
    rules.Answer = [answer = std::move(answer)](const QByteArray& request) {
        return WriteReply(answer(ParseQuery(request)));
    };
    rules.ChangeLength = ChangeLength;
    rules.CloseAfterAnswer = true;
    return rules;
}

}  // namespace standin
