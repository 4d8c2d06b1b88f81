#include "quotetable/model/CodeLinks.h"

#include <algorithm>

#include "foundation/Files.h"
#include "platform/Paths.h"
#include "quotetable/files/UserFiles.h"

namespace quotetable {

using datacenter::TByteReader;
using datacenter::TByteWriter;

namespace {

constexpr quint32 Magic1 = 0x76543211;
constexpr quint32 Magic2 = 0xFEDCBA98;
constexpr int RecordSize = 288;
constexpr int OldRecordSize = 284;  // without the sector id
constexpr int NameField = 256;

std::optional<std::vector<TCodeLink>> ReadLinks(const QByteArray& bytes, bool& isOld) {
    TByteReader reader(bytes);
    const bool isLinkFile = reader.U32() == Magic1 && reader.U32() == Magic2;
    const std::optional<int> count = ReadCount(reader, OldRecordSize);
    if (!isLinkFile || !count) return std::nullopt;
    isOld = *count > 0 && reader.Left() == qsizetype(*count) * OldRecordSize;
    if (!isOld && reader.Left() != qsizetype(*count) * RecordSize) return std::nullopt;
    std::vector<TCodeLink> links;
    for (int i = 0; i < *count; ++i) {
        TCodeLink link;
        link.Code.Code.Code = ReadShortField(reader, MaxCodeText + 1);
        link.Code.Code.Market = reader.U16();
        reader.Bytes(5);
        link.Code.SubMarket = reader.I32();
        link.SectorName = ReadShortField(reader, NameField);
        link.SectorId = isOld ? -1 : reader.I32();
        links.push_back(std::move(link));
    }
    return links;
}

}  // namespace

void TCodeLinkBook::Load(const QString& file, const TDataFacade& data) {
    links_.clear();
    modified_ = false;
    const QString source = FindUserFile(file);
    if (source.isEmpty()) return;
    if (std::optional<std::vector<TCodeLink>> links = ReadLinks(platform::ReadWholeFile(source), modified_)) {
        links_ = std::move(*links);
        RefreshCodes(data);
    } else {
        foundation::KeepDamagedFile(file, QStringLiteral("关联文件 %1 已损坏。").arg(file));
    }
}

bool TCodeLinkBook::Save(const QString& file, QString* error) {
    if (!modified_) return true;
    std::erase_if(links_, [](const TCodeLink& link) { return link.IsEmpty(); });
    TByteWriter writer;
    writer.U32(Magic1).U32(Magic2).I32(static_cast<qint32>(links_.size()));
    for (const TCodeLink& link : links_) {
        WriteShortField(writer, link.Code.Text().toString(), MaxCodeText + 1);
        writer.U16(link.Code.Code.Market).U32(0).U8(0).I32(link.Code.SubMarket);
        WriteShortField(writer, link.SectorName, NameField);
        writer.I32(link.SectorId);
    }
    modified_ = !platform::WriteFileSafely(file, writer.Result(), error);
    return !modified_;
}

const TCodeLink* TCodeLinkBook::Find(const TPriceCode& code) const {
    const auto found =
        std::find_if(links_.begin(), links_.end(), [&](const TCodeLink& link) { return link.Code == code; });
    return found == links_.end() ? nullptr : &*found;
}

void TCodeLinkBook::Set(const TPriceCode& code, const QString& sectorName, int sectorId) {
    std::erase_if(links_, [&](const TCodeLink& link) { return link.Code == code; });
    links_.push_back({code, sectorName, sectorId});
    modified_ = true;
}

void TCodeLinkBook::RenameSectorInLinks(const QString& oldName, int oldId, const QString& newName,
                                        int newId) {
    for (TCodeLink& link : links_) {
        if (link.SectorName != oldName || link.SectorId != oldId) continue;
        link.SectorName = newName;
        link.SectorId = newId;
        modified_ = true;
    }
}

void TCodeLinkBook::RefreshCodes(const TDataFacade& data) {
    for (TCodeLink& link : links_) {
        if (data.IsValidCode(link.Code)) link.Code.SubMarket = data.Codes().GetCodeKind(link.Code.Code);
    }
}

}  // namespace quotetable
