#include "engine/regions/outlines/outline_tightening.h"

#include <algorithm>
#include <climits>
#include <vector>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// The corners of a region's outline along rows and columns. Top edges move down and bottom edges up; for these all
/// rows count negative, so that one rule holds for both.
class TightCorners {
 public:
  explicit TightCorners(const POLY_REGN& region) : region_(region) {
    for (VectorEdge edge : region.edges()) corners_.push_back({edge.x, edge.y});
  }
  const std::vector<I2COORD>& all() const { return corners_; }

  /// Whether an edge moved.
  bool tighten() {
    bool has_moved = false;
    for (std::size_t i = 0; i < corners_.size(); ++i) {
      if (at(i).y == at(i + 1).y) has_moved |= move_edge(i);
    }
    return has_moved;
  }

 private:
  enum Side { top = 1, bottom = -1 };

  I2COORD& at(std::size_t i) { return corners_[i % corners_.size()]; }

  bool move_edge(std::size_t i) {
    I2COORD &from = at(i), &to = at(i + 1);
    const Side side = to.x < from.x ? top : bottom;
    const int row = side * from.y;
    int limit = first_content_row(from, to, side);
    const bool is_empty = limit >= side * (side == top ? region_.box.bottom : region_.box.top);
    if (is_empty) return false;

    const std::size_t count = corners_.size();
    limit = std::min(limit, row_before_step(i, count - 1, from.x, side));
    limit = std::min(limit, row_before_step(i, 1, to.x, side));
    // The edges beside it mustn't turn round.
    for (const I2COORD beside : {at(i + count - 1), at(i + 2)}) {
      if (side * beside.y > row) limit = std::min(limit, side * beside.y);
    }
    if (limit <= row) return false;
    from.y = to.y = static_cast<int16_t>(side * limit);
    return true;
  }

  /// The last row before the first horizontal step that crosses the column behind the edge, going round by `way`.
  int row_before_step(std::size_t i, std::size_t way, int x, Side side) {
    const int row = side * at(i).y;
    for (std::size_t k = i + way; k % corners_.size() != i; k += way) {
      const auto [left, right] = std::minmax(at(k).x, at(k + 1).x);
      const int other_row = side * at(k).y;
      if (at(k + 1).y == at(k).y && other_row > row && left < x && x < right) return other_row - 1;
    }
    return INT_MAX;
  }

  /// Of what lies behind an edge.
  int first_content_row(I2COORD from, I2COORD to, Side side) const {
    I2BOX band(from, to);
    (side == top ? band.bottom : band.top) = side == top ? region_.box.bottom : region_.box.top;
    int row = INT_MAX;
    for (const POLY_BASE* child : region_.children) {
      if (!child->box.overlaps(band)) continue;
      row = std::min(row, first_row_in(*child, band, side));
      if (row <= side * from.y) break;
    }
    return row;
  }

  static int first_row_in(const POLY_BASE& node, const I2BOX& band, Side side) {
    I2BOX extent = node.box;
    if (extent.left < band.left || extent.right > band.right) {
      if (const POLY_STEP* chain = as_chain(&node)) {
        extent = {};
        chain->vertical_extent_in_columns(band.left + 1, band.right - 1, extent);
      } else {
        const POLY_VECT& polygon = static_cast<const POLY_VECT&>(node);
        extent.left = band.left;
        extent.right = band.right;
        side == top ? polygon.trim_box_top(extent) : polygon.trim_box_bottom(extent);
      }
    }
    return side == top ? extent.top : -extent.bottom;
  }

  const POLY_REGN& region_;
  std::vector<I2COORD> corners_;
};

}  // namespace

void tighten_outline_to_children(POLY_REGN& region) {
  TightCorners corners(region);
  if (!corners.tighten()) return;
  POLY_VECT outline;
  outline.set_corners(corners.all());
  if (outline.validate() == OutlineFault::none) region.copy_steps(outline);
}

}  // namespace tevk
