/*
 * Measures a line in one pass over its letters, summing sizes and counting kinds of letters, then
 * answers what other code asks of such lines: what they say, how they end and whether they share a
 * row. A line holds a view of its letters, so these must outlive it.
 */
#include "tools/tevk/text/printed_line.h"

#include <algorithm>
#include <cstdlib>
#include <functional>

#include "host/text/characters.h"

namespace tevk {
namespace {

/// Small capitals are typed as small letters.
char16_t typed_code(const LETTER& letter) {
  const bool is_small = letter.style.has(LetterStyle::SmallCapital) && !letter.marks.has(LetterMark::FullCapital);
  return is_small ? ChrUConv2Lower(letter.code) : letter.code;
}

}  // namespace

bool is_wide_gap(const LETTER& letter) {
  constexpr int kWidest = 3;  // spaces between words
  return letter.is_space() && letter.space_count > kWidest;
}

PrintedLine::PrintedLine(std::span<const LETTER> line)
    : letters(line),
      zone(line.front().zone),
      is_in_cell(line.front().ends.has(LetterEnd::InCell)),
      baseline(line.front().baseline),
      left(line.front().left),
      right(line.front().left) {
  int widths = 0, heights = 0, font_sizes = 0;
  for (const LETTER& letter : letters) {
    if (letter.is_space()) {
      has_wide_gap |= is_wide_gap(letter);
      length += letter.is_line_end() ? 0 : letter.space_count;
      continue;
    }
    right = letter.right();
    widths += letter.width;
    heights += letter.height;
    font_sizes += letter.font_size;
    bold_count += letter.style.has(LetterStyle::Bold);
    dot_count += letter.code == u'.';
    digit_count += letter.code >= u'0' && letter.code <= u'9';
    ++letter_count;
    ++length;
  }
  // A line of spaces keeps the sizes it was declared with, 1, 1 and 0, and its right side stays at
  // its left.
  if (letter_count == 0) return;
  letter_width = std::max(1, widths / letter_count);
  font_size = font_sizes / letter_count;
  // Dashes 2 high in font size 20 get 10 here, or are_in_row would hardly allow them any
  // difference in baselines.
  letter_height = std::max({1, heights / letter_count, font_size / 2});  // a dash is no letter
}

const LETTER& last_letter(const PrintedLine& line) {
  const auto last = std::find_if_not(line.letters.rbegin(), line.letters.rend(), std::mem_fn(&LETTER::is_space));
  return last == line.letters.rend() ? line.letters.back() : *last;
}

void append_line(std::u16string& text, const PrintedLine& line) {
  for (const LETTER& letter : line.letters) {
    if (letter.is_space()) {
      text.append(letter.space_count, kSpaceCode);
    } else {
      text += typed_code(letter);
    }
  }
}

// The smaller line decides: heights of 20 and 12 allow baselines 5 apart, as 10 is below 12, but
// not 6.
bool are_in_row(const PrintedLine& a, const PrintedLine& b) {
  const bool apart = a.right <= b.left || b.right <= a.left;
  return apart && 2 * std::abs(a.baseline - b.baseline) < std::min(a.letter_height, b.letter_height);
}

}  // namespace tevk
