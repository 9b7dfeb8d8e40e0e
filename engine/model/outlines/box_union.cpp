// The outline of what a set of boxes covers together, found in one sweep from top to bottom.
#include <algorithm>
#include <climits>
#include <map>
#include <vector>

#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// A horizontal edge, run so that the covered area lies to its left. From its end a vertical side leads to the next.
struct Edge {
  I2COORD from;
  I2COORD to;
  bool area_above = false;
  int next = -1;
  int span_start = -1;  // an edge on the left side of the covered span that begins under this edge
  POLY_REGN* piece = nullptr;
};

/// A vertical side that the sweep runs along, with the last edge that it met. Left and right sides take turns.
struct Side {
  int x;
  int edge = -1;
};

class UnionTracer {
 public:
  /// Goes on to the rows from y on, which are covered between the given sides.
  void enter_rows(int y, std::vector<Side> below);
  DLIST<POLY_BASE> make_regions();

 private:
  void connect(int edge, bool left_side, Side* upper, Side* lower);
  POLY_REGN* trace(int last);

  std::vector<Side> above_;
  std::vector<Edge> edges_;
};

/// Joins an edge to the side that ends or starts at one end of it. Where areas touch at a corner only, both a side
/// from above and one from below meet there: each goes with the edge of its own area.
void UnionTracer::connect(int edge, bool left_side, Side* upper, Side* lower) {
  if (!upper || (lower && !edges_[edge].area_above)) {
    lower->edge = edge;
  } else if (left_side) {
    edges_[upper->edge].next = edge;
  } else {
    edges_[edge].next = upper->edge;
  }
}

void UnionTracer::enter_rows(int y, std::vector<Side> below) {
  std::size_t a = 0;
  std::size_t b = 0;
  int open = -1;
  while (a < above_.size() || b < below.size()) {
    const int x = std::min(a < above_.size() ? above_[a].x : INT_MAX, b < below.size() ? below[b].x : INT_MAX);
    Side* upper = a < above_.size() && above_[a].x == x ? &above_[a++] : nullptr;
    Side* lower = b < below.size() && below[b].x == x ? &below[b++] : nullptr;
    const bool covered_above = a % 2 == 1;
    const bool covered_below = b % 2 == 1;
    const bool starts = covered_above != covered_below;
    if (open < 0 && !starts) lower->edge = upper->edge;  // the side goes on
    if (open >= 0) {
      Edge& edge = edges_[open];
      (edge.area_above ? edge.to : edge.from) = I2COORD(x, y);
      connect(open, covered_above, upper, lower);
      open = -1;
    }
    if (starts) {
      open = static_cast<int>(edges_.size());
      edges_.push_back({.from = I2COORD(x, y), .to = I2COORD(x, y), .area_above = covered_above});
      if (covered_below) edges_[open].span_start = below[b - 1].edge;
      connect(open, covered_above, upper, lower);
    }
  }
  above_ = std::move(below);
}

POLY_REGN* UnionTracer::trace(int last) {
  POLY_REGN* region = new POLY_REGN;
  // A hole's last edge lies over a span of the piece around it, whose left side belongs to an outline that is closed
  // later, and so known already.
  POLY_REGN* piece = edges_[last].area_above ? region : edges_[edges_[last].span_start].piece;
  std::vector<I2COORD> steps;
  int at = last;
  do {
    Edge& edge = edges_[at];
    edge.piece = piece;
    at = edge.next;
    steps.push_back(edge.to - edge.from);
    steps.push_back(edges_[at].from - edge.to);
  } while (at != last);
  region->set_steps(edges_[last].from, steps);
  if (piece != region) piece->add_child(region);
  return region;
}

DLIST<POLY_BASE> UnionTracer::make_regions() {
  DLIST<POLY_BASE> pieces;
  for (int last = static_cast<int>(edges_.size()) - 1; last >= 0; --last) {
    if (edges_[last].piece) continue;
    POLY_REGN* region = trace(last);
    if (edges_[last].area_above) pieces.insert_at_front(region);
  }
  return pieces;
}

/// The sides of the spans that are covered at least once. `changes` tells by x how many boxes begin less those that
/// end.
std::vector<Side> covered_sides(const std::map<int, int>& changes) {
  std::vector<Side> sides;
  int covering = 0;
  for (auto [x, change] : changes) {
    if (covering == 0 || covering + change == 0) sides.push_back({x});
    covering += change;
  }
  return sides;
}

}  // namespace

DLIST<POLY_BASE> boxes_to_union_outline(std::span<const I2BOX> boxes) {
  struct BoxEnd {
    int y;
    int change;
    const I2BOX* box;
  };
  std::vector<BoxEnd> ends;
  for (const I2BOX& box : boxes) {
    if (box.left >= box.right || box.top >= box.bottom) continue;
    ends.push_back({box.top, 1, &box});
    ends.push_back({box.bottom, -1, &box});
  }
  std::ranges::sort(ends, {}, &BoxEnd::y);

  UnionTracer tracer;
  std::map<int, int> changes;
  for (std::size_t i = 0; i < ends.size();) {
    const int y = ends[i].y;
    for (; i < ends.size() && ends[i].y == y; ++i) {
      changes[ends[i].box->left] += ends[i].change;
      changes[ends[i].box->right] -= ends[i].change;
    }
    std::erase_if(changes, [](const auto& entry) { return entry.second == 0; });
    tracer.enter_rows(y, covered_sides(changes));
  }
  return tracer.make_regions();
}

}  // namespace tevk
