/*
 * Creates, searches and frees text lines.
 */
#include "engine/model/regions/text_line.h"

#include <algorithm>

namespace tevk {

// Copies only the region and the four edges; the caller owns the new line, which is in no list
// yet.
TEXT_LINE* make_line_like(const TEXT_LINE& line) {
  auto* added = new TEXT_LINE;
  added->region = line.region;
  added->outer_left = line.outer_left;
  added->aligned_left = line.aligned_left;
  added->outer_right = line.outer_right;
  added->aligned_right = line.aligned_right;
  return added;
}

const FONT_LINE_GAP* font_gap_of_line(const TEXT_LINE& line, int font) {
  // The result points into the line's vector, so it holds only until font_gaps changes.
  const auto found = std::ranges::find(line.font_gaps, font, &FONT_LINE_GAP::font);
  return found == line.font_gaps.end() ? nullptr : &*found;
}

void textline_list_clear(DLIST<TEXT_LINE>& lines) {
  while (TEXT_LINE* line = lines.pop_front()) delete line;
}

}  // namespace tevk
