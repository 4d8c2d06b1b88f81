#include "quotetable/model/NoteBook.h"

#include <algorithm>

#include "foundation/Files.h"
#include "foundation/Texts.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "quotetable/files/UserFiles.h"
#include "quotetable/model/CalcFormula.h"

namespace quotetable {

using datacenter::TByteReader;
using datacenter::TByteWriter;

namespace {

constexpr quint32 Magic = 0x76543210;
constexpr quint32 FirstVersionMagic = 0xFEDCBA98;
constexpr int CurrentVersion = 4;
constexpr std::array<int, CurrentVersion> RecordSizes{320, 324, 344, 344};
constexpr int CodeField = MaxCodeText + 1;
constexpr int ShortCodeField = 11;
constexpr int TextField = LongestNote + 1;

TPriceCode ReadCode(TByteReader& reader) {
    const QString text = ReadShortField(reader, CodeField);
    const quint16 market = reader.U16();
    ReadShortField(reader, ShortCodeField);  // the same text once more
    const int subMarket = reader.U8();
    return market == datacenter::NoMarket ? TPriceCode() : TPriceCode{{market, text}, subMarket};
}

void WriteCode(TByteWriter& writer, const TPriceCode& code) {
    WriteShortField(writer, code.Text().toString(), CodeField);
    writer.U16(code.Code.Market);
    WriteShortField(writer, code.IsEmpty() ? QStringLiteral("0") : code.Code.Code, ShortCodeField);
    writer.U8(static_cast<quint8>(code.SubMarket));
}

TCodeMemo ReadNote(TByteReader& reader, int version) {
    TCodeMemo note;
    note.Code = ReadCode(reader);
    note.LinkedCode = ReadCode(reader);
    note.Text = ReadShortField(reader, TextField);
    reader.Bytes(2);
    if (version >= 2) reader.I32();  // index in the unit database, which is looked up at each use instead
    if (version >= 3) {
        const int column = reader.I32();
        note.ColumnId = MemoColumnSlot(column) >= 0 ? column : NoteColumn;
        reader.I32();  // decimals; those of the linked code are used instead
        const int currency = reader.I32();
        const int weight = reader.I32();
        if (version >= 4) {
            note.Units.Currency = currency;
            note.Units.Weight = weight;
        }
        note.Units.ShowUnits = reader.U8() != 0;
        note.Units.ShowName = reader.U8() != 0;
        note.Units.ShowPercent = reader.U8() != 0;
        note.Flag4 = reader.U8();
    }
    return note;
}

void WriteNote(TByteWriter& writer, const TCodeMemo& note) {
    WriteCode(writer, note.Code);
    WriteCode(writer, note.LinkedCode);
    WriteShortField(writer, note.Text, TextField);
    writer.U16(0).I32(-1).I32(note.ColumnId).I32(-1).I32(note.Units.Currency).I32(note.Units.Weight);
    writer.U8(note.Units.ShowUnits).U8(note.Units.ShowName).U8(note.Units.ShowPercent).U8(note.Flag4);
}

/// Converts a field of the linked code to the note's units. `std::nullopt` if it stays as it is.
std::optional<double> ConvertedField(const TCodeMemo& note, int field, const TPriceCodeUnit* unit,
                                     const TPriceUnitDB& units, const TDataFacade& data) {
    // A percentage has no unit, and without a value there is nothing to convert.
    const double value = data.Prices().GetFieldValue(note.LinkedCode.Code, field);
    if (!unit || !units.Enabled || field == datacenter::FieldChangePercent || value == 0) return std::nullopt;
    return units.Convert(value, ColumnConvertKind(field), *unit,
                         units.CurrencyIndex(note.Units.Currency, *unit),
                         TPriceUnitDB::WeightIndex(note.Units.Weight, *unit), data);
}

/// A field of the linked code in the note's units.
QString ConvertedFieldText(const TCodeMemo& note, int field, const TPriceCodeUnit* unit,
                           const TPriceUnitDB& units, const TDataFacade& data) {
    const QString text = data.Prices().GetFieldText(note.LinkedCode.Code, field).Text;
    const std::optional<double> converted = ConvertedField(note, field, unit, units, data);
    if (!converted) return text;
    // The price decides, so that its change has the same decimals.
    const double price = ConvertedField(note, datacenter::FieldLast, unit, units, data).value_or(*converted);
    constexpr int mostDecimals = 4;
    const int own = data.Codes().GetPriceDecimals(note.LinkedCode.Code);
    const int decimals = std::min(DecimalsFor(price, own), mostDecimals);
    const bool hasArrow = text.startsWith(QChar(u'▲')) || text.startsWith(QChar(u'▼'));
    QString number = foundation::FixedText(hasArrow ? std::abs(*converted) : *converted, decimals);
    if (number.contains(QLatin1Char('.'))) {
        while (number.endsWith(QLatin1Char('0')))
            number.chop(1);
        if (number.endsWith(QLatin1Char('.'))) number.chop(1);
    }
    return hasArrow ? text.left(1) + number : number;
}

}  // namespace

void TCodeMemoBook::Load(const QString& file, const TDataFacade& data) {
    notes_.clear();
    places_.clear();
    modified_ = false;
    const QString source = FindUserFile(file);
    if (source.isEmpty()) return;
    std::optional<std::vector<TCodeMemo>> notes = Read(platform::ReadWholeFile(source));
    if (!notes) {
        foundation::KeepDamagedFile(file, QStringLiteral("备注文件 %1 已损坏。").arg(file));
        return;
    }
    for (TCodeMemo& note : *notes) {
        if (!note.Text.isEmpty()) Add(std::move(note));
    }
    RefreshNoteCodes(data);
}

std::optional<std::vector<TCodeMemo>> TCodeMemoBook::Read(const QByteArray& bytes) {
    TByteReader reader(bytes);
    const bool isNoteFile = reader.U32() == Magic;
    const quint32 version = reader.U32() - FirstVersionMagic + 1;
    if (!isNoteFile || version < 1 || version > CurrentVersion) return std::nullopt;
    const int recordSize = RecordSizes[version - 1];
    const std::optional<int> count = ReadCount(reader, recordSize);
    if (!count || reader.Left() != qsizetype(*count) * recordSize) return std::nullopt;
    std::vector<TCodeMemo> notes;
    for (int i = 0; i < *count; ++i)
        notes.push_back(ReadNote(reader, static_cast<int>(version)));
    modified_ = version < CurrentVersion;
    return notes;
}

bool TCodeMemoBook::Save(const QString& file, QString* error) {
    if (!modified_) return true;
    TByteWriter records;
    int count = 0;
    for (const TCodeMemo& note : notes_) {
        if (note.Text.isEmpty()) continue;
        WriteNote(records, note);
        ++count;
    }
    TByteWriter writer;
    writer.U32(Magic).U32(FirstVersionMagic + CurrentVersion - 1).I32(count).Bytes(records.Result());
    modified_ = !platform::WriteFileSafely(file, writer.Result(), error);
    return !modified_;
}

void TCodeMemoBook::Add(TCodeMemo note) {
    const std::pair key(note.Code, note.ColumnId);
    if (!places_.contains(key)) places_.insert(key, static_cast<int>(notes_.size()));
    notes_.push_back(std::move(note));
}

int TCodeMemoBook::FindNote(const TPriceCode& code, int column) const {
    return places_.isEmpty() ? -1 : places_.value({code, column}, -1);
}

QString TCodeMemoBook::GetNoteText(const TPriceCode& code, int column) const {
    const int index = FindNote(code, column);
    return index < 0 ? QString() : notes_[index].Text;
}

int TCodeMemoBook::StoreNote(const TPriceCode& code, int column, const QString& text, const TMemoUnits& units,
                             const TDataFacade& data) {
    int index = FindNote(code, column);
    if (index < 0) {
        index = static_cast<int>(notes_.size());
        TCodeMemo note;
        note.Code = code;
        note.ColumnId = column;
        Add(std::move(note));
    }
    TCodeMemo& note = notes_[index];
    note.Text = platform::CutToGbkBytes(text, LongestNote);
    note.LinkedCode = ParseCodeReference(note.Text, data);
    note.Units = units;
    modified_ = true;
    return index;
}

void TCodeMemoBook::SetUnits(int index, const TMemoUnits& units) {
    notes_[index].Units = units;
    modified_ = true;
}

void TCodeMemoBook::RefreshNoteCodes(const TDataFacade& data) {
    for (TCodeMemo& note : notes_) {
        for (TPriceCode* code : {&note.Code, &note.LinkedCode}) {
            if (data.IsValidCode(*code)) code->SubMarket = data.Codes().GetCodeKind(code->Code);
        }
    }
}

QString NoteCellText(const TCodeMemoBook& book, int index, const TPriceUnitDB& units, const TDataFacade& data,
                     bool marked) {
    if (index < 0 || index >= static_cast<int>(book.GetNotes().size())) return {};
    const TCodeMemo& note = book.GetNotes()[index];
    QString text = note.Text;
    text.remove(NoteMarker);
    const qsizetype equals = text.indexOf(QLatin1Char('='));
    if (note.LinkedCode.IsEmpty() || equals < 0) return text;

    const TPriceCodeUnit* unit = units.FindPriceCodeUnit(note.LinkedCode, data);
    QString result = text.left(equals);
    if (note.Units.ShowName) result += data.Prices().GetNameText(note.LinkedCode.Code) + QStringLiteral(": ");
    if (marked) result += NoteMarker;
    result += ConvertedFieldText(note, datacenter::FieldLast, unit, units, data);
    result += ConvertedFieldText(
        note, note.Units.ShowPercent ? datacenter::FieldChangePercent : datacenter::FieldChange, unit, units,
        data);
    if (marked) result += NoteMarker;
    if (note.Units.ShowUnits && unit) {
        int currency = units.CurrencyIndex(note.Units.Currency, *unit);
        int weight = TPriceUnitDB::WeightIndex(note.Units.Weight, *unit);
        // A price that isn't converted is in the instrument's own units.
        if (!units.Enabled || !units.Convert(1, EConvertKind::Price, *unit, currency, weight, data)) {
            currency = unit->Currency;
            weight = unit->Weight;
        }
        const auto nameOf = [](const auto& list, int place) {
            return place >= 0 && place < static_cast<int>(list.size()) ? list[place].Name : QString();
        };
        result += QStringLiteral("[%1/%2]").arg(nameOf(units.GetCurrencies(), currency),
                                                nameOf(unit->Weights, weight));
    }
    const qsizetype end = text.indexOf(QLatin1Char(']'), equals);
    return end < 0 ? result : result + text.mid(end + 1);
}

std::optional<double> NoteCellValue(const TCodeMemoBook& book, int index, const TPriceUnitDB& units,
                                    const TDataFacade& data) {
    if (index < 0 || index >= static_cast<int>(book.GetNotes().size())) return std::nullopt;
    const TCodeMemo& note = book.GetNotes()[index];
    const datacenter::TQuoteCode& linked = note.LinkedCode.Code;
    if (note.LinkedCode.IsEmpty()) {
        bool isNumber = false;
        const double number = note.Text.toDouble(&isNumber);
        return isNumber ? std::optional(number) : std::nullopt;
    }
    if (data.Prices().GetFieldText(linked, datacenter::FieldLast).Text == u"--") return std::nullopt;
    const TPriceCodeUnit* unit = units.FindPriceCodeUnit(note.LinkedCode, data);
    return ConvertedField(note, datacenter::FieldLast, unit, units, data)
        .value_or(data.Prices().GetFieldValue(linked, datacenter::FieldLast));
}

QString InsertCodeReference(const QString& text, const datacenter::TQuoteCode& code) {
    const QString reference = QStringLiteral("=[%1,%2]").arg(code.Market).arg(code.Code);
    const qsizetype equals = text.indexOf(QLatin1Char('='));
    if (equals < 0) return text + reference;
    const qsizetype end = text.indexOf(QLatin1Char(']'), equals);
    return text.left(equals) + reference + text.mid((end < 0 ? equals : end) + 1);
}

TPriceCode ParseCodeReference(const QString& text, const TDataFacade& data) {
    const qsizetype start = text.indexOf(QLatin1String("=["));
    const qsizetype end = text.indexOf(QLatin1Char(']'), start);
    if (start < 0 || end < 0) return {};
    datacenter::TQuoteCode code = datacenter::ParseCodeKey(text.mid(start + 2, end - start - 2), u',');
    code.Code.truncate(MaxCodeText);
    if (data.IsCodeGone({code, -1})) return {};
    return {code, data.Codes().GetCodeKind(code)};
}

}  // namespace quotetable
