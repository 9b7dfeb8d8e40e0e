// Joins text that was split apart inside a column of a table or list.
#include "engine/regions/columns/column_region_merge.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "engine/regions/columns/column_place.h"
#include "engine/regions/joins/facing_lines.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/obstacles.h"
#include "host/image/image.h"

namespace tevk {
namespace {

/// Areas that columns don't take in.
struct Obstacles {
  std::vector<I2BOX> frames;  // a column may lie in one, or hold nothing of it
  std::vector<I2BOX> ignored;

  // A box that surrounds a frame is cut by it too, since the frame doesn't contain the box.
  bool cut(const I2BOX& box) const {
    return std::ranges::any_of(frames,
                               [&box](const I2BOX& frame) { return frame.overlaps(box) && !frame.contains(box); });
  }
};
Obstacles find_obstacles(const BlockingPage& page) {
  const bool finds_turned_text = page.options & page_option::rotated_text;
  Obstacles obstacles;
  const auto collect = [&](const POLY_BASE& node) {
    const POLY_REGN* region = as_region(&node);
    if (!region) return;
    if (region->test_flags(RegionFlag::boxed)) obstacles.frames.push_back(region->box);
    // Ignored regions matter only when the page is searched for turned text; boxed ones are
    // collected regardless.
    const bool is_ignored = region->region_type == IGNORE_REGN && region->test_flags(RegionFlag::keep);
    if (finds_turned_text && is_ignored) obstacles.ignored.push_back(region->box);
  };
  for (const POLY_BASE* root : page.tree) for_subtree(*root, collect);
  return obstacles;
}

/// The columns from left to right, each joined with those that follow close beside it in its column of the page.
std::vector<I2BOX> chain_columns(const DLIST<POLY_BASE>& columns, const Obstacles& obstacles,
                                 const BlockingPage& page) {
  const int resolution = page.image.x_resolution();
  std::vector<I2BOX> boxes;
  for (const POLY_BASE* column : columns) boxes.push_back(column->box);
  std::ranges::stable_sort(boxes, {}, &I2BOX::left);
  // The next column must start further right, so a chain can't return to a column and has to end.
  // With 400 common rows at a resolution of 300, the edges may be (120 + 300) / 3 = 140 pixels
  // apart.
  const auto follows = [resolution](const I2BOX& column, const I2BOX& next) {
    const int common_height = column.v_overlap(next);
    return next.left > column.left && common_height > 0.5 * std::min(column.height(), next.height()) &&
           std::abs(next.left - column.right) < (0.3 * common_height + resolution) / 3;
  };

  std::vector<I2BOX> chains;
  std::vector<bool> is_taken(boxes.size());
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    if (is_taken[i] || obstacles.cut(boxes[i])) continue;
    I2BOX chain = boxes[i];
    for (std::size_t last = i;;) {
      // The boxes are sorted by their left edge, so this finds the leftmost follower. It is
      // compared with the last column of the chain and not with the chain's whole box.
      const auto next = std::ranges::find_if(boxes, [&](const I2BOX& box) { return follows(boxes[last], box); });
      if (next == boxes.end()) break;
      I2BOX longer = chain;
      longer |= *next;
      if (obstacles.cut(longer) || column_of_box(longer, page.margins).is_in_several) break;
      chain = longer;
      last = static_cast<std::size_t>(next - boxes.begin());
      // Followers stand later in the order, so they are marked before the outer loop reaches them
      // and begin no chain of their own.
      is_taken[last] = true;
    }
    chains.push_back(chain);
  }
  return chains;
}

bool goes_on_in(const TEXT_LINE& a, const TEXT_LINE& b, double skew) {
  const BK_LINE &line = *bk_line_of(a), &other = *bk_line_of(b);
  const auto [smaller, larger] = std::minmax(line_size(line).x_height, line_size(other).x_height);
  const int width = std::max(line.right - line.left, other.right - other.left);
  double step = std::abs(baseline_step(a, b, skew));
  // Over wide gaps the baselines are less sure.
  const double slack = -0.05 * a.box.h_overlap(b.box) / std::max(larger, 1.0);
  if (slack > 1) step /= slack;
  return step < width * smaller && step < larger * regntidy_hjoin_baseline_xheight_limit;
}

/// Whether most lines of the first region that are level with the other go on in its lines.
bool lines_continue_across(const POLY_REGN& a, const POLY_REGN& b, double skew) {
  // Regions with no common height can't contradict each other and pass.
  if (a.box.v_overlap(b.box) <= 0) return true;
  int matched = 0, unmatched = 0;
  for (const TEXT_LINE* line : a.text_lines) {
    if (line->box.v_overlap(b.box) < 0) continue;
    bool goes_on = false;
    for (const TEXT_LINE* other : b.text_lines) goes_on = goes_on || goes_on_in(*line, *other, skew);
    ++(goes_on ? matched : unmatched);
  }
  // At least two thirds of the level lines must go on: 4 matched and 2 unmatched pass, 3 and 2
  // don't. With no level lines the answer is yes.
  return 2 * unmatched <= matched;
}

/// Whether two single lines follow each other in the order of the document.
bool in_reading_order(const POLY_REGN& a, const POLY_REGN& b) {
  if (a.text_lines.size() > 1 || b.text_lines.size() > 1) return false;
  const bool are_side_by_side = a.box.v_overlap(b.box) > 0;
  // Side by side the left region comes first, otherwise the upper one, and the indexes must follow
  // in the same direction. If a has 4 and b stands to its left, b must have 3.
  const bool b_follows = are_side_by_side ? b.box.left >= a.box.left : b.box.top >= a.box.top;
  return b_follows ? b.order_index == a.order_index + 1 : a.order_index == b.order_index + 1;
}

// Joins the regions inside one column into the first of them. Nothing is merged unless the whole
// column passes the checks beforehand; after that, each further region is tested against the one
// that has grown.
class ColumnTextJoiner {
 public:
  ColumnTextJoiner(BlockingPage& page, const Obstacles& obstacles, I2BOX column)
      : page_(page), obstacles_(obstacles), column_(column) {
    constexpr int kMargin = 10;
    column_.outset(kMargin, kMargin);
    core_ = column_;
    // Taking a quarter off each side leaves the middle half. A column from 100 to 300 becomes 90
    // to 310, and its core runs from 145 to 255.
    core_.outset(-(column_.width() / 4), -(column_.height() / 4));
  }

  void run() {
    const std::vector<POLY_REGN*> regions = regions_inside();
    if (regions.empty() || !is_clear() || !all_continue(regions)) return;
    POLY_REGN& first = *regions.front();
    while (POLY_REGN* next = find_next(first)) merge_regions(page_, first, next);
  }

 private:
  std::vector<POLY_REGN*> regions_inside() const {
    std::vector<POLY_REGN*> regions;
    for (POLY_REGN* region : page_.text_regions) {
      if (column_.contains(region->box)) regions.push_back(region);
    }
    return regions;
  }

  bool is_clear() const {
    for (const POLY_REGN* region : page_.text_regions) {
      // Asked before the region's place is looked at, so one such region anywhere on the page
      // prevents joining in this column.
      if (region->text_hint() == Hint::yes) return false;
      // Text that crosses the column's edge is tolerated as long as it stays out of the core.
      if (core_.overlaps(region->box) && !column_.contains(region->box)) return false;
    }
    return std::ranges::none_of(obstacles_.ignored, [this](const I2BOX& box) { return box.overlaps(column_); });
  }

  bool all_continue(const std::vector<POLY_REGN*>& regions) const {
    for (const POLY_REGN* upper : regions) {
      for (const POLY_REGN* lower : regions) {
        // Each pair is tested once, from the region that starts higher. Regions with equal tops
        // are not compared here, but find_next still tests them against the first one.
        if (upper->box.top < lower->box.top && !lines_continue_across(*upper, *lower, page_.skew)) return false;
      }
    }
    return true;
  }

  POLY_REGN* find_next(const POLY_REGN& region) const {
    // The regions are gathered anew for each search, because every merge changes the page's
    // regions and the box of the first one.
    for (POLY_REGN* other : regions_inside()) {
      if (other == &region || other->parent != region.parent) continue;
      if (!lines_continue_across(region, *other, page_.skew)) continue;
      if (rule_runs_between(region, *other, core_.left, core_.right)) continue;
      // For pages from a PDF parse, only regions of single lines with successive indexes may join,
      // so the first region takes in no more once it has several lines.
      if (!page_.pdf_parse || in_reading_order(region, *other)) return other;
    }
    return nullptr;
  }

  BlockingPage& page_;
  const Obstacles& obstacles_;
  I2BOX column_;
  I2BOX core_;  // text in the margin around it may lie outside the column
};

}  // namespace

void merge_regions_in_columns(BlockingPage& page, const DLIST<POLY_BASE>& table_columns) {
  if (table_columns.empty()) return;
  const Obstacles obstacles = find_obstacles(page);
  // Chains are handled from left to right, and each joiner sees the regions as the earlier ones
  // left them. The obstacles are gathered once, before any merging.
  for (const I2BOX& column : chain_columns(table_columns, obstacles, page)) {
    ColumnTextJoiner(page, obstacles, column).run();
  }
}

}  // namespace tevk
