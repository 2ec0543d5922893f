// Texts in the fixed-size fields of host records. Both plug-in interfaces and the host program copy
// through this, so that no text outgrows its field.
#pragma once

#include <algorithm>
#include <cstddef>
#include <string_view>

/// Copies as much of `text` as leaves room for a terminator and fills the rest of the field with
/// zeros. A host may compare or store whole fields, so no old bytes stay behind the text.
template <class Char>
void copyText(Char* field, std::size_t size, std::basic_string_view<Char> text) {
  const std::size_t length = std::min(text.size(), size - 1);
  std::fill(std::copy_n(text.data(), length, field), field + size, Char{});
}

template <class Char, std::size_t size>
void copyText(Char (&field)[size], std::basic_string_view<Char> text) {
  copyText(field, size, text);
}
