#include "tradeprog/board/BoardFiles.h"

#include <QFileInfo>

#include <algorithm>
#include <optional>

#include "foundation/ByteReader.h"
#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "tradeprog/board/PriceTexts.h"

namespace tradeprog::board {

namespace {

constexpr quint32 Magic[] = {0x33CC44DD, 0x11AA22BB};
constexpr int EntrySize = 6, TextSlot = 256;
constexpr int SmallestFont = 6, LargestFont = 40, UsualFont = 10;
const QString OptionSection = QStringLiteral("Option"), FontSizeKey = QStringLiteral("FontSize");

QString TitleFile() {
    return platform::AppPath(QStringLiteral("Title.Dat"));
}
QString CodeFile() {
    return platform::AppPath(QStringLiteral("SelfCode.Dat"));
}
QString OptionFile() {
    return platform::AppPath(QStringLiteral("PriceOption.ini"));
}

bool Save(const QString& path, const QByteArray& bytes) {
    QString error;
    const bool ok = platform::WriteFileSafely(path, bytes, &error);
    if (!ok) foundation::ReportUnsaved(error);
    return ok;
}

/// Reads the records of a file, which follow two magic numbers and a count. A damaged file is set aside and
/// gives nothing.
std::optional<QByteArray> ReadRecords(const QString& path, int recordSize) {
    bool ok = false;
    const QByteArray bytes = platform::ReadWholeFile(path, &ok);
    foundation::TByteReader reader(bytes);
    const bool isOurs = reader.U32() == Magic[0] && reader.U32() == Magic[1];
    const qint32 count = reader.I32();
    if (ok && isOurs && reader.Ok() && count >= 0 && count <= reader.Left() / recordSize)
        return reader.Bytes(qsizetype(count) * recordSize).toByteArray();
    if (ok) foundation::KeepDamagedFile(path, QStringLiteral("文件 %1 已损坏。").arg(path));
    return std::nullopt;
}

foundation::TByteWriter BeginRecords(size_t count) {
    foundation::TByteWriter writer;
    writer.U32(Magic[0]).U32(Magic[1]).I32(qint32(count));
    return writer;
}

QByteArray ToSlot(const QString& text) {
    foundation::TByteWriter writer;
    writer.ShortText(text);
    return writer.Result().leftJustified(TextSlot, '\0');
}

QString FromSlot(QByteArrayView slot) {
    return foundation::TByteReader(slot).ShortText();
}

}  // namespace

TColumns UsualColumns() {
    TColumns columns;
    for (const int field : {0, 1, 9, 37, 38, 14, 15, 16, 17, 10, 11, 5, 7, 8, 6, 3})
        columns.push_back({field});
    return columns;
}

TColumns LoadColumns() {
    if (!QFileInfo::exists(TitleFile())) return {{FieldName}};
    const std::optional<QByteArray> records = ReadRecords(TitleFile(), EntrySize);
    if (!records) return UsualColumns();
    TColumns columns;
    foundation::TByteReader reader(*records);
    while (reader.Left() > 0) {
        TColInfo column;
        column.FieldId = reader.U16();
        column.Width = reader.I32();
        columns.push_back(column);
    }
    if (columns.empty() || columns.front().FieldId != FieldName) columns.insert(columns.begin(), {FieldName});
    return columns;
}

bool SaveColumns(const TColumns& columns) {
    foundation::TByteWriter writer = BeginRecords(columns.size());
    for (const TColInfo& column : columns)
        writer.U16(quint16(column.FieldId)).I32(column.Width);
    return Save(TitleFile(), writer.Result());
}

TOwnCodes LoadOwnCodes() {
    if (!QFileInfo::exists(CodeFile())) return {};
    const QByteArray records = ReadRecords(CodeFile(), 2 * TextSlot).value_or(QByteArray());
    TOwnCodes codes;
    foundation::TByteReader reader(records);
    while (reader.Left() > 0) {
        const QString name = FromSlot(reader.Bytes(TextSlot));
        codes.push_back({name, FromSlot(reader.Bytes(TextSlot))});
    }
    return codes;
}

bool SaveOwnCodes(const TOwnCodes& codes) {
    foundation::TByteWriter writer = BeginRecords(codes.size());
    for (const TOwnCode& code : codes)
        writer.Bytes(ToSlot(code.Name)).Bytes(ToSlot(code.Code));
    return Save(CodeFile(), writer.Result());
}

int ReadableFontSize(int points) {
    return std::clamp(points, SmallestFont, LargestFont);
}

int LoadFontSize() {
    return ReadableFontSize(
        platform::TIniFile(OptionFile()).ReadInteger(OptionSection, FontSizeKey, UsualFont));
}

void SaveFontSize(int points) {
    platform::TIniFile file(OptionFile());
    file.WriteInteger(OptionSection, FontSizeKey, points);
    QString error;
    if (!file.Save(&error)) foundation::ReportUnsaved(error);
}

}  // namespace tradeprog::board
