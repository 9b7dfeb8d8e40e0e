// Polygons that run along rows and columns: their faults, their teeth, and the bands that cover them.
#include <algorithm>
#include <tuple>

#include "engine/model/outlines/polygon_rects.h"
#include "engine/model/outlines/vector_outline.h"

namespace tevk {
namespace {

// Works on polygons whose edges run along rows and columns. One part fills the notches of an
// outline corner by corner and stores what is left through set_corners. Another checks an outline
// without changing it: it cuts it at the rows of its corners and pairs the upright sides in
// between. Both lean on the direction of travel: with a positive area, the inside lies to the
// right of a side that goes down and to the left of one that goes up.
constexpr int kRectangleSteps = 4;

// Covers the rows from top up to, but without, bottom, so a row on which one side ends and another
// begins belongs to the lower one alone.
struct UprightEdge {
  int x;
  int top;
  int bottom;
  bool opens;  // the outline's inside lies to the right
};

struct Span {
  int left;
  int right;
};

/// What the edges enclose on a row; nothing when they don't open and close in turn.
std::optional<std::vector<Span>> spans_on_row(const std::vector<UprightEdge>& edges, int y) {
  std::vector<Span> spans;
  bool open = false;
  for (const UprightEdge& edge : edges) {
    if (y < edge.top || edge.bottom <= y) continue;
    // From outside only an opening side may follow, from inside only a closing one. So a span is
    // there whenever back() is used.
    if (edge.opens == open) return std::nullopt;
    open = edge.opens;
    if (open) {
      spans.push_back({edge.x, edge.x});
    } else {
      spans.back().right = edge.x;
    }
  }
  return spans;
}

bool touch(const std::vector<Span>& row, const std::vector<Span>& other_row) {
  auto a = row.begin(), b = other_row.begin();
  while (a != row.end() && b != other_row.end()) {
    // Strict on both sides: [0, 3) and [3, 6) share no column and don't touch.
    if (a->left < b->right && b->left < a->right) return true;
    if (a->right < b->right) {
      ++a;
    } else {
      ++b;
    }
  }
  return false;
}

int total_width(const std::vector<Span>& spans) {
  int sum = 0;
  for (Span span : spans) sum += span.right - span.left;
  return sum;
}

/// Drops corners or steps from `first` on, going on at the front past the end.
void shift_step_array(std::vector<I2COORD>& steps, std::size_t first, std::size_t count) {
  for (; count > 0; --count) {
    if (first >= steps.size()) first = 0;
    steps.erase(steps.begin() + static_cast<std::ptrdiff_t>(first));
  }
}

/// Levels the tooth that begins at a corner; false when there is none.
bool level_tooth(std::vector<I2COORD>& corners, std::size_t i) {
  auto corner = [&](std::size_t ahead) -> I2COORD& { return corners[(i + ahead) % corners.size()]; };
  I2COORD &a = corner(0), &d = corner(3);
  I2COORD out = corner(1) - a, across = corner(2) - corner(1), back = d - corner(2);
  if (out.x != 0 || across.y != 0 || back.x != 0) return false;
  bool open_below = out.y < 0 && across.x > 0 && back.y > 0;
  bool open_above = out.y > 0 && across.x < 0 && back.y < 0;
  if (!open_below && !open_above) return false;
  if (a.y == d.y) {
    shift_step_array(corners, i, 4);
    return true;
  }
  // The notch is filled up to the end of its shorter side. With corners (0,5), (0,2), (3,2), (3,8)
  // the first moves to (3,5), the middle two go, and the side from (3,5) to (3,8) stays.
  if (open_below ? a.y < d.y : d.y < a.y) {
    a.x = d.x;
  } else {
    d.x = a.x;
  }
  // Comes last, since a and d refer to elements that erasing moves.
  shift_step_array(corners, i + 1, 2);
  return true;
}

}  // namespace

void POLY_VECT::simplify() {
  if (step_count <= kRectangleSteps) return;
  std::vector<I2COORD> corners;
  for (VectorEdge edge : edges()) {
    if (edge.dx != 0 || edge.dy != 0) corners.push_back({edge.x, edge.y});
  }
  I2COORD first = steps().front(), last = steps().back();
  if (first.x * last.y == last.x * first.y) corners.erase(corners.begin());  // the start lies within an edge

  const std::size_t count = corners.size();
  // Filling one notch can form another at corners already passed, hence the further rounds. They
  // end because each notch takes two or four corners with it.
  for (bool changed = true; changed;) {
    changed = false;
    for (std::size_t i = 0; i < corners.size() && corners.size() > kRectangleSteps; ++i) {
      changed |= level_tooth(corners, i);
    }
  }
  if (corners.size() != count) set_corners(corners);
}

std::vector<I2BOX> POLY_VECT::to_boxes() const {
  std::vector<I2BOX> boxes;
  for (const tagRECT& rect : band_rects(*this)) boxes.push_back(to_box(rect));
  return boxes;
}

OutlineFault POLY_VECT::validate() const {
  int x = 0, y = 0;
  bool is_slanted = false;
  for (I2COORD step : steps()) {
    x += step.x;
    y += step.y;
    is_slanted |= step.x != 0 && step.y != 0;
  }
  if (x != 0 || y != 0) return OutlineFault::open;
  if (is_slanted) return OutlineFault::slanted_edge;

  std::vector<int> rows;  // where the outline can change
  std::vector<UprightEdge> sides;
  for (VectorEdge edge : edges()) {
    rows.push_back(edge.y);
    if (edge.dy != 0) sides.push_back({edge.x, edge.top(), edge.bottom(), (edge.dy > 0) == (area >= 0)});
  }
  std::ranges::sort(rows);
  rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
  // At the same x the opening side comes first: a row without width then gives an empty span,
  // while two spans that meet at an x count as crossing.
  std::ranges::sort(sides, {}, [](const UprightEdge& side) { return std::tuple(side.x, !side.opens); });

  std::size_t most_spans = 0;
  std::vector<Span> above;
  // No corner lies between two neighbouring rows, so the first row of a band stands for the whole
  // band.
  for (std::size_t i = 0; i + 1 < rows.size(); ++i) {
    std::optional<std::vector<Span>> spans = spans_on_row(sides, rows[i]);
    if (!spans) return OutlineFault::crossing;
    if (total_width(*spans) == 0 || (i > 0 && !touch(above, *spans))) return OutlineFault::gap;
    most_spans = std::max(most_spans, spans->size());
    above = std::move(*spans);
  }
  return most_spans == 1 ? OutlineFault::none : OutlineFault::several_spans;
}

}  // namespace tevk
