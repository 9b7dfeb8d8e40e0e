/*
 * Computes with sets of pixels held as rectangles in horizontal bands. Union, difference and
 * intersection share one sweep: rows are cut at the tops and bottoms of both operands, each band
 * is merged from left to right under a rule for keeping pixels, and equal bands that touch are
 * joined again. Containment and the test for holes use the same sweep, while pieces are found by
 * linking rectangles across band edges. All of it relies on the rectangles staying sorted by band
 * and then by column.
 */
#include "host/page/shape.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <numeric>
#include <utility>

namespace tevk {
namespace {

using Rects = std::vector<tagRECT>;

/// Walks down the bands of a shape.
class BandReader {
 public:
  explicit BandReader(std::span<const tagRECT> rects) : rects_(rects) {}

  /// The rectangles that cross row y; calls must go downwards.
  std::span<const tagRECT> at(int y) {
    while (first_ < rects_.size() && rects_[first_].bottom <= y) ++first_;
    // Starts again from first_, because a tall band can be asked for at several rows.
    std::size_t end = first_;
    while (end < rects_.size() && rects_[end].top <= y) ++end;
    return rects_.subspan(first_, end - first_);
  }

 private:
  std::span<const tagRECT> rects_;
  std::size_t first_ = 0;
};

// No rectangle of either operand begins or ends between two neighbouring rows, so the first row
// speaks for the whole band. Rows 0 to 10 and 5 to 15 give 0, 5, 10, 15.
std::vector<int> edge_rows(std::span<const tagRECT> a, std::span<const tagRECT> b) {
  std::vector<int> rows;
  for (std::span<const tagRECT> rects : {a, b}) {
    for (const tagRECT& rect : rects) rows.insert(rows.end(), {rect.top, rect.bottom});
  }
  std::ranges::sort(rows);
  rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
  return rows;
}

/// Reads the left and right edges of a band from left to right.
class EdgeReader {
 public:
  explicit EdgeReader(std::span<const tagRECT> rects) : rects_(rects) {}

  bool done() const { return rects_.empty(); }
  bool inside() const { return inside_; }
  int next() const { return inside_ ? rects_.front().right : rects_.front().left; }
  // Does nothing unless the next edge lies at x, so both operands can be offered the same x. A
  // rectangle is dropped only at its right edge.
  void pass(int x) {
    if (done() || next() != x) return;
    if (inside_) rects_ = rects_.subspan(1);
    inside_ = !inside_;
  }

 private:
  std::span<const tagRECT> rects_;
  bool inside_ = false;
};

/// Appends to `out` the columns of the rows [top, bottom) that `keep(in a, in b)` wants.
template <class Keep>
void combine_band(EdgeReader a, EdgeReader b, int top, int bottom, Keep keep, Rects& out) {
  bool open = false;
  // After the last edge both readers are outside. `keep` must refuse pixels that lie in neither,
  // or the last column would never get its right edge.
  while (!a.done() || !b.done()) {
    int x = a.done() ? b.next() : b.done() ? a.next() : std::min(a.next(), b.next());
    // Both readers pass x before `keep` is asked. So the union of columns 0 to 5 and 5 to 9 is one
    // column from 0 to 9, not two.
    a.pass(x);
    b.pass(x);
    if (keep(a.inside(), b.inside()) == open) continue;
    if (open) {
      out.back().right = x;
    } else {
      // The right edge is provisional until the column closes.
      out.push_back({x, top, x, bottom});
    }
    open = !open;
  }
}

/// Lengthens the band above when the band from `start` on has the same columns.
void join_equal_bands(Rects& rects, std::size_t above, std::size_t start) {
  std::size_t count = rects.size() - start;
  // The bands must have equally many rectangles and touch; an empty band between them keeps them
  // apart.
  if (count == 0 || start - above != count || rects[above].bottom != rects[start].top) return;
  for (std::size_t i = 0; i < count; ++i) {
    if (rects[above + i].left != rects[start + i].left || rects[above + i].right != rects[start + i].right) return;
  }
  for (std::size_t i = 0; i < count; ++i) rects[above + i].bottom = rects[start + i].bottom;
  rects.resize(start);
}

// Gives one form for each set of pixels, provided the operands have that form too: columns are as
// wide and bands as tall as they can be. The comparison of shapes depends on this.
template <class Keep>
Rects combine(std::span<const tagRECT> a, std::span<const tagRECT> b, Keep keep) {
  Rects result;
  std::vector<int> rows = edge_rows(a, b);
  BandReader bands_a(a), bands_b(b);
  std::size_t above = 0;
  for (std::size_t i = 0; i + 1 < rows.size(); ++i) {
    std::size_t start = result.size();
    combine_band(EdgeReader(bands_a.at(rows[i])), EdgeReader(bands_b.at(rows[i])), rows[i], rows[i + 1], keep, result);
    join_equal_bands(result, above, start);
    // When the new band was merged into the one above or was empty, `above` stays where it is.
    if (result.size() > start) above = start;
  }
  return result;
}

// An empty rectangle becomes an empty set: inserting or removing it changes nothing, intersecting
// with it empties the shape, and every shape contains it.
Rects rects_of(const tagRECT& rect) { return rect.is_empty() ? Rects{} : Rects{rect}; }

constexpr auto kEither = [](bool a, bool b) { return a || b; };
constexpr auto kBoth = [](bool a, bool b) { return a && b; };
constexpr auto kOnlyFirst = [](bool a, bool b) { return a && !b; };

/// For each rectangle the lowest index of its piece. Pieces hang together by shared edges.
std::vector<int> piece_numbers(std::span<const tagRECT> rects) {
  std::vector<int> piece(rects.size());
  std::iota(piece.begin(), piece.end(), 0);
  auto root = [&](int i) {
    while (piece[i] != i) i = piece[i] = piece[piece[i]];
    return i;
  };
  // Moves only forwards, since bottoms never decrease from band to band.
  std::size_t below = 0;
  for (std::size_t i = 0; i < rects.size(); ++i) {
    while (below < rects.size() && rects[below].top < rects[i].bottom) ++below;
    for (std::size_t k = below; k < rects.size() && rects[k].top == rects[i].bottom; ++k) {
      // Columns 0 to 5 and 5 to 9 share only a corner and stay apart.
      if (rects[k].left >= rects[i].right || rects[i].left >= rects[k].right) continue;
      int a = root(static_cast<int>(i)), b = root(static_cast<int>(k));
      // The smaller root wins, which makes each piece's root its lowest index.
      piece[std::max(a, b)] = std::min(a, b);
    }
  }
  for (std::size_t i = 0; i < piece.size(); ++i) piece[i] = root(static_cast<int>(i));
  return piece;
}

int piece_count(std::span<const tagRECT> rects) {
  std::vector<int> piece = piece_numbers(rects);
  int count = 0;
  // Each piece is counted once, at the rectangle that bears its own index.
  for (std::size_t i = 0; i < piece.size(); ++i) count += piece[i] == static_cast<int>(i);
  return count;
}

/// Sides of a shape, each from corner to corner with the shape on its right.
using Sides = std::multimap<std::pair<int, int>, I2COORD>;

void add_side(Sides& sides, I2COORD from, I2COORD to) { sides.emplace(std::pair(from.x, from.y), to); }

// Right sides run down and left sides up. At each row, columns with the shape only below are top
// sides and run right; those with it only above are bottom sides and run left. Where it lies on
// both there is no side.
Sides sides_of(std::span<const tagRECT> rects) {
  Sides sides;
  for (const tagRECT& rect : rects) {
    add_side(sides, {rect.right, rect.top}, {rect.right, rect.bottom});
    add_side(sides, {rect.left, rect.bottom}, {rect.left, rect.top});
  }
  for (int y : edge_rows(rects, {})) {
    Rects above, below, edges;
    std::ranges::copy_if(rects, std::back_inserter(above), [&](const tagRECT& r) { return r.bottom == y; });
    std::ranges::copy_if(rects, std::back_inserter(below), [&](const tagRECT& r) { return r.top == y; });
    // The band has no height; only the columns of `edges` are used.
    combine_band(EdgeReader(below), EdgeReader(above), y, y, kOnlyFirst, edges);
    for (const tagRECT& edge : edges) add_side(sides, {edge.left, y}, {edge.right, y});
    edges.clear();
    combine_band(EdgeReader(above), EdgeReader(below), y, y, kOnlyFirst, edges);
    for (const tagRECT& edge : edges) add_side(sides, {edge.right, y}, {edge.left, y});
  }
  return sides;
}

// Rows grow downwards, so a positive cross product is a right turn: (0,0), (5,0), (5,5) gives 25.
bool turns_right(I2COORD a, I2COORD b, I2COORD c) { return (b.x - a.x) * (c.y - b.y) - (b.y - a.y) * (c.x - b.x) > 0; }

}  // namespace

// Between two neighbouring corner rows the vertical sides that cross are sorted and paired, left
// with right. Corners (0,0), (10,0), (10,5), (5,5), (5,8), (0,8) give columns 0 to 10 in rows 0 to
// 5, and 0 to 5 in rows 5 to 8.
TRGV_Shape TRGV_Shape::FromCorners(std::span<const I2COORD> corners) {
  std::vector<int> rows;
  for (I2COORD corner : corners) rows.push_back(corner.y);
  std::ranges::sort(rows);
  TRGV_Shape shape;
  for (std::size_t i = 0; i + 1 < rows.size(); ++i) {
    if (rows[i] == rows[i + 1]) continue;
    std::vector<int> columns;
    for (std::size_t k = 0; k < corners.size(); ++k) {
      I2COORD a = corners[k], b = corners[(k + 1) % corners.size()];
      // Horizontal sides never pass this test, and a vertical side has the same x at both ends.
      if (std::min(a.y, b.y) <= rows[i] && rows[i] < std::max(a.y, b.y)) columns.push_back(a.x);
    }
    std::ranges::sort(columns);
    for (std::size_t k = 0; k + 1 < columns.size(); k += 2) {
      shape.Insert({columns[k], rows[i], columns[k + 1], rows[i + 1]});
    }
  }
  return shape;
}

// Follows the sides from corner to corner until it is back at the start. Sides of holes and of
// other pieces are never reached and stay unused.
std::vector<I2COORD> TRGV_Shape::GetNodeArray() const {
  std::vector<I2COORD> nodes;
  if (rects_.empty()) return nodes;
  Sides sides = sides_of(rects_);
  I2COORD start(rects_[0].left, rects_[0].top), at = start, before = start;
  do {
    auto [next, end] = sides.equal_range({at.x, at.y});
    // Where two corners meet, the side that turns right belongs to this piece.
    if (std::next(next) != end && !turns_right(before, at, next->second)) ++next;
    I2COORD to = next->second;
    sides.erase(next);
    // A vertical side is cut wherever a band ends; such joints are no corners. The start is one,
    // so it is kept without a test.
    bool straight_on = !nodes.empty() && (before.x == to.x || before.y == to.y);
    if (!straight_on) nodes.push_back(at);
    before = at;
    at = to;
  } while (at != start);
  return nodes;
}

// The sweep builds a new vector before the old one is replaced, so a shape can also be combined
// with itself.
void TRGV_Shape::Insert(const tagRECT& rect) { rects_ = combine(rects_, rects_of(rect), kEither); }
void TRGV_Shape::Union(const TRGV_Shape& other) { rects_ = combine(rects_, other.rects_, kEither); }
void TRGV_Shape::Remove(const tagRECT& rect) { rects_ = combine(rects_, rects_of(rect), kOnlyFirst); }
void TRGV_Shape::Remove(const TRGV_Shape& other) { rects_ = combine(rects_, other.rects_, kOnlyFirst); }
void TRGV_Shape::InterSection(const tagRECT& rect) { rects_ = combine(rects_, rects_of(rect), kBoth); }

bool TRGV_Shape::IsIntersect(const tagRECT& rect) const {
  // Without the first test, an empty rectangle in the midst of the shape would count as meeting
  // it.
  return !rect.is_empty() && std::ranges::any_of(rects_, [&](const tagRECT& own) {
    return own.left < rect.right && rect.left < own.right && own.top < rect.bottom && rect.top < own.bottom;
  });
}
bool TRGV_Shape::IsIntersect(const TRGV_Shape& other) const {
  return std::ranges::any_of(other.rects_, [&](const tagRECT& rect) { return IsIntersect(rect); });
}
// Contained means that nothing is left of the rectangle once this shape is taken away.
bool TRGV_Shape::IsContain(const tagRECT& rect) const { return combine(rects_of(rect), rects_, kOnlyFirst).empty(); }
bool TRGV_Shape::IsContain(const TRGV_Shape& other) const { return combine(other.rects_, rects_, kOnlyFirst).empty(); }

tagRECT TRGV_Shape::GetBoundRectangle() const {
  if (rects_.empty()) return {};
  tagRECT bound = rects_.front();
  // The last band reaches lowest, so only left and right have to be searched for.
  bound.bottom = rects_.back().bottom;
  for (const tagRECT& rect : rects_) {
    bound.left = std::min(bound.left, rect.left);
    bound.right = std::max(bound.right, rect.right);
  }
  return bound;
}

bool TRGV_Shape::IsPizzaBox() const {
  if (piece_count(rects_) != 1) return false;
  // A hole, or a notch closed only by a corner, is a piece of the surroundings of its own.
  tagRECT around = GetBoundRectangle();
  // The margin of one pixel joins the surroundings all round. Without it, a shape that reaches its
  // bounds on opposite sides would split them.
  around = {around.left - 1, around.top - 1, around.right + 1, around.bottom + 1};
  return piece_count(combine(Rects{around}, rects_, kOnlyFirst)) == 1;
}

std::vector<TRGV_Shape> TRGV_Shape::ExtractShapes() const {
  std::vector<int> piece = piece_numbers(rects_);
  std::vector<TRGV_Shape> shapes;
  std::vector<std::size_t> shape_of(rects_.size());
  for (std::size_t i = 0; i < rects_.size(); ++i) {
    // A piece's number is its lowest index, so its shape is made here before any other of its
    // rectangles asks for it.
    if (piece[i] == static_cast<int>(i)) {
      shape_of[i] = shapes.size();
      shapes.emplace_back();
    }
    shapes[shape_of[piece[i]]].rects_.push_back(rects_[i]);
  }
  // Bands that were cut by another piece may have become equal.
  for (TRGV_Shape& shape : shapes) shape.rects_ = combine(shape.rects_, {}, kEither);
  return shapes;
}

}  // namespace tevk
