#pragma once
#include <span>
#include <string>

#include "host/page/letter.h"

namespace tevk {

/// Wider than spaces between words.
bool is_wide_gap(const LETTER& letter);

/// A line of one zone, up to its line end, and what it measures. Sizes are means of its letters, in pixels.
struct PrintedLine {
  explicit PrintedLine(std::span<const LETTER> letters);

  std::span<const LETTER> letters;
  int zone;
  bool is_in_cell;  // of a table that was found
  int baseline;
  int left;
  int right;
  int letter_width = 1;
  int letter_height = 1;
  int font_size = 0;
  int letter_count = 0;  // without spaces
  int bold_count = 0;
  int digit_count = 0;
  int dot_count = 0;
  int length = 0;  // as it is printed
  bool has_wide_gap = false;
  bool follows_in_row = false;  // the zone before it begins in its row, on the left
  bool is_number_cell = false;  // one of several numbers, each in a cell of a form
  bool is_told = false;         // of a paragraph that a tagged document tells
  bool is_on_side = false;      // runs up or down the page
};
using PrintedZone = std::span<const PrintedLine>;

/// Adds the text of a line. Small capitals become small letters.
void append_line(std::u16string& text, const PrintedLine& line);

/// A space where the line is empty.
const LETTER& last_letter(const PrintedLine& line);

/// Whether two lines stand beside each other.
bool are_in_row(const PrintedLine& a, const PrintedLine& b);

}  // namespace tevk
