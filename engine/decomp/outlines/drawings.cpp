/*
 * Walks the outline tree and flags as drawn what looks like a bar chart, a bar code or a line
 * drawing, judged by boxes, areas and the page's resolution. The helper classes are built afresh
 * for the children of one node. BarCharts and BarCodes collect candidates when constructed and
 * hand groups of them to a callback, while LineDrawing sums up holes and nearby ink and then gives
 * one answer. The gaps between bars come from the same two finders, run again on the geometry
 * without regard to the flags.
 */
#include "engine/decomp/outlines/drawings.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <vector>

#include "engine/decomp/outlines/outline_measures.h"
#include "engine/decomp/outlines/picture_or_frame.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/numbers.h"
#include "host/image/image.h"

namespace tevk {
namespace {

/// How many of the places are further from the one before than `distance`.
int count_distinct(std::vector<int>& places, int distance) {
  // Sorts the caller's vector in place. Each place is compared with its neighbour, not with the
  // first of its group: with a distance of 5, the places 10, 14, 18 and 40 count as two.
  std::ranges::sort(places);
  int count = 0;
  for (std::size_t i = 0; i < places.size(); ++i) count += i == 0 || places[i] - places[i - 1] > distance;
  return count;
}

/// White print on a bar or a wall, or a part of it.
bool may_be_letter(const I2BOX& hole, int resolution) {
  // At 300 pixels per inch, a hole of up to 100 pixels on its longer side.
  return 3 * std::max(hole.width(), hole.height()) <= resolution;
}

/// Large ink with white areas in it, or thick ink, as against tables, forms and frames.
class LineDrawing {
 public:
  LineDrawing(const POLY_STEP& outline, const DLIST<POLY_BASE>& siblings, const PIXELS& page)
      : outline_(outline), siblings_(siblings), page_(page), resolution_(page.x_resolution()) {}

  // Call it once per object, since the sums that it fills are never reset.
  bool is_one() {
    const I2BOX& box = outline_.box;
    // Both sides must be longer than an inch. These tests need no sums, so they come before the
    // work on holes and siblings.
    if (std::min(box.width(), box.height()) <= resolution_ || outline_.get_tag() != kStraightEdges ||
        reaches_edge(box, I2BOX({0, 0}, page_.size())) || is_black_ground()) {
      return false;
    }
    for (const POLY_BASE* child : outline_.children) add_hole(*child);
    // Ink inside the box need not lie in a hole, for instance where the outline is open, so
    // siblings count as well. The outline itself would pass the test of its own box and is left
    // out.
    for (const POLY_BASE* other : siblings_) {
      if (other != &outline_ && box.contains(other->box)) add_text(*other);
    }
    const bool is_mesh = lefts_.size() >= 2 || notches_ > kNotchesOfRoom;
    // Without text, several holes or a notched one suffice unless they form a grid; otherwise the
    // ink must be thick or branched. With text, a mesh is required, the labels must stay under 4%
    // of the box (32000 pixels of 1000 by 800), and rectangles must make up less than two thirds
    // of the white, which keeps out filled tables.
    if (text_ == 0) return is_mesh ? !is_grid() : is_thick() || is_branched();
    constexpr double kMostLabels = 0.04;  // of the box
    return is_mesh && text_ < kMostLabels * box.area() && 3 * rectangles_ < 2 * white_;
  }

 private:
  static constexpr double kNotchesOfRectangle = 1.04;
  static constexpr double kNotchesOfRoom = 1.25;  // walls reach into it

  void add_hole(const POLY_BASE& node) {
    const POLY_STEP* hole = as_chain(&node);
    // A hole that is skipped here adds nothing at all, not even the ink inside it.
    if (!hole || std::min(hole->box.width(), hole->box.height()) < least_letter()) return;
    const int area = std::abs(hole->area);
    white_ += area;
    const double notches = notches_of(*hole);
    if (notches <= kNotchesOfRectangle) rectangles_ += area;
    notches_ = std::max(notches_, notches);
    lefts_.push_back(hole->box.left);
    tops_.push_back(hole->box.top);
    for (const POLY_BASE* ink : hole->children) add_text(*ink);
  }

  void add_text(const POLY_BASE& ink) {
    // The braces make minmax return copies of the sides instead of references. At 300 pixels per
    // inch, ink from 7 to 100 pixels long counts as text.
    const auto [shorter, longer] = std::minmax({ink.box.width(), ink.box.height()});
    if (longer >= least_letter() && longer <= resolution_ / 3) text_ += ink.box.area();
  }

  /// The perimeter to that of the box, however the hole is turned and whatever specks stick to its sides.
  double notches_of(const POLY_STEP& hole) const {
    // A plain rectangle of 200 by 100 gives 600 / 600 = 1. A wall that reaches 50 pixels into it
    // adds 100 to the perimeter, which makes 1.17: no longer a rectangle, but not yet a notched
    // room.
    int perimeter = 0;
    for (const I2COORD side : hole.approximate_polygon(least_letter())) {
      perimeter += std::abs(side.x) + std::abs(side.y);
    }
    return perimeter / (2.0 * (hole.box.width() + hole.box.height()));
  }

  /// White print may stand on it.
  bool is_black_ground() const { return 2 * int64_t{std::abs(outline_.area_with_holes())} > outline_.box.area(); }
  bool is_thick() const { return InkShape(outline_).stroke_width() > resolution_ / 25; }
  /// More than a frame with a gap in it is.
  bool is_branched() const {
    // Four outer corners, four inner ones and two at each end of the gap.
    constexpr std::size_t kSidesOfOpenFrame = 12;
    return outline_.approximate_polygon(least_letter()).size() > kSidesOfOpenFrame;
  }

  int least_letter() const { return resolution_ / 40; }

  /// An empty table.
  bool is_grid() {
    // Three columns and four rows need exactly 12 holes, so a merged cell breaks the grid.
    // Counting sorts both vectors, after which their entries no longer pair up.
    const int cells = count_distinct(lefts_, resolution_ / 20) * count_distinct(tops_, resolution_ / 20);
    return static_cast<int>(lefts_.size()) == cells && 10 * rectangles_ > 9 * white_;
  }

  const POLY_STEP& outline_;
  const DLIST<POLY_BASE>& siblings_;
  const PIXELS& page_;
  const int resolution_;
  int64_t white_ = 0;       // area of the holes
  int64_t rectangles_ = 0;  // that of those which are rectangles
  double notches_ = 0;      // of the hole that has most
  int64_t text_ = 0;        // boxes of what has the size of letters
  std::vector<int> lefts_, tops_;
};

/// The sides of bars that stand beside each other or lie above each other.
struct BarSides {
  using Side = int16_t I2BOX::*;
  // The foot of upright bars has the larger coordinate, that of level ones the smaller, so lengths
  // need an absolute value. Near is less than far in both cases.
  Side foot, end;  // where bars begin, and where they end
  Side near, far;  // across them
};
constexpr BarSides kUprightBars{&I2BOX::bottom, &I2BOX::top, &I2BOX::left, &I2BOX::right};
constexpr BarSides kLevelBars{&I2BOX::left, &I2BOX::right, &I2BOX::top, &I2BOX::bottom};

/// Finds solid rectangles, thicker than strokes of letters, that begin on one line and differ in length.
class BarCharts {
 public:
  BarCharts(const DLIST<POLY_BASE>& nodes, const PIXELS& page) : resolution_(page.x_resolution()) {
    for (POLY_BASE* node : nodes) {
      if (is_bar(*node) && !reaches_edge(node->box, I2BOX({0, 0}, page.size()))) bars_.push_back(node);
    }
  }

  /// Calls `visit` with the bars of each chart, in their order, and their sides.
  template <class Visit>
  void for_each(const Visit& visit) {
    constexpr std::size_t kFewestBars = 3;
    if (bars_.size() < kFewestBars) return;
    // The same bars are tried in both directions and sorted anew for each. The span given to the
    // callback points into this vector, so it must not be kept.
    for (const BarSides& sides : {kUprightBars, kLevelBars}) {
      std::ranges::sort(bars_, {}, [&](const POLY_BASE* bar) { return bar->box.*sides.near; });
      for (std::size_t first = 0, end; first < bars_.size(); first = end) {
        // Only neighbours are compared, and the first that doesn't fit ends the run and begins the
        // next.
        for (end = first + 1; end < bars_.size() && stand_together(sides, bars_[end - 1]->box, bars_[end]->box);) ++end;
        const std::span<POLY_BASE* const> chart(bars_.data() + first, end - first);
        if (chart.size() >= kFewestBars && differ_in_length(sides, chart)) visit(chart, sides);
      }
    }
  }

 private:
  // A solid outline without holes, at 300 pixels per inch at least 20 thick, with ink on more than
  // 90% of its box.
  bool is_bar(const POLY_BASE& node) const {
    return node.children.empty() && node.kind == POLYT_STEP && !node.test_flag(NodeFlag::hole) &&
           15 * std::min(node.box.width(), node.box.height()) >= resolution_ &&
           10 * static_cast<int64_t>(std::abs(node.area)) > 9 * node.box.area();
  }

  // Expects a before b in sorted order, as bars that overlap give a negative gap and are refused.
  // A bar 30 thick allows a gap of up to 120.
  bool stand_together(const BarSides& sides, const I2BOX& a, const I2BOX& b) const {
    const int thickness = a.*sides.far - a.*sides.near;
    const int gap = b.*sides.near - a.*sides.far;
    return std::abs(a.*sides.foot - b.*sides.foot) <= resolution_ / 60 && gap >= 0 && gap <= 4 * thickness &&
           approximately_equal_int(thickness, b.*sides.far - b.*sides.near, 1.15);
  }

  // Keeps out rows of equal blocks: at 300 pixels per inch the lengths must differ by more than
  // 20.
  bool differ_in_length(const BarSides& sides, std::span<POLY_BASE* const> chart) const {
    const auto length = [&](const POLY_BASE* bar) { return std::abs(bar->box.*sides.end - bar->box.*sides.foot); };
    const auto [shortest, longest] = std::ranges::minmax_element(chart, {}, length);
    return length(*longest) - length(*shortest) > resolution_ / 15;
  }

  const int resolution_;
  std::vector<POLY_BASE*> bars_;
};

/// Finds rows of upright bars that stand close together, with one top and like feet.
class BarCodes {
 public:
  BarCodes(const DLIST<POLY_BASE>& nodes, const PIXELS& page) : resolution_(page.x_resolution()) {
    for (POLY_BASE* node : nodes) {
      if (is_bar(*node)) bars_.push_back(node);
    }
  }

  /// Calls `visit` with the bars of each code from left to right.
  template <class Visit>
  void for_each(const Visit& visit) {
    constexpr int kSameTop = 3;  // pixels
    if (bars_.size() < kFewestBars) return;
    const auto top = [](const POLY_BASE* bar) { return bar->box.top; };
    std::ranges::sort(bars_, {}, top);
    for (std::size_t first = 0, end; first < bars_.size(); first = end) {
      // The tolerance holds from one bar to the next, so tops at 100, 103 and 106 share a row.
      for (end = first + 1; end < bars_.size() && top(bars_[end]) - top(bars_[end - 1]) <= kSameTop;) ++end;
      visit_codes_in_row(std::span(bars_).subspan(first, end - first), visit);
    }
  }

 private:
  static constexpr std::size_t kFewestBars = 12;

  template <class Visit>
  void visit_codes_in_row(std::span<POLY_BASE*> row, const Visit& visit) const {
    // Reorders only this row's part of the vector, whose bounds the caller has already fixed.
    std::ranges::sort(row, {}, [](const POLY_BASE* bar) { return bar->box.left; });
    for (std::size_t first = 0, end; first < row.size(); first = end) {
      for (end = first + 1; end < row.size() && stand_together(row[end - 1]->box, row[end]->box);) ++end;
      if (end - first >= kFewestBars) visit(row.subspan(first, end - first));
    }
  }

  bool is_bar(const POLY_BASE& node) const {
    const int height = node.box.height();
    return node.children.empty() && node.kind == POLYT_STEP && !node.test_flag(NodeFlag::hole) &&
           12 * height >= resolution_ && height >= 4 * node.box.width() &&
           100 * static_cast<int64_t>(std::abs(node.area)) > 85 * node.box.area();
  }

  // The lower bar sets the limits: with 90 pixels at 300 per inch, feet may differ by 18 and the
  // gap may be 30. Unlike in charts, overlapping bars pass.
  bool stand_together(const I2BOX& a, const I2BOX& b) const {
    const int height = std::min(a.height(), b.height());
    return std::abs(a.bottom - b.bottom) <= height / 5 && b.left - a.right <= std::min(height / 3, resolution_ / 8);
  }

  const int resolution_;
  std::vector<POLY_BASE*> bars_;
};

}  // namespace

void mark_drawings(DLIST<POLY_BASE>& tree, const PIXELS& image) {
  for (POLY_BASE* root : tree) {
    for_subtree(*root, [&](POLY_BASE& node) {
      if (node.children.empty() || node.test_flag(NodeFlag::drawn)) return;
      // Children are examined below holes, roots and nodes that aren't chains; those of other ink
      // are its holes.
      if (as_chain(&node) && !node.test_flag(NodeFlag::hole) && node.parent) return;
      BarCharts(node.children, image).for_each([](auto chart, const BarSides&) {
        for (POLY_BASE* bar : chart) bar->set_flag(NodeFlag::drawn, true);
      });
      BarCodes(node.children, image).for_each([](auto code) {
        for (POLY_BASE* bar : code) bar->set_flag(NodeFlag::drawn, true);
      });
      for (POLY_BASE* child : node.children) {
        const POLY_STEP* outline = as_chain(child);
        if (!outline || !LineDrawing(*outline, node.children, image).is_one()) continue;
        child->set_flag(NodeFlag::drawn, true);
        // Small holes stay unmarked, since they may be white print on a bar or wall.
        for (POLY_BASE* hole : child->children) {
          if (!may_be_letter(hole->box, image.x_resolution())) hole->set_flag(NodeFlag::drawn, true);
        }
      }
    });
  }
}

bool holds_drawing(const POLY_BASE& node) {
  for (const POLY_BASE* child : node.children) {
    if (child->test_flag(NodeFlag::drawn)) return true;
  }
  return false;
}

std::vector<I2BOX> gaps_between_bars(const DLIST<POLY_BASE>& nodes, const PIXELS& image) {
  std::vector<I2BOX> gaps;
  BarCharts(nodes, image).for_each([&](auto chart, const BarSides& sides) {
    for (std::size_t i = 1; i < chart.size(); ++i) {
      const I2BOX &a = chart[i - 1]->box, &b = chart[i]->box;
      const int a_end = a.*sides.end, b_end = b.*sides.end;
      // A copy of the shorter bar's box supplies foot and end, then its sides are moved to the
      // gap. Bars at 40 to 60 and 90 to 110, 100 and 50 long, give a gap from 60 to 90 that is 50
      // long.
      I2BOX gap = std::abs(a_end - a.*sides.foot) < std::abs(b_end - b.*sides.foot) ? a : b;
      gap.*sides.near = a.*sides.far;
      gap.*sides.far = b.*sides.near;
      gaps.push_back(gap);
    }
  });
  BarCodes(nodes, image).for_each([&](auto code) {
    for (std::size_t i = 1; i < code.size(); ++i) {
      const I2BOX &a = code[i - 1]->box, &b = code[i]->box;
      // Bars of a code may touch or overlap, which leaves no gap to add. The box covers only the
      // height that both share.
      if (a.right < b.left) gaps.emplace_back(a.right, std::max(a.top, b.top), b.left, std::min(a.bottom, b.bottom));
    }
  });
  return gaps;
}

}  // namespace tevk
