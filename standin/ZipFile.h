#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

#include <zip.h>

namespace standin {

/// A file in a ZIP archive.
struct TZipEntry {
    QByteArray Name;  // with its path in the archive
    QByteArray Content;
    quint32 Mode = 0100644;
};

inline QByteArray MakeZip(const QList<TZipEntry>& entries) {
    zip_source_t* memory = zip_source_buffer_create(nullptr, 0, 0, nullptr);
    zip_source_keep(memory);
    zip_t* zip = zip_open_from_source(memory, ZIP_TRUNCATE, nullptr);
    for (const TZipEntry& entry : entries) {
        zip_source_t* content =
            zip_source_buffer(zip, entry.Content.constData(), zip_uint64_t(entry.Content.size()), 0);
        const zip_int64_t index = zip_file_add(zip, entry.Name.constData(), content, ZIP_FL_ENC_GUESS);
        zip_file_set_external_attributes(zip, zip_uint64_t(index), 0, ZIP_OPSYS_UNIX, entry.Mode << 16);
    }
    zip_close(zip);
    zip_source_open(memory);
    zip_source_seek(memory, 0, SEEK_END);
    QByteArray bytes(qsizetype(zip_source_tell(memory)), '\0');
    zip_source_seek(memory, 0, SEEK_SET);
    zip_source_read(memory, bytes.data(), zip_uint64_t(bytes.size()));
    zip_source_close(memory);
    zip_source_free(memory);
    return bytes;
}

}  // namespace standin
