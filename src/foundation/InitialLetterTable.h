#pragma once

namespace foundation {

/// Upper-case initial letter of each GB2312 character: row = first byte - 0xA1, column = second byte - 0xA1.
/// A blank or a zero where there is none.
extern const char InitialLetterTable[94][95];

}  // namespace foundation
