#pragma once

namespace foundation {

/// The upper-case initial of the pinyin of each GB2312 character; row = first byte - 0xA1, column = second
/// byte - 0xA1. A blank or a zero for characters without one.
extern const char InitialLetterTable[94][95];

}  // namespace foundation
