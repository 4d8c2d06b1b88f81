#include "datacenter/LoginAnswer.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QSysInfo>

#include "datacenter/Frames.h"
#include "foundation/Des.h"
#include "foundation/Log.h"
#include "foundation/ValueFile.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace datacenter {

namespace {

// An identifier of this machine that doesn't reveal its serial number.
QString MachineText() {
    const QByteArray id = "Quillon:" + QSysInfo::machineUniqueId();
    return QString::fromLatin1(QCryptographicHash::hash(id, QCryptographicHash::Sha256).toHex());
}

QByteArray ShortText(const QString& text) {
    return TByteWriter().ShortText(text).Result();
}

// Returns the XML document in a login answer; empty if its encoding is unknown.
QByteArray ReadDocument(const QByteArray& data) {
    const QByteArray content = data.mid(1);
    switch (data.isEmpty() ? -1 : data[0]) {
        case PlainForm:
            return content;
        case Base64Form:
            return QByteArray::fromBase64(content);
        case DesForm: {
            const QString key = foundation::GetConfig().ReadText(QStringLiteral("LoginKey"));
            if (key.isEmpty()) return {};
            QByteArray xml =
                foundation::DesDecrypt(QByteArray::fromBase64(content), foundation::FoldDesKey(key));
            while (xml.endsWith('\0'))
                xml.chop(1);
            return xml;
        }
        default:
            return {};
    }
}

void ReplaceServers(std::vector<TServerEntry>& servers) {
    const platform::TIniFile overrides(platform::AppPath(QStringLiteral("DebugIP.ini")));
    for (TServerEntry& server : servers) {
        const QString address = overrides.ReadString(QStringLiteral("Servers"), QString::number(server.Type));
        const qsizetype colon = address.lastIndexOf(u':');
        if (colon <= 0) continue;
        server.Host = address.left(colon);
        server.Port = address.mid(colon + 1).toUShort();
    }
}

TLoginAnswer Refusal(const QString& message) {
    TLoginAnswer answer;
    answer.Message = message;
    return answer;
}

}  // namespace

QByteArray EncodeLoginRequest(const QString& user, const QString& password) {
    const QByteArray account = ShortText(user) + ShortText(password) + ShortText(QStringLiteral("Quillon"));
    return EncodeLoginBlocks({{AccountTag, account},
                              {VersionTag, ShortText(QCoreApplication::applicationVersion())},
                              {MachineTag, ShortText(MachineText())}});
}

TLoginAnswer ReadLoginAnswer(const QByteArray& message) {
    const std::optional<QList<TLoginBlock>> blocks = DecodeLoginBlocks(message);
    const bool isAnswer = blocks && blocks->size() == 1 && blocks->first().Tag == AnswerTag;
    platform::TXmlLoadResult xml;
    if (isAnswer) xml = platform::ParseXml(ReadDocument(blocks->first().Data));
    QDomElement root = xml.Document.documentElement();
    if (root.tagName() != QLatin1String("Login"))
        return Refusal(QStringLiteral("登录服务器的回答无法识别。"));

    TLoginAnswer answer;
    answer.Accepted = platform::XmlInt(root, QStringLiteral("Result"), -1) == 0;
    answer.Message = root.attribute(QStringLiteral("Message"));
    if (!answer.Accepted) {
        return Refusal(answer.Message.isEmpty() ? QStringLiteral("登录服务器拒绝了登录。") : answer.Message);
    }
    answer.User = root.attribute(QStringLiteral("User"));
    answer.Ticket = root.attribute(QStringLiteral("Ticket"));
    const QDomNamedNodeMap rights = root.firstChildElement(QStringLiteral("Rights")).attributes();
    for (int at = 0; at < rights.count(); ++at) {
        if (rights.item(at).nodeValue().compare(QLatin1String("TRUE"), Qt::CaseInsensitive) == 0)
            answer.Rights += rights.item(at).nodeName();
    }
    const QString tag = QStringLiteral("Server");
    for (QDomElement server = root.firstChildElement(QStringLiteral("Servers")).firstChildElement(tag);
         !server.isNull(); server = server.nextSiblingElement(tag)) {
        answer.Servers.push_back({platform::XmlInt(server, QStringLiteral("Type"), -1),
                                  server.attribute(QStringLiteral("Name")),
                                  server.attribute(QStringLiteral("Host")),
                                  static_cast<quint16>(platform::XmlInt(server, QStringLiteral("Port")))});
    }

    root.removeAttribute(QStringLiteral("Ticket"));
    QString error;
    if (!platform::SaveXmlFile(platform::AppPath(QStringLiteral("LoginServerInfo.xml")), xml.Document,
                               &error))
        foundation::WriteLog(error);
    ReplaceServers(answer.Servers);
    return answer;
}

}  // namespace datacenter
