/*
 * Sweeps down over the sorted tops and bottoms of a region's lines and makes one band between each
 * two neighbouring edges where lines are open. The band spans all open lines. The old lines must
 * live until the last band is made, since the sweep and the bands' limits read them; only then are
 * they dropped and replaced.
 */
#include "engine/regions/splits/region_row_bands.h"

#include <algorithm>
#include <vector>

#include "engine/blocking/region_lines.h"
#include "engine/model/regions/region.h"
#include "engine/regions/outlines/line_cutting.h"

namespace tevk {
namespace {

bool are_bands(const DLIST<TEXT_LINE>& lines) {
  const TEXT_LINE* previous = nullptr;
  for (const TEXT_LINE* line : lines) {
    if (previous && previous->box.bottom > line->box.top) return false;
    previous = line;
  }
  return true;
}

/// As wide as the lines are together, with the limits of the outermost ones.
TEXT_LINE* make_band(const std::vector<const TEXT_LINE*>& lines, int top, int bottom) {
  const TEXT_LINE& first = **std::ranges::min_element(lines, {}, [](auto line) { return line->box.left; });
  const TEXT_LINE& last = **std::ranges::max_element(lines, {}, [](auto line) { return line->box.right; });
  TEXT_LINE* band = new TEXT_LINE;
  band->region = first.region;
  band->box = I2BOX(first.box.left, top, last.box.right, bottom);
  band->outer_left = first.outer_left;
  band->aligned_left = first.aligned_left;
  band->outer_right = last.outer_right;
  band->aligned_right = last.aligned_right;
  return band;
}

}  // namespace

void lines_to_row_bands(POLY_REGN& region) {
  region.text_lines.sort(compare_lines);
  // An empty region also returns here. Lines that just touch count as bands already.
  if (are_bands(region.text_lines)) return;

  std::vector<int> rows;  // where a line starts or ends
  for (const TEXT_LINE* line : region.text_lines) {
    if (line->box.top < line->box.bottom) rows.insert(rows.end(), {line->box.top, line->box.bottom});
  }
  // Lines over rows 10 to 30 and 20 to 40 give the edges 10, 20, 30, 40 and so three bands, the
  // middle one as wide as both lines.
  std::ranges::sort(rows);

  DLIST<TEXT_LINE> bands;
  std::vector<const TEXT_LINE*> open;
  const TEXT_LINE* next = region.text_lines.front();
  for (std::size_t i = 0; i + 1 < rows.size(); ++i) {
    const int top = rows[i], bottom = rows[i + 1];
    for (; next && next->box.top <= top; next = region.text_lines.next_of(next)) open.push_back(next);
    std::erase_if(open, [top](const TEXT_LINE* line) { return line->box.bottom <= top; });
    // Equal edges leave no rows between them, and gaps between lines have nothing open; neither
    // makes a band.
    if (top < bottom && !open.empty()) bands.append_at_end(make_band(open, top, bottom));
  }
  drop_all_lines(region);
  region.text_lines.splice_back(bands);
}

}  // namespace tevk
