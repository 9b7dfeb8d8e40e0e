#include "engine/chop/stem_chopper.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/page_records.h"
#include "host/base/statistics.h"
#include "host/image/shapes/runs.h"

namespace tevk {
namespace {

constexpr int kNeighbours = 5;  // on each side, by which the usual thickness is found
constexpr std::size_t kLeastStrokes = 20;
constexpr double kThickStem = 1.2;  // of the usual thickness

/// The rows in which small letters have hardly anything but stems.
struct StemRows {
  int top;
  int bottom;
};

StemRows stem_rows(const CHAR_GROUP& group) {
  const bool has_rows = group.rows.base > group.rows.mean;
  const int top = has_rows ? group.rows.mean : group.box.top;
  const int bottom = has_rows ? group.rows.base : group.box.bottom;
  const int margin = (bottom - top) / 4;
  return {top + margin, bottom - margin};
}

struct InkRun {
  int left;
  int right;
  int width() const { return right - left; }
};

/// The widest stroke that runs through all stem rows; `top` is the page row of the image's first one.
InkRun widest_stem(const PIXELS& image, int top, const StemRows& rows) {
  const int from = std::max(rows.top - top, 0);
  const int to = std::min(rows.bottom - top, image.y_size());
  if (from >= to) return {0, 0};
  std::vector<uint8_t> stems(image.bytes_per_line(), 0xFF);  // the ink that all rows have in common
  for (int y = from; y < to; ++y) {
    const uint8_t* const row = image.image_data(0, y);
    for (std::size_t i = 0; i < stems.size(); ++i) stems[i] &= row[i];
  }
  InkRun widest{0, 0};
  for (InkRun run{0, 0}; (run.left = find_pixel(stems.data(), run.right, image.x_size(), true)) < image.x_size();) {
    run.right = find_pixel(stems.data(), run.left, image.x_size(), false);
    if (run.width() > widest.width()) widest = run;
  }
  return widest;
}

std::vector<int16_t> measure_strokes(const CHAR_GROUP& group, const CHAR_RESULT& single,
                                     const DLIST<CHAR_GROUP>& groups) {
  std::vector<int16_t> widths;
  const PIXELS image = page_records().cell_images.image_of(single, groups);
  const StemRows rows = stem_rows(group);
  const int first = std::max(rows.top - group.box.top, 0);
  const int end = std::min(rows.bottom - group.box.top, image.y_size());
  widths.reserve(2 * std::max(end - first, 0));  // few letters have more stems
  for (int y = first; y < end; ++y) {
    const uint8_t* const row = image.image_data(0, y);
    const int width = image.x_size();
    for (int x = 0; (x = find_pixel(row, x, width, true)) < width;) {
      const int behind = find_pixel(row, x, width, false);
      widths.push_back(static_cast<int16_t>(behind - x));
      x = behind;
    }
  }
  return widths;
}

/// How thick the strokes of the groups around a cell are, as far as the word before its own and the one behind; 0 when
/// there are too few. Other threads may look at these words, too: nothing is noted there.
int usual_thickness(const CHAR_RESULT& cell, const DLIST<CHAR_GROUP>& groups) {
  std::vector<int16_t> widths;
  const auto add = [&](CHAR_GROUP& group, bool is_own) {
    const CHAR_RESULT* single = result_list_find_single(group.starting_results);
    if (!single || group.outlines.empty()) return;
    std::vector<int16_t> measured;
    if (group.stroke_widths.empty())
      (is_own ? group.stroke_widths : measured) = measure_strokes(group, *single, groups);
    const std::vector<int16_t>& strokes = group.stroke_widths.empty() ? measured : group.stroke_widths;
    widths.insert(widths.end(), strokes.begin(), strokes.end());
  };
  const auto add_neighbours = [&](auto neighbour_of) {
    bool is_own = true;
    CHAR_GROUP* group = neighbour_of(cell.first_group);
    for (int i = 0; group && i < kNeighbours; ++i, group = neighbour_of(group)) {
      if (is_space(*group) && !std::exchange(is_own, false)) return;
      add(*group, is_own);
    }
  };
  add_neighbours([&](CHAR_GROUP* group) { return groups.previous_of(group); });
  add_neighbours([&](CHAR_GROUP* group) { return groups.next_of(group); });
  if (widths.size() < kLeastStrokes) return 0;
  // Thin strokes and the ends of slanted ones would pull a mean down.
  return ranked_value(std::move(widths), 0.75);
}

/// The stroke that is two stems, if there is one, in columns of the image.
std::optional<InkRun> double_stem(const CHAR_RESULT& cell, const DLIST<CHAR_GROUP>& groups, const PIXELS& image) {
  if (cell.group_count != 1) return {};
  const InkRun stem = widest_stem(image, cell.box.top - 1, stem_rows(*cell.first_group));
  if (stem.width() < 3) return {};
  const int usual = usual_thickness(cell, groups);
  if (usual == 0 || stem.width() < kThickStem * usual || stem.width() > 2 * usual + 1) return {};
  return stem;
}

}  // namespace

std::optional<ChopperCut> stemchop_chop_blob(const ChopperInput& input, const PIXELS& image) {
  const I2BOX& box = input.cell.box;
  const std::optional<InkRun> stem = double_stem(input.cell, input.groups, image);
  if (!stem) return {};
  std::optional<ChopperCut> cut(std::in_place);
  cut->start = {box.left - 1 + (stem->left + stem->right) / 2, box.bottom};
  cut->vector = {0, -box.height()};
  cut->side = {0, -1};
  return cut;
}

bool has_double_stem(const CHAR_RESULT& cell, const DLIST<CHAR_GROUP>& groups) {
  return double_stem(cell, groups, result_render(cell, groups, {1, 1, 1, 1})).has_value();
}

}  // namespace tevk
