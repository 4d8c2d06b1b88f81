#pragma once

#include <QStringList>

namespace updater {

/// What the update server says of its newest version: lines of name and value. The lines that the updater
/// doesn't know are kept.
class TVersionText {
public:
    TVersionText() = default;
    /// Servers write it in UTF-8 or in GBK. Nobody reads it but the server, in the archive's address: each
    /// character here is one of its bytes.
    explicit TVersionText(const QByteArray& bytes);

    /// Of the first line with that name, in any letter case; empty without one.
    QString Value(const QString& name) const;
    QString FileName() const { return Value(QStringLiteral("FileName")); }
    QString Md5() const { return Value(QStringLiteral("MD5")); }
    /// Base64 of a detached signature over the archive.
    QByteArray Signature() const {
        return QByteArray::fromBase64(Value(QStringLiteral("Signature")).toLatin1());
    }

    bool IsForced() const { return FileName().contains(QStringLiteral(".f.")); }
    bool IsEmpty() const { return ToText().trimmed().isEmpty(); }
    /// But for blanks and line ends around the whole.
    bool IsSameAs(const TVersionText& other) const { return ToText().trimmed() == other.ToText().trimmed(); }
    /// Each line with its end.
    QString ToText() const;
    QByteArray ToBytes() const { return ToText().toLatin1(); }

private:
    QStringList lines_;
};

}  // namespace updater
