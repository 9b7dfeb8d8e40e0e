#pragma once
// Outlines traced on the page image: closed chains of unit steps between lattice points.
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/model/cuts/chop.h"
#include "engine/model/outlines/line_extents.h"
#include "engine/model/outlines/outline_node.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_VECT;
class SCANLINE_TABLE;
struct CONTOUR;

/// The code of a step; code ^ 2 is the way back.
enum Direction : uint8_t { EAST, NORTH, WEST, SOUTH };
constexpr Direction turned(Direction d, int quarters) { return static_cast<Direction>((d + quarters) & 3); }

constexpr std::array<int8_t, 4> kStepX = {1, 0, -1, 0};
constexpr std::array<int8_t, 4> kStepY = {0, -1, 0, 1};

/// A vertex of a chain with the step that leaves it.
struct ChainStep {
  int x;
  int y;
  int code;

  int dx() const { return kStepX[code]; }
  int dy() const { return kStepY[code]; }
  bool is_vertical() const { return code & 1; }
  /// The pixel row that a vertical step runs along, or the pixel column of a horizontal one.
  int row() const { return code == NORTH ? y - 1 : y; }
  int column() const { return code == WEST ? x - 1 : x; }
};

/// All steps of a chain, from its start point on.
class ChainWalk {
 public:
  class Iterator {
   public:
    Iterator(const uint8_t* codes, int count, I2COORD at)
        : next_(codes + 1), codes_(*codes | kByteEnd), left_(count), x_(at.x), y_(at.y) {}
    ChainStep operator*() const { return {x_, y_, code()}; }
    Iterator& operator++() {
      x_ += kStepX[code()];
      y_ += kStepY[code()];
      codes_ >>= 2;
      --left_;
      if (codes_ == 1 && left_ > 0) codes_ = *next_++ | kByteEnd;
      return *this;
    }
    bool operator!=(std::default_sentinel_t) const { return left_ > 0; }

   private:
    static constexpr unsigned kByteEnd = 1 << 8;  // is all that remains of a byte when its four codes are used up

    int code() const { return static_cast<int>(codes_ & 3); }

    const uint8_t* next_;
    unsigned codes_;
    int left_;
    int x_;
    int y_;
  };

  ChainWalk(const uint8_t* codes, int count, I2COORD start) : codes_(codes), count_(count), start_(start) {}
  Iterator begin() const { return {codes_, count_, start_}; }
  std::default_sentinel_t end() const { return {}; }

 private:
  const uint8_t* codes_;
  int count_;
  I2COORD start_;
};

/// Least and greatest value.
struct VALUE_RANGE {
  int min;
  int max;
};

/// Sums over the vertices of chains.
struct VERTEX_SUMS {
  int x = 0;
  int y = 0;
  double xx = 0;
  double yy = 0;
};

/// The outermost vertices of an outline's upper and lower part.
struct SIDE_EXTREMES {
  I2COORD upper_right;
  I2COORD lower_right;
  I2COORD upper_left;
  I2COORD lower_left;
};

/// A closed contour: a start point and a chain of unit steps, four to a byte, with the chops placed on it.
class POLY_STEP : public POLY_BASE {
 public:
  POLY_STEP() : POLY_BASE(POLYT_STEP) {}
  ~POLY_STEP() override;

  /// The geometry of a stored outline, whose codes follow through `set_packed_codes`.
  void init(I2COORD first, const I2BOX& frame, int signed_area, int windows, int steps);
  void set_packed_codes(std::span<const uint8_t> packed) {
    std::copy_n(packed.data(), packed.size(), codes());
    clear_unused_codes();
  }
  /// Makes the outline anew from codes (taken modulo 4). Steps that undo each other vanish; a chain of which
  /// nothing is left becomes an empty outline at its start. Answers the number of steps kept.
  int set_chain(I2COORD first, std::span<const uint8_t> codes);
  /// Takes over a traced contour with its steps, packed as here.
  int set_from_contour(const CONTOUR& contour, std::span<const uint8_t> steps);
  /// Makes this a copy of the outline and all chains in it. The source's chops point at their copies until
  /// `clear_chop_links` of the source.
  POLY_STEP& copy_from(const POLY_STEP& source);

  int code_at(int i) const { return codes()[i >> 2] >> (i & 3) * 2 & 3; }
  static I2COORD direction_vector(int code) { return {kStepX[code & 3], kStepY[code & 3]}; }
  I2COORD step_vector(int i) const { return direction_vector(code_at(i)); }
  /// Copies the codes from step `first` on, one to a byte.
  void codes_to_array(int first, std::span<uint8_t> out) const;
  /// The packed codes: step i in bits 2 * (i % 4) and up of byte i / 4.
  std::span<const uint8_t> packed_codes() const { return {codes(), static_cast<std::size_t>(step_count + 3) / 4}; }
  ChainWalk steps() const { return {codes(), step_count, start}; }

  /// The straight windows: stretches of five steps that run along an axis.
  int corner_count() const { return straight_windows_; }
  /// The same with those of its large holes, divided by the root of their number.
  float corner_score() const;

  // Tests
  /// 0 outside, kOnOutline on a vertex, otherwise how often the outline winds round the point.
  int point_winding(I2COORD point) const;
  bool inside_region(const POLY_VECT& region) const;
  bool is_inside(const POLY_STEP& other) const;
  /// How many steps lie wholly in the box.
  int intersects_box(const I2BOX& other) const;
  /// Smallest squared distance between the vertices of two chains; INT32_MAX for an empty one.
  int nearest_vertices(const POLY_STEP& other, I2COORD* here = nullptr, I2COORD* there = nullptr) const;
  /// The same to a point.
  int nearest_vertex(I2COORD point, I2COORD* vertex = nullptr) const;

  // Turns with the page; chops stay.
  void rotate_right(I2COORD extent, bool with_children) { rotate(Turn::Right, extent, with_children); }
  void rotate_left(I2COORD extent, bool with_children) { rotate(Turn::Left, extent, with_children); }

  // Chops
  DLIST<CHOP>& chop_list() { return chops_; }
  const DLIST<CHOP>& chop_list() const { return chops_; }
  /// Takes over new chops, each moved to the nearest step, at most `window` back, that starts at its point.
  /// Leaves the list ordered by value, the highest first.
  void insert_chops(DLIST<CHOP>& list, int window);
  /// Marks the chops rejected whose cut doesn't lead through to the end.
  void mark_unpaired_chops(bool with_parent);
  void remove_flagged_chops();
  void relink_chop_copies();
  void clear_chop_links();
  void free_all_chops();

  /// Smooths notches of one step out of the outline and drops its tiny holes.
  void smooth_notches();
  /// Enters where the outline and its descendants cross the rows of the table.
  void add_row_crossings(SCANLINE_TABLE& table) const;
  /// The same for a table of columns.
  void add_column_crossings(SCANLINE_TABLE& table) const;

  // Extents
  /// Lets the box take in the rows of the vertices between two columns, and sets its sides to these.
  void vertical_extent_in_columns(int x1, int x2, I2BOX& extent) const;
  /// The same for rows; ink that reaches over a clip column ends there.
  void horizontal_extent_in_rows(int y1, int y2, I2BOX& extent, int clip_left, int clip_right) const;
  /// Lowers (raises) the entries of the rows from y1 on to the leftmost (rightmost) vertex.
  void left_profile(int y1, std::span<int> rows) const;
  void right_profile(int y1, std::span<int> rows) const;
  /// One entry for each row (column) of the box.
  void row_extents(const I2BOX& around, std::span<OUTLINE_EXTENT> rows) const;
  void column_extents(const I2BOX& around, std::span<OUTLINE_EXTENT> columns) const;
  /// Narrows top..bottom to the rows free of vertices above and below the point, on its column.
  void column_extent(I2COORD point, int& top, int& bottom) const;
  /// The vertices with the smallest x + y, smallest x - y, largest x + y, largest x - y.
  std::array<I2COORD, 4> corner_vertices() const;
  /// The vertices furthest up along slanted axes to the left and to the right.
  std::array<I2COORD, 2> slanted_top_corners() const;
  void side_extremes(int split_y, SIDE_EXTREMES& extremes, bool prefer_lower) const;
  double mean_vertex_x() const;
  /// Answers how many vertices were added.
  int vertex_moments(VERTEX_SUMS& sums) const;

  // Projections and areas
  /// Adds the enclosed width on each row from y1 on; holes take away.
  void add_row_projection(int y1, bool with_children, std::span<int> rows) const;
  /// The same inside a box, over its rows, with `depth` levels of children.
  void add_row_projection_in_box(const I2BOX& frame, int depth, std::span<int> rows) const;
  /// Range of x * v.y - y * v.x over the vertices.
  VALUE_RANGE projection_range(I2COORD v) const;
  /// The same over the vertices from one row to another; `min` exceeds `max` when there are none.
  VALUE_RANGE projection_range_in_rows(I2COORD v, int y1, int y2) const;
  /// Widens the ranges along v of each bin across v.
  void projection_profile(I2COORD v, int offset, std::span<int> mins, std::span<int> maxs) const;
  /// The width enclosed on the row above (a <= b) or below the line that divides the box's height as a : b.
  int row_run_width(const I2BOX& frame, int a, int b) const;
  int box_overlap_area(const I2BOX& other) const override;

  // Drawing into 1-bit images, the box's corner at (dx, dy)
  /// Turns the edge pixels over; a running XOR along each row then fills the outline.
  void render_xor(int dx, int dy, const PIXELS& image) const;
  /// The same with the edges of its descendants, into rows of whole words with room for a pixel behind the last one.
  void turn_edges(int dx, int dy, std::span<uint32_t> words, int row_words) const;
  /// Turns over all enclosed pixels, descendants included; an outline that doesn't fit into the image is left out.
  /// Rows must be whole 32-bit words.
  void render_filled(int dx, int dy, const PIXELS& image) const;
  /// The same turned by 180 degrees.
  void render_filled_rotated(int dx, int dy, const PIXELS& image) const;

  // Frames and polygons
  /// Whether the outline runs along its box within the margins; `sides` gets how many sides do. A line may go on from a
  /// corner of the frame.
  bool is_box_frame(I2COORD margin, int* sides = nullptr) const;
  bool is_rounded_frame() const;
  /// The steps of a polygon along the chain, none much shorter than `scale`; straight stretches stay exact.
  std::vector<I2COORD> approximate_polygon(int scale) const;
  /// The same along the cells of a grid that the chain runs through, with sides of about `reach` cells; nothing for one
  /// that stays within two.
  std::vector<I2COORD> approximate_polygon_on_grid(int cell, int reach) const;

  int perimeter() const override { return step_count; }
  int test_point(I2COORD point) const override { return point_winding(point); }
  void classify_probes(std::span<ENCLOSURE_PROBE> probes, PROBE_ROWS& rows) const override;
  I2COORD step_at(int i) const override { return step_vector(i); }
  void rotate(Turn turn, I2COORD extent, bool with_children) override;
  POLY_BASE* duplicate() const override;

 private:
  // Short chains, the bulk of a page, keep their codes in the node: step_count tells which, so only
  // `allocate_codes` changes it.
  static constexpr int kInlineSteps = 4 * sizeof(uint8_t*);

  bool is_inline() const { return step_count <= kInlineSteps; }
  const uint8_t* codes() const { return is_inline() ? inline_codes_ : far_codes_; }
  uint8_t* codes() { return is_inline() ? inline_codes_ : far_codes_; }
  /// Room for the codes of so many steps. Only what is left of the last byte is sure to be 0.
  void allocate_codes(int steps);
  void pack(std::span<const uint8_t> codes);
  /// Whoever looks at whole bytes finds no step behind the last one.
  void clear_unused_codes() {
    if (const int rest = step_count % 4) codes()[step_count / 4] &= static_cast<uint8_t>((1 << 2 * rest) - 1);
  }
  void copy_outline(const POLY_STEP& source);
  struct Figures;
  Figures measure() const;
  void take_figures(const Figures& figures);
  I2COORD nearest_outline_point(I2COORD centre) const override;

  int32_t straight_windows_ = 0;
  union {
    uint8_t inline_codes_[sizeof(uint8_t*)] = {};
    uint8_t* far_codes_;
  };
  DLIST<CHOP> chops_;  // owned
};

/// The node as a chain; null when it is of another kind.
inline POLY_STEP* as_chain(POLY_BASE* node) {
  return node && node->kind == POLYT_STEP ? static_cast<POLY_STEP*>(node) : nullptr;
}
inline const POLY_STEP* as_chain(const POLY_BASE* node) { return as_chain(const_cast<POLY_BASE*>(node)); }

}  // namespace tevk
