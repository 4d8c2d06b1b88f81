#include "updater/VersionText.h"

namespace updater {

TVersionText::TVersionText(const QByteArray& bytes) {
    QString plain = QString::fromLatin1(bytes);
    plain.replace(QStringLiteral("\r\n"), QStringLiteral("\n")).replace(u'\r', u'\n');
    lines_ = plain.split(u'\n');
    while (!lines_.isEmpty() && lines_.last().isEmpty())
        lines_.removeLast();
}

QString TVersionText::Value(const QString& name) const {
    for (const QString& line : lines_) {
        const qsizetype equals = line.indexOf(u'=');
        if (equals > 0 && line.first(equals).trimmed().compare(name, Qt::CaseInsensitive) == 0)
            return line.mid(equals + 1).trimmed();
    }
    return {};
}

QString TVersionText::ToText() const {
    return lines_.isEmpty() ? QString() : lines_.join(QStringLiteral("\r\n")) + QStringLiteral("\r\n");
}

}  // namespace updater
