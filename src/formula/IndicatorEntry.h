#pragma once

#include <QDomElement>
#include <QMap>
#include <QString>
#include <QStringList>

#include <vector>

/// The entries of the indicator catalogues (foundation/ZBManager.h), as every reader and editor sees them.
namespace formula {

enum class EParamKind {
    Number,  // "name=value" for the formula
    Code,    // a field of another code's bars, an input series
    File,    // an input series too; nothing fills it yet
};
/// By the texts StrConst925 to StrConst927, in which the files name the kinds.
EParamKind ParamKindOf(const QString& kindText);
QString ParamKindText(EParamKind kind);

struct TIndicatorParam {
    QString Name, Value, Max, Min;
    QString Kind;                   // text of an EParamKind
    QString Source;                 // of a code "82|0101_收盘价", of a file "path|2"
    QString Alias;                  // shown in place of the name
    QMap<QString, QString> Others;  // attributes that nobody here knows

    /// Of a code source: "82|0101", and the input series of the field.
    QString SourceCode() const;
    QString SourceField() const;
};

/// What an entry says about its indicator; a protected formula is deciphered.
struct TIndicator {
    QString Name;
    QString Key;  // short name
    QString Memo;
    QString Formula;
    std::vector<TIndicatorParam> Params;
    bool IsMain = false;       // belongs in the main pane
    bool IsSuper = false;      // kept as it was
    bool IsProtected = false;  // follows the flag: the password may be empty
    bool IsSystem = false;
    QString Password;  // of a protected formula
};

TIndicator ReadIndicator(const QDomElement& entry);
/// Replaces what `ReadIndicator` reads and drops the stored visibility of the lines, which may be other ones
/// now. Attributes and elements of others stay.
void WriteIndicator(QDomElement entry, const TIndicator& indicator);
/// Puts the formula alone into the entry, enciphered when the indicator is protected.
void WriteFormula(QDomElement entry, const TIndicator& indicator);

/// What TParseScript::Compile takes: numbers as "name=value", and the names of the other inputs. A parameter
/// without a kind is a number.
QStringList NumberParams(const TIndicator& indicator);
QStringList SeriesParams(const TIndicator& indicator);

/// Whether the user left a line of the indicator visible.
bool IsLineVisible(const QDomElement& entry, const QString& lineName);
void SetLineVisible(QDomElement entry, const QString& lineName, bool visible);

/// The form in which protected entries keep their password, and in which typed ones are compared with it.
QString EncipherPassword(const QString& password);

/// "-1", "0" and "True", "False" in any case; any number but 0 is true.
bool ReadFlag(const QDomElement& element, const QString& attribute, bool fallback = false);

}  // namespace formula
