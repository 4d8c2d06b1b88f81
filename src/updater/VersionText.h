#pragma once

#include <QStringList>

namespace updater {

/// What the update server says about its newest version, as lines of name and value. Lines that the updater
/// doesn't know are kept.
class TVersionText {
public:
    TVersionText() = default;
    /// Servers write in UTF-8 or GBK. Each byte becomes one character here, as only the server has to
    /// understand the archive's name, in the download address.
    explicit TVersionText(const QByteArray& bytes);

    /// The value in the first line with that name, in any letter case; empty if there is none.
    QString Value(const QString& name) const;
    QString FileName() const { return Value(QStringLiteral("FileName")); }
    QString Md5() const { return Value(QStringLiteral("MD5")); }
    /// The detached signature of the archive, decoded from Base64.
    QByteArray Signature() const {
        return QByteArray::fromBase64(Value(QStringLiteral("Signature")).toLatin1());
    }

    bool IsForced() const { return FileName().contains(QStringLiteral(".f.")); }
    bool IsEmpty() const { return ToText().trimmed().isEmpty(); }
    /// Ignores blanks and line ends around the text.
    bool IsSameAs(const TVersionText& other) const { return ToText().trimmed() == other.ToText().trimmed(); }
    /// All lines, each with a line end.
    QString ToText() const;
    QByteArray ToBytes() const { return ToText().toLatin1(); }

private:
    QStringList lines_;
};

}  // namespace updater
