#pragma once

#include <QString>
#include <QStringList>

#include <vector>

namespace platform {

/// An INI file as older installations write it: GBK text, sections and keys found without regard to letter
/// case, their order, comments and unknown keys kept. Values are taken as they stand, outer blanks trimmed.
class TIniFile {
public:
    TIniFile() = default;

    /// Reads the file through ResolvePath; a missing file is an empty one.
    explicit TIniFile(const QString& path);

    /// Reads from memory (GBK bytes).
    static TIniFile FromBytes(const QByteArray& bytes);
    QByteArray ToBytes() const;

    /// Writes through WriteFileSafely to the path given at creation, or to `path`. Save leaves a file alone
    /// that exists and could not be read.
    bool Save(QString* error = nullptr) const;
    bool SaveAs(const QString& path, QString* error = nullptr) const;

    QString ReadString(const QString& section, const QString& key, const QString& fallback = {}) const;
    int ReadInteger(const QString& section, const QString& key, int fallback = 0) const;
    /// "1", "TRUE" and "YES" in any case are true.
    bool ReadBool(const QString& section, const QString& key, bool fallback = false) const;

    void WriteString(const QString& section, const QString& key, const QString& value);
    void WriteInteger(const QString& section, const QString& key, int value);

    bool SectionExists(const QString& section) const;
    bool ValueExists(const QString& section, const QString& key) const;
    QStringList ReadSections() const;
    /// Keys of a section in file order.
    QStringList ReadSection(const QString& section) const;
    void EraseSection(const QString& section);

private:
    struct TLine {
        QString Key;  // empty: a comment or a blank line, its text in Value
        QString Value;
    };
    struct TSection {
        QString Name;
        std::vector<TLine> Lines;
    };

    void Parse(const QByteArray& bytes);
    const TSection* FindSection(const QString& name) const;
    const TLine* FindLine(const QString& section, const QString& key) const;

    QString path_;
    bool unreadable_ = false;
    std::vector<TSection> sections_;
};

}  // namespace platform
