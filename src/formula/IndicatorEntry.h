#pragma once

#include <QDomElement>
#include <QMap>
#include <QString>
#include <QStringList>

#include <vector>

/// Reads and writes the entries of the indicator catalogues (foundation/ZBManager.h).
namespace formula {

enum class EParamKind {
    Number,  // "name=value" for the formula
    Code,    // an input series: a field of another code's bars
    File,    // an input series from a file; can't be loaded yet
};
/// Converts the texts StrConst925 to StrConst927, which stand for the kinds in the files.
EParamKind ParamKindOf(const QString& kindText);
QString ParamKindText(EParamKind kind);

struct TIndicatorParam {
    QString Name, Value, Max, Min;
    QString Kind;                   // see `ParamKindText`
    QString Source;                 // for a code "82|0101_收盘价", for a file "path|2"
    QString Alias;                  // shown instead of the name
    QMap<QString, QString> Others;  // unknown attributes, which are preserved

    /// For a code: the code itself, such as "82|0101", and the input series of the field.
    QString SourceCode() const;
    QString SourceField() const;

    bool operator==(const TIndicatorParam&) const = default;
};

/// The content of an entry. A protected formula is deciphered.
struct TIndicator {
    QString Name;
    QString Key;  // short name
    QString Memo;
    QString Formula;
    std::vector<TIndicatorParam> Params;
    bool IsMain = false;       // is shown in the main pane
    bool IsSuper = false;      // only locks the parameters in the editor
    bool IsProtected = false;  // not implied by the password, which may be empty
    bool IsSystem = false;
    QString Password;  // of a protected formula

    bool operator==(const TIndicator&) const = default;
};

TIndicator ReadIndicator(const QDomElement& entry);
/// Replaces everything that `ReadIndicator` reads, and removes the stored visibility of the lines, which may
/// be others now. Other attributes and elements are preserved.
void WriteIndicator(QDomElement entry, const TIndicator& indicator);
/// Replaces only the formula in the entry; enciphers it if the indicator is protected.
void WriteFormula(QDomElement entry, const TIndicator& indicator);

/// The arguments for `TParseScript::Compile`: numbers as "name=value", and the names of the input series. A
/// parameter without a kind is a number.
QStringList NumberParams(const TIndicator& indicator);
QStringList SeriesParams(const TIndicator& indicator);

/// Whether a line is shown. The user can hide it.
bool IsLineVisible(const QDomElement& entry, const QString& lineName);
void SetLineVisible(QDomElement entry, const QString& lineName, bool visible);

/// Enciphers a password for storing it, or for comparing it with a stored one.
QString EncipherPassword(const QString& password);

/// Reads "True" in any letter case, and any number but 0, as true. `fallback` is for a missing or empty
/// attribute.
bool ReadFlag(const QDomElement& element, const QString& attribute, bool fallback = false);

}  // namespace formula
