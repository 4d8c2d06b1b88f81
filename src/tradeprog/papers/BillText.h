#pragma once

#include <QByteArray>

#include <optional>

class QTextDocument;

/// Settlement bills as the server sends them.
namespace tradeprog::papers {

/// A gzip member unpacked, any other body as it is, less the words that stand for success. Nothing for a
/// damaged member and for one that would fill the memory.
std::optional<QByteArray> UnpackBill(const QByteArray& body, bool mayBePacked);

/// Shows a bill: rich text with its paragraphs, tabs, sizes, colours and bold letters, any other text as it
/// is.
void ShowBill(const QByteArray& bill, QTextDocument& document);

}  // namespace tradeprog::papers
