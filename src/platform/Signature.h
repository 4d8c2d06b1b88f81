#pragma once

#include <QByteArray>
#include <QString>

namespace platform {

/// Whether the detached CMS signature (DER or PEM) over the file was made with the key of that very
/// certificate (a PEM file). False also when anything of it can't be read.
bool IsSignedBy(const QString& file, const QByteArray& signature, const QString& certificateFile);

}  // namespace platform
