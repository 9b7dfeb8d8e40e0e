#pragma once
// Polygons whose edges may have any length and slope.
#include <algorithm>
#include <climits>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/model/outlines/axis.h"
#include "engine/model/outlines/outline_node.h"
#include "host/base/geometry.h"

namespace tevk {

class POLY_STEP;
struct OUTLINE_EXTENT;

/// Rows from `top` up to `bottom`, between two columns.
struct RowBand {
  int top;
  int bottom;
  int left;
  int right;
};
/// The box of what lies in a band.
struct BandExtent {
  RowBand band;
  I2BOX box;
};

/// What `POLY_VECT::validate` finds in an outline that is to run along rows and columns.
enum class OutlineFault : uint8_t {
  none = 0,
  several_spans = 1,  // sound, but some row is entered more than once
  crossing = 2,
  gap = 3,  // a row without width, or one that doesn't touch the one before
  slanted_edge = 4,
  open = 5,
};

/// A vertex of a polygon with the step that leaves it.
struct VectorEdge {
  int x;
  int y;
  int dx;
  int dy;

  int end_x() const { return x + dx; }
  int end_y() const { return y + dy; }
  int left() const { return std::min(x, end_x()); }
  int right() const { return std::max(x, end_x()); }
  int top() const { return std::min(y, end_y()); }
  int bottom() const { return std::max(y, end_y()); }
};

/// All edges of a polygon, from its start point on.
class VectorWalk {
 public:
  class Iterator {
   public:
    Iterator(const I2COORD* step, I2COORD at) : step_(step), x_(at.x), y_(at.y) {}
    VectorEdge operator*() const { return {x_, y_, step_->x, step_->y}; }
    Iterator& operator++() {
      x_ += step_->x;
      y_ += step_->y;
      ++step_;
      return *this;
    }
    bool operator!=(const Iterator& other) const { return step_ != other.step_; }

   private:
    const I2COORD* step_;
    int x_;
    int y_;
  };

  VectorWalk(std::span<const I2COORD> steps, I2COORD start) : steps_(steps), start_(start) {}
  Iterator begin() const { return {steps_.data(), start_}; }
  Iterator end() const { return {steps_.data() + steps_.size(), start_}; }

 private:
  std::span<const I2COORD> steps_;
  I2COORD start_;
};

/// A closed polygon: a start point and steps of signed distances. No step is empty, and none goes on or back along
/// the one before; only the last and the first may run the same way.
class POLY_VECT : public POLY_BASE {
 public:
  POLY_VECT() : POLY_BASE(POLYT_VECT) {}

  /// The geometry of a stored outline, whose steps follow through `set_step` as they were.
  void init(I2COORD first, const I2BOX& frame, int signed_area, int length, int count);
  void set_step(int i, I2COORD step) { steps_[i] = step; }
  /// Makes the outline anew; answers how many steps are left once those that vanish or run on are joined.
  int set_steps(I2COORD first, std::span<const I2COORD> steps);
  /// Makes the outline one through the corners, in their order.
  int set_corners(std::span<const I2COORD> corners);
  /// `set_steps`; the box then takes in the children's, and the ancestors' boxes grow with it.
  int fit_box_to_children(I2COORD first, std::span<const I2COORD> steps);
  /// Takes the other's outline, parent, depth, flags and colour.
  int copy(const POLY_VECT& source);
  /// Takes the other's start and steps only.
  int copy_steps(const POLY_VECT& source) { return set_steps(source.start, source.steps()); }
  /// The rectangle between two corners, running down, right, up, left from the first.
  void set_rect(I2COORD first, I2COORD corner);
  void set_box(const I2BOX& frame) { set_rect(frame.top_left(), frame.bottom_right()); }

  std::span<const I2COORD> steps() const { return {steps_.get(), static_cast<std::size_t>(step_count)}; }
  VectorWalk edges() const { return {steps(), start}; }

  // Tests
  /// The box of an outline of four steps along the axes.
  std::optional<I2BOX> as_rectangle() const;
  /// 0 outside, kOnOutline, or another value inside.
  int contains_point(I2COORD point) const;
  bool segment_crosses(I2COORD p, I2COORD q) const;
  bool inside(const POLY_VECT& other) const;
  /// Signed area that both enclose: positive when they run the same way round.
  int overlaps(const POLY_VECT& other) const;
  bool contains_box(const I2BOX& other) const;
  /// Whether the outline runs along its box within the margins, but for small bays.
  bool is_box_frame(I2COORD margin) const;
  OutlineFault validate() const;

  // Scanning
  /// Narrows low..high round the point to the nearest edges above and below it.
  void cross_range(I2COORD point, int& low, int& high) const;
  /// Moves the box's top down, or its bottom up, to the outline.
  void trim_box_top(I2BOX& frame) const;
  void trim_box_bottom(I2BOX& frame) const;
  /// Lowers (raises) the entries of the rows from y1 on to the outline's leftmost (rightmost) x.
  void left_profile(int y1, std::span<int> rows) const;
  void right_profile(int y1, std::span<int> rows) const;
  /// Lets the box of each band take in what lies in it, and sets its top and bottom to the band's. The bands are
  /// ordered by their tops.
  void subbox_tb_chop(std::span<BandExtent* const> extents) const;
  /// What the outline encloses on each row (column) of a box.
  void line_extents(Axis lines, const I2BOX& around, std::span<OUTLINE_EXTENT> extents) const;
  /// Bands that cover an outline with one span to a row.
  std::vector<I2BOX> to_boxes() const;
  /// Levels teeth and bays of three edges that point up or down.
  void simplify();

  int perimeter() const override { return length_; }
  int box_overlap_area(const I2BOX& other) const override;
  int test_point(I2COORD point) const override { return contains_point(point); }
  void classify_probes(std::span<ENCLOSURE_PROBE> probes, PROBE_ROWS& rows) const override;
  I2COORD step_at(int i) const override { return steps_[i]; }
  void rotate(Turn turn, I2COORD extent, bool with_children) override;

 protected:
  explicit POLY_VECT(NodeKind node_kind) : POLY_BASE(node_kind) {}
  void free_steps() {
    steps_.reset();
    step_count = 0;
  }

 private:
  I2COORD nearest_outline_point(I2COORD centre) const override;

  int32_t length_ = 0;  // sum of the edges' rounded lengths
  std::unique_ptr<I2COORD[]> steps_;
};

/// Makes the outline a chain's, enlarged; answers the number of steps.
int outline_to_region_polygon(POLY_VECT& outline, const POLY_STEP& chain, int scale);
/// Makes the outline a chain's: a rectangle when the chain is a frame, otherwise a polygon within a * b of it.
int chain_to_region_polygon(POLY_VECT& outline, const POLY_STEP& chain, int a, int b);

/// Where the rows or the columns of an outline are covered. Quickest from the first to the last.
class POLY_SCAN {
 public:
  explicit POLY_SCAN(const POLY_VECT& outline, bool with_children = false, Axis lines = Axis::horizontal);
  /// Only the rows of a box, without children.
  POLY_SCAN(const POLY_VECT& outline, const I2BOX& rows);
  /// Pairs of left and right x on the row, ascending; valid until the next call.
  std::span<const int16_t> row_spans(int y);
  /// Pairs of top and bottom y on the column, of a scan over columns.
  std::span<const int16_t> column_spans(int x) { return row_spans(x); }

 private:
  /// An edge with the rows that it crosses.
  struct Crossing {
    int first_row;
    int end_row;
    VectorEdge edge;
  };
  void add_edges(const POLY_VECT& outline, const I2BOX& limits);

  Axis lines_;                   // columns stand as rows here, with x and y swapped
  std::vector<Crossing> edges_;  // from the top on
  std::size_t next_ = 0;         // the first one below the last row that was asked for
  std::vector<Crossing> open_;   // those on that row
  int row_ = INT_MIN;
  std::vector<int16_t> crossings_;
};

}  // namespace tevk
