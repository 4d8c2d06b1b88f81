#include "updater/UpdaterConfig.h"

#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace updater {

TUpdaterConfig LoadUpdaterConfig(const QString& path, QString* problem) {
    TUpdaterConfig config;
    const platform::TXmlLoadResult file = platform::LoadXmlFile(path);
    if (file.State == platform::EXmlLoad::Missing) {
        *problem = QStringLiteral("找不到更新设置文件 %1。").arg(path);
        return config;
    }
    const QDomElement server =
        file.Document.documentElement().firstChildElement(QStringLiteral("UpdateServer"));
    const auto take = [&server](const char* name, QString& text) {
        const QString attribute = QString::fromLatin1(name);
        if (server.hasAttribute(attribute)) text = server.attribute(attribute);
    };
    QString port = QString::number(config.Port);
    take("IP", config.Host);
    take("Port", port);
    bool isNumber = false;
    const int number = port.trimmed().toInt(&isNumber);
    if (server.isNull() || !isNumber || number < 1 || number > 65535) {
        *problem = file.State == platform::EXmlLoad::Damaged
                       ? file.Error
                       : QStringLiteral("更新设置文件 %1 里没有正确的服务器地址。").arg(path);
        return config;
    }
    config.Port = number;
    take("CompanyName", config.CompanyName);
    take("MainExe", config.MainExe);
    take("Publisher", config.Publisher);
    return config;
}

}  // namespace updater
