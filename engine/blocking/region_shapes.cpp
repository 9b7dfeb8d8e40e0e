/*
 * Judges a text region by the boxes of its lines, groups and outlines, without changing anything.
 * The test for vertical text gathers the characters' edges and outline sizes first, then compares
 * averages, so that a few odd characters don't decide. The test for a single line goes from the
 * region's place on the page to the groups in its first line. Limits in pixels are derived from
 * the resolution. Lines whose members are looked at must have their blocking record.
 */
#include "engine/blocking/region_shapes.h"

#include <cmath>
#include <cstdlib>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

// The values must not be empty, as their number divides the sum. is_vertical_text_region() makes
// sure of it by asking for five groups first.
double mean_of(const std::vector<int>& values) {
  double sum = 0;
  for (int value : values) sum += value;
  return sum / static_cast<double>(values.size());
}

double mean_deviation(const std::vector<int>& values) {
  // For the edges 10, 12 and 14 the mean is 12 and the result 4 / 3, about 1.33.
  const double mean = mean_of(values);
  double sum = 0;
  for (int value : values) sum += std::abs(value - mean);
  return sum / static_cast<double>(values.size());
}

/// The edges of a region's characters, without its specks.
struct Characters {
  std::vector<int> lefts;
  std::vector<int> rights;
  int outline_count = 0;
  int outline_widths = 0;
  int outline_heights = 0;

  // A group gives one left and one right edge, but every outline in it enters the sums: a group of
  // two outlines counts once among the edges and twice among the outlines.
  void add(const CHAR_GROUP& group) {
    lefts.push_back(group.box.left);
    rights.push_back(group.box.right);
    for (const POLY_STEP* outline : group.outlines) {
      ++outline_count;
      outline_widths += outline->box.width();
      outline_heights += outline->box.height();
    }
  }
};

bool is_one_row(const DLIST<TEXT_LINE>& lines) {
  const TEXT_LINE* previous = nullptr;
  for (const TEXT_LINE* line : lines) {
    if (previous) {
      const int height = std::min(line->box.height(), previous->box.height());
      // Lines are compared with the one before them in the list, not with all others. With heights
      // of 20 and 30 they must share at least 16 rows. A lone line is one row, an empty list
      // isn't.
      if (line->box.v_overlap(previous->box) < 0.8 * height) return false;
    }
    previous = line;
  }
  return previous != nullptr;
}

}  // namespace

bool is_vertical_text_region(const POLY_REGN& region, int resolution) {
  constexpr int kLeastAspect = 6;  // height to width
  constexpr int kFewestLines = 5, kFewestGroups = 5, kFewestOutlines = 7;
  constexpr double kMostDeviation = 0.3;    // of their edges, in widths of the outlines
  constexpr double kWidestRegion = 2.2;     // in the same
  constexpr double kMostGroups = 1.3;       // to a line
  constexpr double kMostLineSpacing = 1.5;  // in heights of the lines
  const int width = region.box.width(), height = region.box.height();
  // A region 20 wide must be more than 120 high.
  if (region.region_type != TEXT_REGN || height <= kLeastAspect * width) return false;

  const int speck = resolution / 30;
  Characters characters;
  int line_heights = 0;
  for (const TEXT_LINE* line : region.text_lines) {
    line_heights += line->box.height();
    for (const CHAR_GROUP* group : bk_line_of(*line)->members) {
      // One side that reaches the limit is enough: at a resolution of 300 a group of 12 by 3
      // counts, one of 9 by 9 is a speck.
      if (group->box.width() >= speck || group->box.height() >= speck) characters.add(*group);
    }
  }
  const auto lines = static_cast<double>(region.text_lines.size());
  const auto groups = static_cast<double>(characters.lefts.size());
  // This also keeps the divisions below from dividing by zero.
  if (groups < kFewestGroups || lines < kFewestLines || characters.outline_count < kFewestOutlines) return false;
  const double outline_width = static_cast<double>(characters.outline_widths) / characters.outline_count;
  const double most_deviation = kMostDeviation * outline_width;
  // One straight edge will do, since characters of different widths can't line up on both sides.
  // With outlines 20 wide on average the edges may stray by 6 on average.
  const bool has_common_edge =
      mean_deviation(characters.lefts) <= most_deviation || mean_deviation(characters.rights) <= most_deviation;
  // For outlines 20 wide the region must be narrower than 44. Ten lines may hold 12 groups but not
  // 13, and the lines must fill more than two thirds of the region's height.
  return characters.outline_heights <= characters.outline_widths && has_common_edge &&
         outline_width * kWidestRegion > width && lines * kMostGroups > groups &&
         line_heights * kMostLineSpacing > height;
}

bool is_single_line_region(const POLY_REGN& region, const I2BOX& content, int resolution) {
  constexpr int kLeastHeight = 10, kMostFlatGroups = 2;
  const I2BOX& box = region.box;
  if (!is_one_row(region.text_lines) || box.height() < kLeastHeight) return false;

  const int margin = resolution / 5;
  // Near the top or the bottom is a must; a place in the middle of the width doesn't make up for
  // it. At a resolution of 300 the margin is 60.
  if (content.top + margin < box.top && content.bottom - margin > box.bottom) return false;
  const int left = box.left - content.left, right = content.right - box.right;
  // Sideways the region may be near either edge or roughly centred. With a margin of 60, distances
  // of 300 and 500 pass as they differ by 200, while 300 and 700 fail.
  if (left > 4 * margin && right > 4 * margin && std::abs(left - right) > 4 * margin) return false;

  const DLIST<CHAR_GROUP>& groups = bk_line_of(*region.text_lines.front())->members;
  int flat_groups = 0;
  for (const CHAR_GROUP* group : groups) {
    if (group->box.width() <= 2 * group->box.height()) continue;
    // At a resolution of 300 a group of 24 by 4 settles that this is no text, while one of 15 by 4
    // is merely counted, and two of those are allowed.
    if (group->box.width() > resolution / 15) return false;
    ++flat_groups;
  }
  return !groups.empty() && flat_groups <= kMostFlatGroups;
}

}  // namespace tevk
