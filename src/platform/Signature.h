#pragma once

#include <QByteArray>
#include <QString>

namespace platform {

/// Whether the detached CMS signature (DER or PEM) of the file was made with the key of exactly this
/// certificate (a PEM file). False also if any of them can't be read.
bool IsSignedBy(const QString& file, const QByteArray& signature, const QString& certificateFile);

}  // namespace platform
