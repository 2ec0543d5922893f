#pragma once

/// The letter under an accented letter, or the character itself. Letters without a decomposition,
/// such as U+00C6 or U+0141, stay.
char16_t YFoldAccent(char16_t character) noexcept;
