#pragma once
// Lines of blocks as wide as letters, printed with a fixed pitch or without.
#include <string>

#include "tests/engine/blocking/block_rows.h"

namespace tevk {

constexpr int kTypedPitch = 30;

inline int letter_width(char16_t letter) {
  if (std::u16string_view(u"il.").find(letter) != std::u16string_view::npos) return 8;
  return letter == u'm' || letter == u'w' ? 26 : 18;
}

inline void finish_figures(BlockRegion& region) {
  BK_REGN& figures = blocking_of(region);
  figures.size_hint = 30;
  figures.votes = true;
  figures.member_count = 0;
  for (const TEXT_LINE* line : region.text_lines) {
    figures.member_count += static_cast<int>(bk_line_of(*line)->members.size());
  }
  figures.cell_count = figures.member_count;
}

/// A letter stands in the middle of its cell, at its left side, or close behind the one before.
enum class Print { typed, uneven, set };
inline void print_line(BlockRegion& region, const std::u16string& text, int bottom, Print print) {
  BK_LINE& line = region.add_line({.bottom = bottom, .count = 0});
  int x = 100;
  for (const char16_t letter : text) {
    const int width = letter_width(letter);
    const int left = print == Print::typed ? x + (kTypedPitch - width) / 2 : x;
    if (letter != u' ') {
      line_add_component(line, read_as(letter, block({left, bottom - 30, left + width, bottom})));
    }
    x += print == Print::set ? width + 4 : kTypedPitch;
  }
}

}  // namespace tevk
