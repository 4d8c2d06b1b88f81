#include "intraday/ChartTexts.h"

#include "foundation/TextTables.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"

#include <QRegularExpression>

namespace intraday {

namespace {

using TTexts = QList<std::pair<QString, QString>>;

constexpr daily::EText PanesAndLines[] = {
    daily::PricePane,    daily::VolumePane,   daily::MacdPane, daily::RsiPane,  daily::TendencyPane,
    daily::AveragesPane, daily::LastPrice,    daily::BidPrice, daily::AskPrice, daily::AveragePrice,
    daily::SmoothLine,   daily::OpenInterest, daily::Volume,   daily::Tendency};

const TTexts& DailyTexts() {
    static const TTexts texts{
#define CHART_TEXT(name, key, text) {QStringLiteral(key), QStringLiteral(text)},
#include "intraday/DailyTexts.def"
#undef CHART_TEXT
    };
    return texts;
}

const TTexts& TickTexts() {
    static const TTexts texts{
#define CHART_TEXT(name, key, text) {QStringLiteral(key), QStringLiteral(text)},
#include "intraday/TickTexts.def"
#undef CHART_TEXT
    };
    return texts;
}

/// Loads the texts from a file of the user, in the order of the built-in ones.
QStringList LoadTexts(const char* file, const TTexts& builtIns, const foundation::TTextFileForm& form) {
    const QHash<QString, QString> texts =
        foundation::LoadTextFile(platform::GetUserFolder() + QLatin1String(file), builtIns, form);
    QStringList list;
    for (const auto& [key, builtIn] : builtIns)
        list += texts.value(key, builtIn);
    return list;
}

}  // namespace

const QString& Text(daily::EText id) {
    static const QStringList texts = LoadTexts("DailyConst.xml", DailyTexts(), {});
    return texts[id];
}

const QString& Text(tick::EText id) {
    static const QStringList texts =
        LoadTexts("TickPicturTowConst.xml", TickTexts(), {QStringLiteral("TickTowConst"), {}});
    return texts[id];
}

QString ConvertName(const QString& name, bool toFile) {
    for (const auto id : PanesAndLines) {
        const QString &inFile = DailyTexts()[id].second, &shown = Text(id);
        if (name == (toFile ? shown : inFile)) return toFile ? inFile : shown;
    }
    return name;
}

QString FormatNumbers(const QString& format, std::initializer_list<int> numbers) {
    // The format comes from a file that the user may change, so it never reaches printf.
    static const QRegularExpression place(QStringLiteral("%[0-9.]*d"));
    QString text = format;
    for (const int number : numbers) {
        const QRegularExpressionMatch match = place.match(text);
        if (!match.hasMatch()) break;
        text.replace(match.capturedStart(), match.capturedLength(),
                     QStringLiteral("%1").arg(number, 2, 10, QChar(u'0')));
    }
    return text;
}

QString GetTickZbConfigValue(const QString& name) {
    const QByteArray bytes =
        platform::ReadWholeFile(platform::AppPath(QStringLiteral("User/TickZbConfig.ini")));
    for (const QString& line : platform::FromGbk(bytes).split(u'\n')) {
        if (line.section(u'=', 0, 0).trimmed().compare(name, Qt::CaseInsensitive) == 0)
            return line.section(u'=', 1).trimmed();
    }
    return {};
}

}  // namespace intraday
