/*
 * Breaks a closed outline, given as a start point and steps, into rectangles. The general way
 * sorts the edges that change rows and sweeps down over them: each band between two edge ends is
 * cut into spans, and equal spans in successive bands grow into one rectangle. Outlines that no
 * row enters twice can take a shorter way, with two cursors that descend from the top corner.
 * Outlines of up to four steps yield their box at once.
 */
#include "engine/model/outlines/polygon_rects.h"

#include <algorithm>
#include <cstdint>
#include <tuple>

namespace tevk {
namespace {

// Up to this many steps the box is the answer, even if the sides are slanted.
constexpr std::size_t kRectangleSteps = 4;

/// A step that leads to other rows, and which side of the enclosed area it is.
struct SideEdge {
  // The edge covers the rows from top up to, but not including, bottom.
  int top;
  int bottom;
  int x;
  bool is_left;
};

// Sums (x1 + x2) * dy, which is twice the signed area. For a box 10 wide and 5 high, walked down,
// right, up and left from (0, 0), that is 0 * 5 + 20 * -5 = -100, so the left side runs down.
bool runs_left_side_down(I2COORD start, std::span<const I2COORD> steps) {
  int64_t twice_area = 0;
  int x = start.x;
  for (I2COORD step : steps) {
    twice_area += static_cast<int64_t>(2 * x + step.x) * step.y;
    x += step.x;
  }
  return twice_area <= 0;
}

/// From top to bottom, then from left to right.
std::vector<SideEdge> side_edges(I2COORD start, std::span<const I2COORD> steps) {
  bool left_down = runs_left_side_down(start, steps);
  std::vector<SideEdge> edges;
  int x = start.x, y = start.y;
  for (I2COORD step : steps) {
    int next_x = x + step.x, next_y = y + step.y;
    // Level steps bound no row from the side and are dropped.
    if (step.y != 0) {
      bool is_left = (step.y > 0) == left_down;
      // A slanted edge counts with its outermost column, so that its whole run is covered: from x
      // = 10 to 14 it stands at 10 on a left side and at 14 on a right side.
      edges.push_back(
          {std::min(y, next_y), std::max(y, next_y), is_left ? std::min(x, next_x) : std::max(x, next_x), is_left});
    }
    x = next_x;
    y = next_y;
  }
  std::ranges::stable_sort(edges, {}, [](const SideEdge& e) { return std::tuple(e.top, e.x); });
  return edges;
}

struct Span {
  int left;
  int right;
};

std::vector<I2COORD> corners_of(I2COORD start, std::span<const I2COORD> steps) {
  std::vector<I2COORD> corners;
  // Each corner is the end of a step, so the start itself appears only as the last one, when the
  // outline closes.
  for (I2COORD step : steps) corners.push_back(start += step);
  return corners;
}

I2BOX box_of(I2COORD start, const std::vector<I2COORD>& corners) {
  I2BOX box(start, start);
  for (I2COORD corner : corners) box |= corner;
  return box;
}

/// What lies between the edges that cross a band; spans that touch are one.
void find_spans(const std::vector<SideEdge>& crossing, std::vector<Span>& spans) {
  spans.clear();
  int depth = 0;
  const SideEdge* opener = nullptr;
  for (const SideEdge& edge : crossing) {
    if (depth == 0) opener = &edge;
    // Edges of the opener's side count up, the others down, and the span ends at 0. Left edges at
    // 0 and 5 with right edges at 8 and 20 give the single span 0 to 20. Whichever side comes
    // first may open.
    depth += edge.is_left == opener->is_left ? 1 : -1;
    // Spans without width are dropped.
    if (depth > 0 || opener->x >= edge.x) continue;
    if (!spans.empty() && spans.back().right == opener->x) {
      spans.back().right = edge.x;
    } else {
      spans.push_back({opener->x, edge.x});
    }
  }
}

/// Collects rectangles from band to band; one that goes on unchanged grows downwards.
class RectCollector {
 public:
  // Spans must come from left to right, like the rectangles of the last band, so one pass over
  // both finds the matches. Any change of left or right begins a new rectangle.
  void add_band(int top, int bottom, const std::vector<Span>& spans) {
    std::vector<std::size_t> band;
    auto above = above_.begin();
    for (Span span : spans) {
      while (above != above_.end() && rects[*above].left < span.left) ++above;
      bool goes_on = above != above_.end() && rects[*above].bottom == top && rects[*above].left == span.left &&
                     rects[*above].right == span.right;
      if (goes_on) {
        rects[*above].bottom = bottom;
        band.push_back(*above);
      } else {
        band.push_back(rects.size());
        rects.push_back({span.left, top, span.right, bottom});
      }
    }
    above_ = std::move(band);
  }

  std::vector<tagRECT> rects;

 private:
  // Indices, because pointers into `rects` would break when it grows.
  std::vector<std::size_t> above_;  // the rectangles of the last band, from left to right
};

}  // namespace

std::vector<tagRECT> polygon_to_rects(I2COORD start, std::span<const I2COORD> steps) {
  if (steps.size() <= kRectangleSteps) return {to_rect(box_of(start, corners_of(start, steps)))};
  std::vector<SideEdge> edges = side_edges(start, steps);
  std::vector<SideEdge> crossing;  // the current band, from left to right
  std::vector<Span> spans;
  RectCollector result;
  auto next = edges.begin();
  // The first round only leads down to the topmost edge: nothing crosses yet, so no rectangle
  // comes of it.
  for (int y = 0; next != edges.end() || !crossing.empty();) {
    // No edge begins or ends inside a band, so its spans hold for all its rows. An L with columns
    // 0 to 6 on rows 0 to 10 and 0 to 10 on rows 10 to 20 gives two bands.
    int band_end = next != edges.end() ? next->top : INT32_MAX;
    for (const SideEdge& edge : crossing) band_end = std::min(band_end, edge.bottom);
    find_spans(crossing, spans);
    result.add_band(y, band_end, spans);
    y = band_end;
    std::erase_if(crossing, [&](const SideEdge& edge) { return edge.bottom == y; });
    for (; next != edges.end() && next->top == y; ++next) {
      // Inserting by x keeps the order that find_spans relies on.
      crossing.insert(std::ranges::upper_bound(crossing, next->x, {}, &SideEdge::x), *next);
    }
  }
  return std::move(result.rects);
}

std::vector<tagRECT> polygon_to_rects(const POLY_VECT& outline) {
  if (outline.steps().size() <= kRectangleSteps) return {to_rect(outline.box)};
  return polygon_to_rects(outline.start, outline.steps());
}

std::vector<tagRECT> band_rects(I2COORD start, std::span<const I2COORD> steps) {
  std::vector<I2COORD> corners = corners_of(start, steps);
  I2BOX box = box_of(start, corners);
  // Without height the loop below would return nothing; the flat box is returned instead.
  if (corners.size() <= kRectangleSteps || box.height() == 0) return {to_rect(box)};

  // One cursor goes down the outline's left side, the other down its right side.
  std::size_t count = corners.size();
  std::size_t top = std::ranges::find(corners, box.top, &I2COORD::y) - corners.begin();
  // The cursors leave the top corner in opposite directions. Which one is really on the left
  // depends on how the outline turns, so the columns are sorted below.
  std::size_t left = (top + 1) % count, right = (top + count - 1) % count;
  std::vector<tagRECT> bands;
  for (int y = box.top; y < box.bottom;) {
    while (corners[left].y <= y) left = (left + 1) % count;
    while (corners[right].y <= y) right = (right + count - 1) % count;
    // The braces choose the form of minmax that returns values; with two plain arguments it would
    // return references to temporaries.
    auto [x1, x2] = std::minmax({int{corners[left].x}, int{corners[right].x}});
    // The band ends at the nearer corner, and only cursors at or above that row move on in the
    // next round.
    int bottom = std::min(corners[left].y, corners[right].y);
    if (!bands.empty() && bands.back().left == x1 && bands.back().right == x2) {
      bands.back().bottom = bottom;
    } else {
      bands.push_back({x1, y, x2, bottom});
    }
    y = bottom;
  }
  return bands;
}

}  // namespace tevk
