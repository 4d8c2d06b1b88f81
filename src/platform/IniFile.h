#pragma once

#include <QString>
#include <QStringList>

#include <vector>

namespace platform {

/// An INI file in the form of older installations, in GBK. Sections and keys are found without regard to
/// letter case; their order, comments and unknown keys are kept. Values are trimmed, but quotes in them are
/// kept.
class TIniFile {
public:
    TIniFile() = default;

    /// Reads the file, whose path goes through `ResolvePath`; a missing file counts as empty.
    explicit TIniFile(const QString& path);

    /// Reads from memory (GBK bytes).
    static TIniFile FromBytes(const QByteArray& bytes);
    QByteArray ToBytes() const;

    /// Write the file through `WriteFileSafely`: `Save` to the path given to the constructor, unless the file
    /// exists and could not be read; `SaveAs` to another one.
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
        QString Key;  // empty for a comment or blank line, which is in `Value`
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
