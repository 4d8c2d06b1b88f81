#pragma once

#include <QByteArray>

#include <optional>

class QTextDocument;

/// Settlement bills as the server sends them.
namespace tradeprog::papers {

/// Returns the bill without the success message in front, and unpacked if it is a gzip file. Nothing if that
/// is damaged or too large for the memory.
std::optional<QByteArray> UnpackBill(const QByteArray& body, bool mayBePacked);

/// Whether the server has sent a message instead of a document, such as "系统忙". Documents have several
/// lines.
bool IsMessage(const QByteArray& text);
bool IsRichText(const QByteArray& bill);
/// Shows a bill in a document. Rich text keeps its paragraphs, tabs, font sizes, colours and bold letters.
void ShowBill(const QByteArray& bill, QTextDocument& document);

}  // namespace tradeprog::papers
