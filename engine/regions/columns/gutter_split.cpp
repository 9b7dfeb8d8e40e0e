#include "engine/regions/columns/gutter_split.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <optional>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_tree.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/model/regions/region.h"
#include "engine/regions/columns/region_parts.h"
#include "engine/regions/outlines/region_boxes.h"
#include "host/base/statistics.h"
#include "host/image/image.h"
#include "host/page/list_columns.h"

namespace tevk {
namespace {

// In a column.
constexpr std::size_t kFewestLines = 8;
constexpr std::size_t kFewestBesideRule = 4;
/// Of a broken rule between columns.
constexpr std::size_t kFewestPieces = 2;

/// Where text of a line begins and ends, on a page without lean.
struct Stretch {
  const TEXT_LINE* line;
  int left;
  int right;
};
using Stretches = std::vector<Stretch>;

struct RegionText {
  Stretches stretches;
  std::vector<int> rule_pieces;  // where they stand
};

/// The white between two columns. For each pixel downwards it goes `lean` pixels to the left.
struct Gutter {
  double lean;
  int x;  // at the top of the page
};

int upright_x(int x, int y, double lean) { return x + static_cast<int>(lean * y); }

/// Adds the parts of a line, between gaps that are wider than most of those between its words. Upright strokes are left
/// out: where a rule between columns is broken, its pieces pass for letters.
void collect_text(const TEXT_LINE& line, double lean, double x_height, RegionText& text) {
  constexpr double kWidestSpace = 1.3;  // x-heights
  constexpr int kThinnest = 5;          // stroke widths in its height
  constexpr int kAboveLetters = 2;      // x-heights
  std::vector<I2BOX> members;
  for (const CHAR_GROUP* member : bk_line_of(line)->members) {
    const I2BOX& box = member->box;
    if (kThinnest * box.width() >= box.height()) {
      members.push_back(box);
    } else if (box.height() > kAboveLetters * x_height) {
      text.rule_pieces.push_back(upright_x(box.left, box.centre().y, lean));
    }
  }
  std::ranges::sort(members, {}, &I2BOX::left);
  Stretches& stretches = text.stretches;
  for (const I2BOX& box : members) {
    const int y = box.centre().y, left = upright_x(box.left, y, lean), right = upright_x(box.right, y, lean);
    const bool goes_on = !stretches.empty() && stretches.back().line == &line;
    if (goes_on && left - stretches.back().right <= kWidestSpace * x_height) {
      stretches.back().right = std::max(stretches.back().right, right);
    } else {
      stretches.push_back({&line, left, right});
    }
  }
}

struct LineCount {
  std::size_t all = 0;
  std::size_t wide = 0;
  std::size_t unbroken = 0;  // wide ones in one stretch
};
LineCount count_lines(const Stretches& stretches, double x_height) {
  constexpr int kLeastWidth = 16;  // x-heights
  LineCount count;
  for (auto first = stretches.begin(); first != stretches.end(); ++count.all) {
    const auto next =
        std::find_if(first, stretches.end(), [&](const Stretch& other) { return other.line != first->line; });
    const bool is_wide = (next - 1)->right - first->left >= kLeastWidth * x_height;
    count.wide += is_wide;
    count.unbroken += is_wide && next - first == 1;
    first = next;
  }
  return count;
}

/// Columns of text have wide lines, those of tables needn't.
bool is_column_of_text(const Stretches& stretches, double x_height, std::size_t fewest_lines) {
  const LineCount count = count_lines(stretches, x_height);
  return count.all >= fewest_lines && 2 * count.wide > count.all;
}

/// The same on a page whose regions weren't joined yet: lists and formulas are still in pieces.
bool has_column_of_text(const Stretches& stretches, double x_height) {
  const LineCount count = count_lines(stretches, x_height);
  return count.unbroken >= kFewestLines && 4 * count.unbroken > count.all;
}

/// Where nothing runs through, and columns stand on both sides.
std::optional<int> find_gutter(const RegionText& text, double x_height) {
  const Stretches& lines = text.stretches;
  std::vector<int> lefts, rights;
  for (const Stretch& line : lines) lefts.push_back(line.left), rights.push_back(line.right);
  std::ranges::sort(lefts);
  std::ranges::sort(rights);
  for (std::size_t on_left = 1; on_left < lines.size(); ++on_left) {
    const int from = rights[on_left - 1], to = lefts[on_left];
    if (to <= from) continue;
    const int gutter = (from + to) / 2;
    const std::size_t pieces = std::ranges::count_if(text.rule_pieces, [=](int x) { return from <= x && x < to; });
    const std::size_t fewest = pieces >= kFewestPieces ? kFewestBesideRule : kFewestLines;
    Stretches left, right;
    for (const Stretch& line : lines) (line.right < gutter ? left : right).push_back(line);
    if (is_column_of_text(left, x_height, fewest) && is_column_of_text(right, x_height, fewest)) return gutter;
  }
  return std::nullopt;
}

/// Sides of columns lean a little more or less than the lines of text tell.
std::optional<Gutter> gutter_of(const POLY_REGN& region, double skew) {
  if (region.text_hint() != Hint::undecided || !region.parent) return std::nullopt;
  if (region.text_lines.size() < kFewestBesideRule || region.x_height <= 0) return std::nullopt;
  for (const double more : {0.0, 0.01, -0.01, 0.02, -0.02, 0.03, -0.03}) {
    const double lean = skew + more;
    RegionText text;
    for (const TEXT_LINE* line : region.text_lines) collect_text(*line, lean, region.x_height, text);
    if (region.text_lines.size() < kFewestLines && text.rule_pieces.size() < kFewestPieces) return std::nullopt;
    if (const std::optional<int> x = find_gutter(text, region.x_height)) return Gutter{lean, *x};
  }
  return std::nullopt;
}

/// Leaves the left column in the region.
std::unique_ptr<POLY_REGN> take_right_column(POLY_REGN& region, const Gutter& gutter) {
  dissolve_lines(region);
  std::unique_ptr<POLY_REGN> right = make_part(region);
  DLIST_ITERATOR<CHAR_GROUP> at(region.groups);
  at.begin();
  while (CHAR_GROUP* group = *at) {
    const I2COORD centre = group->box.centre();
    if (upright_x(centre.x, centre.y, gutter.lean) < gutter.x) {
      at.next();
      continue;
    }
    right->groups.append_at_end(at.remove());
    group_adopt_outlines(*group, region, *right);
  }
  fit_region_to_groups(region);
  fit_region_to_groups(*right);
  return right;
}

/// Cuts each region once; false when there is nothing to cut.
bool cut_at_gutters(BlockingPage& page) {
  ISLIST<POLY_REGN> columns;
  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    const std::optional<Gutter> gutter = gutter_of(*region, page.skew);
    if (!gutter) {
      at.next();
      continue;
    }
    at.remove();
    POLY_REGN* right = take_right_column(*region, *gutter).release();
    siblings_of(page, *region).append_at_end(right);
    columns.append_at_end(region);
    columns.append_at_end(right);
  }
  if (columns.empty()) return false;
  assign_lines(columns, page.image.x_resolution(), page.skew);
  boxup_text_regions(page, columns);
  page.text_regions.splice_back(columns);
  return true;
}

}  // namespace

std::vector<I2BOX> columns_beside_gutter(const BlockingPage& page) {
  constexpr std::size_t kMostLines = 3000;  // more are specks
  RegionText text;
  std::vector<double> heights;
  for (const POLY_REGN* region : page.text_regions) {
    if (region->x_height <= 0) continue;
    for (const TEXT_LINE* line : region->text_lines) collect_text(*line, page.skew, region->x_height, text);
    heights.insert(heights.end(), region->text_lines.size(), region->x_height);
  }
  if (heights.empty() || text.stretches.size() > kMostLines) return {};
  const double x_height = ranked_value(heights);
  std::vector<I2BOX> parts;
  for (const Stretch& part : text.stretches) {
    parts.push_back(to_box({part.left, part.line->box.top, part.right, part.line->box.bottom}));
  }
  const std::vector<I2BOX> by_height = sorted_by_height(parts);
  for (const int gutter : aligned_sides(parts, x_height)) {
    const RowRange range = rows_beside(by_height, gutter);
    Stretches left, right;
    I2BOX left_box, right_box;
    for (std::size_t i = 0; i < parts.size(); ++i) {
      if (!range.holds(parts[i])) continue;
      const bool is_left = parts[i].right < gutter;
      (is_left ? left : right).push_back(text.stretches[i]);
      (is_left ? left_box : right_box) |= parts[i];
    }
    if (has_column_of_text(left, x_height) && has_column_of_text(right, x_height)) return {left_box, right_box};
  }
  return columns_of_lists(parts, page.skew, x_height);
}

void split_regions_at_gutters(BlockingPage& page) {
  constexpr int kMostGutters = 8;  // beside each other
  for (int i = 0; i < kMostGutters && cut_at_gutters(page); ++i) {
  }
}

}  // namespace tevk
