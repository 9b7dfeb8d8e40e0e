/*
 * Finds short vertical strokes in one image and clears them from another when they stand on a
 * horizontal page line with free space beside them. Lines are tried from the top down, and the
 * first that a stroke fits decides, whether or not the stroke is then cleared.
 */
#include "engine/lines/page/field_teeth.h"

#include <algorithm>
#include <vector>

#include "host/image/measures.h"
#include "host/image/shapes/line_search.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kNear = 8;  // pixels between a tooth's foot and its line

std::vector<RLINE> horizontal_lines(const CPage& page) {
  std::vector<RLINE> lines;
  for (const RLINE& line : page.Lines()) {
    // Equal x ends are left out because stands_on divides by their difference.
    if (line.is_horizontal() && !line.is_vertical() && line.x1 != line.x2) lines.push_back(line);
  }
  std::ranges::stable_sort(lines, {}, [](const RLINE& line) { return std::max(line.y1, line.y2); });
  return lines;
}

bool stands_on(const RECLINE& tooth, const RLINE& line, int margin) {
  // The foot must keep the margin from both ends of the line.
  if (line.x1 > tooth.x1 - margin || line.x2 < tooth.x1 + margin) return false;
  // The height of a sloping line at the tooth: from (0,100) to (200,110) it is 105 at x 100. With
  // width 4 the reach is 10, so a foot from 96 to 114 fits.
  const int y = line.y1 + (line.y2 - line.y1) * (tooth.x1 - line.x1) / (line.x2 - line.x1);
  const int reach = line.width / 2 + kNear;
  return tooth.y2 - reach < y && y < tooth.y2 + reach;
}

/// The rows beside a tooth that its neighbours must leave free.
struct Rows {
  int top;
  int bottom;
};

bool has_ink(const CImage& ink, int left, int right, Rows rows) {
  constexpr uint32_t kSpecks = 6;  // pixels
  return ImageHistogram(ink, tagRECT{left, rows.top, right, rows.bottom})[1] >= kSpecks;
}

bool stands_alone(const RECLINE& tooth, const CImage& ink, Rows rows) {
  constexpr int kStrip = 8;  // pixels
  // A tooth at x 100 and 4 wide has its strips from 87 to 95 and from 105 to 113, clear of its own
  // ink.
  const int left = tooth.x1 - tooth.width - 1, right = tooth.x1 + tooth.width + 1;
  return !has_ink(ink, left - kStrip, left, rows) && !has_ink(ink, right, right + kStrip, rows);
}

}  // namespace

void match_searched_lines(const CPage& page, const CImage& ink, CImage& target) {
  constexpr int kWidest = 8;
  const int tenth = ink.y_resolution() / 10, margin = ink.x_resolution() / 10;
  const std::vector<RLINE> lines = horizontal_lines(page);
  if (lines.empty()) return;
  const LineSearch teeth = {.vertical = true, .least_length = tenth, .most_length = 2 * tenth, .most_width = kWidest};
  for (const RECLINE& tooth : ImgSearchLine(ink, teeth)) {
    for (const RLINE& line : lines) {
      // Ends above the foot so that the line's own ink doesn't count as a neighbour. A thick line
      // can leave no rows, and is then passed over.
      const Rows rows = {tooth.y1 - ink.y_resolution() / 40, tooth.y2 - 2 * line.width - 1};
      if (!stands_on(tooth, line, margin) || rows.bottom <= rows.top) continue;
      if (stands_alone(tooth, ink, rows)) {
        // Stops short of the line's upper edge, so the line stays whole.
        target.ClearRect(
            tagRECT{tooth.x1 - tooth.width, tooth.y1 - 2, tooth.x1 + tooth.width + 1, tooth.y2 - line.width / 2 - 2});
      }
      break;
    }
  }
}

}  // namespace tevk
