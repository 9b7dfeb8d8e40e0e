#pragma once
// The outline tree: every contour of a page, every region cut out of it and every hole in them is a node, and a
// node's children are the nodes that lie inside it.
#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;

enum NodeKind : uint8_t { POLYT_BASE, POLYT_STEP, POLYT_VECT, POLYT_REGN };

/// A quarter turn of the page.
enum class Turn : uint8_t { Right, Left };

/// What point tests answer for a point on the outline; 0 is outside, any other value inside.
constexpr int kOnOutline = INT32_MIN;

/// A point to be tested against a container, for the node that it belongs to.
struct ENCLOSURE_PROBE {
  POLY_BASE* node = nullptr;
  int step = 0;  // how many of the node's steps the point has been moved along
  I2COORD point;
  int result = 0;
};

/// The probes of one container by rows: the work area of `classify_probes`, kept between calls.
class PROBE_ROWS {
 public:
  /// Sorts the probes by rows, each from left to right, and clears their results.
  void file(std::span<ENCLOSURE_PROBE> probes, const I2BOX& container);
  std::span<ENCLOSURE_PROBE> row(int y) const {
    auto row = static_cast<std::size_t>(y - top_);
    if (y < top_ || row + 1 >= first_.size()) return {};
    return probes_.subspan(first_[row], first_[row + 1] - first_[row]);
  }

 private:
  std::span<ENCLOSURE_PROBE> probes_;
  int top_ = 0;
  std::vector<int32_t> first_;  // of each row, and the end
  std::vector<ENCLOSURE_PROBE> unsorted_;
};

enum class NodeFlag : uint16_t {
  hole = 1 << 0,           // the signed area is negative
  clump = 1 << 1,          // stands for itself: nothing inside it is looked at
  line_part = 1 << 2,      // belongs to a rule line
  odd_turning = 1 << 3,    // the chain doesn't turn round exactly once
  centre_inside = 1 << 4,  // the box centre lies inside the outline; known once centre_tested is set
  centre_tested = 1 << 5,
  text_like = 1 << 6,
  framed = 1 << 7,
  made_region = 1 << 8,   // a region stands for it already
  coloured = 1 << 9,      // the colour byte holds a colour
  pattern = 1 << 10,      // part of a regular pattern
  colour_hole = 1 << 11,  // on a colour page: no area but a hole, which holds the areas that fill it
  masked_out = 1 << 12,   // on a colour page: lies outside the user's zones
  made_by_cut = 1 << 13,
  drawn = 1 << 14,           // part of a drawing: neither text nor a rule line
  line_with_text = 1 << 15,  // a line with characters touching it
};

enum class ShapeFlag : uint16_t {
  regular = 1 << 0,
  rectangular = 1 << 1,
  lines_handled = 1 << 1,  // on chains: the line removal has dealt with it
};

/// Tags of a new chain, and shape classes of groups: how straight the edges are. Letters are of the second kind.
constexpr int kUnevenEdges = 0;
constexpr int kMixedEdges = 1;
constexpr int kStraightEdges = 2;

class POLY_BASE : public DLIST_PTR {
 public:
  POLY_BASE(const POLY_BASE&) = delete;
  POLY_BASE& operator=(const POLY_BASE&) = delete;
  /// Deletes the whole subtree.
  virtual ~POLY_BASE();

  // A page has hundreds of thousands of nodes: no gaps, and first what searches along a list look at.
  I2BOX box;         // of the vertices and of the children linked in
  I2COORD start;     // the first vertex; the steps go on from here
  int32_t area = 0;  // signed: positive for down, right, up, left; holes are negative
  POLY_BASE* parent = nullptr;
  DLIST<POLY_BASE> children;  // owned
  int32_t step_count = 0;     // set with the steps
  const NodeKind kind;
  uint8_t depth = 0;  // 0 without children, otherwise one more than the deepest child's

  static constexpr int kMaxDepth = 127;
  /// Stops there; children that are added may raise it further.
  void set_depth(int value) { depth = static_cast<uint8_t>(std::clamp(value, 0, kMaxDepth)); }

  Flags<NodeFlag> flags() const { return flags_; }
  bool test_flag(Flags<NodeFlag> mask) const { return flags_.has_any(mask); }
  void set_flag(Flags<NodeFlag> mask, bool on) { flags_.set(mask, on); }
  Flags<ShapeFlag> shape_flags() const { return shape_; }
  void set_shape_flags(Flags<ShapeFlag> flags) { shape_ = flags; }
  bool test_shape(Flags<ShapeFlag> mask) const { return shape_.has_any(mask); }
  void set_shape(Flags<ShapeFlag> mask, bool on) { shape_.set(mask, on); }
  /// A number that is kept in some of the shape flags.
  int shape_field(int first_bit, int width) const { return shape_.word() >> first_bit & ((1 << width) - 1); }
  void set_shape_field(int first_bit, int width, int value) {
    const int mask = ((1 << width) - 1) << first_bit;
    shape_ = Flags<ShapeFlag>(static_cast<uint16_t>((shape_.word() & ~mask) | (value << first_bit & mask)));
  }

  /// A byte for the stages, with which a new chain tells how straight its edges are.
  int get_tag() const { return tag_; }
  void set_tag(int value) { tag_ = static_cast<uint8_t>(value); }

  /// 0..255 a colour; 256 and 257 a plain 0 or 1 that isn't one.
  int get_color() const;
  void set_color(int color);

  /// Puts a node at the end of the children; boxes and depths grow up to the root.
  void add_child(POLY_BASE* child);
  /// Moves all nodes of the list behind the children.
  void adopt_children(DLIST<POLY_BASE>& list);
  /// Moves the whole subtree.
  void translate(I2COORD offset);

  /// The box centre when it lies inside the outline, otherwise the point of the outline nearest to it.
  I2COORD interior_point();

  /// Steps of a chain, summed edge lengths of a vector outline.
  virtual int perimeter() const = 0;
  int perimeter_sum() const;
  /// The perimeter, and that of the children above the area threshold divided by the root of their number.
  float weighted_perimeter(int area_threshold) const;
  float hole_weighted_perimeter() const { return weighted_perimeter(3); }

  /// Signed area of the node and its direct children: what is left beside the holes.
  int area_with_holes() const { return area_with_holes_above(-1); }
  int area_with_holes_above(int area_threshold) const;
  /// Over the whole subtree; regions count by their type.
  int area_sum() const;
  /// Signed area of what the outline encloses inside the box.
  virtual int box_overlap_area(const I2BOX& other) const = 0;

  /// Moves the nodes of `source` that lie inside this one to the end of `out`.
  void take_enclosed(DLIST<POLY_BASE>& source, DLIST<POLY_BASE>& out);
  void take_enclosed_slist(ISLIST<POLY_BASE>& source, ISLIST<POLY_BASE>& out);
  /// The same in one pass: nodes are judged by a point inside them. Leaves `skip` where it is.
  void nest_list(DLIST<POLY_BASE>& source, DLIST<POLY_BASE>& out, const POLY_BASE* skip);
  /// The same for some members of `source`, in their order.
  void nest_nodes(std::span<POLY_BASE* const> nodes, DLIST<POLY_BASE>& source, DLIST<POLY_BASE>& out);

  /// 0 outside, kOnOutline, or another value inside.
  virtual int test_point(I2COORD point) const = 0;
  /// Tests all points in one walk along the outline; sorts the probes.
  virtual void classify_probes(std::span<ENCLOSURE_PROBE> probes, PROBE_ROWS& rows) const = 0;
  virtual I2COORD step_at(int i) const = 0;

  /// Turns the node with the page; `extent` is the page's size before the turn.
  virtual void rotate(Turn turn, I2COORD extent, bool with_children) = 0;
  /// A copy without children, in no list; null for kinds that copies of a tree leave out.
  virtual POLY_BASE* duplicate() const { return nullptr; }

 protected:
  explicit POLY_BASE(NodeKind node_kind) : kind(node_kind) {}

  /// sum / sqrt(count); 0 for none.
  static float divided_by_root(int sum, std::size_t count);
  /// What the node adds to `area_sum`.
  virtual int counted_area() const { return area; }
  /// Start and box of a turned node.
  void rotate_frame(Turn turn, I2COORD extent);
  void rotate_children(Turn turn, I2COORD extent);
  /// Lets the boxes of all ancestors take in this one.
  void widen_ancestors();
  /// Deletes the children and clears parent, depth and flags: a new outline follows.
  void reset_node();

  Flags<NodeFlag> flags_;
  Flags<ShapeFlag> shape_;
  uint8_t tag_ = 0;
  uint8_t color_ = 0;

 private:
  virtual I2COORD nearest_outline_point(I2COORD centre) const = 0;
};

/// Calls `visit` for the node and everything below it: parents first, siblings in order.
template <class Node, class Visit>
void for_subtree(Node& root, Visit visit) {
  visit(root);
  if (root.children.empty()) return;
  using Walk = ListWalk<DLIST<POLY_BASE>>;
  struct Level {
    Walk at;
    Walk end;
  };
  std::vector<Level> open{{root.children.begin(), root.children.end()}};
  while (!open.empty()) {
    Level& level = open.back();
    if (!(level.at != level.end)) {
      open.pop_back();
      continue;
    }
    Node& node = **level.at;
    ++level.at;
    visit(node);
    if (!node.children.empty()) open.push_back({node.children.begin(), node.children.end()});
  }
}

/// All nodes of a list, with everything below them.
int count_outline_nodes(const DLIST<POLY_BASE>& nodes);

/// Deletes a node with its subtree; it must be in no list.
inline void delete_poly(POLY_BASE* node) { delete node; }
/// Empties the list and deletes its nodes with their subtrees.
void delete_poly_list(DLIST<POLY_BASE>& list);
using OwnedNodes = OwningList<DLIST<POLY_BASE>, delete_poly_list>;

/// Orders for `DLIST::sort`: the larger area first.
int compare_area_desc(const POLY_BASE* a, const POLY_BASE* b);

}  // namespace tevk
