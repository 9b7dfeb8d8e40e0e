// Points, segments, boxes and other polygons against a polygon.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/model/outlines/vector_outline.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

/// Fewer probes than this are tested one by one.
constexpr std::size_t kFewProbes = 20;

// How much of a frame's side, and of all its outline, runs along the box, and how much of the box a bay may take.
DOUBLE_THRESHOLD straight_side_share{0.68};
DOUBLE_THRESHOLD straight_outline_share{0.9};
DOUBLE_THRESHOLD largest_bay{0.2};

void mark_on_outline(std::span<ENCLOSURE_PROBE> row, int left, int right) {
  for (ENCLOSURE_PROBE& probe : row) {
    if (left <= probe.point.x && probe.point.x <= right) probe.result = kOnOutline;
  }
}

/// An edge that isn't vertical, as a line between two columns.
struct EdgeLine {
  int left;
  int right;
  int way;  // 1 to the right, -1 to the left
  double slope;
  double offset;

  double at(double x) const { return slope * x + offset; }
};

EdgeLine line_of(const VectorEdge& edge) {
  double slope = static_cast<double>(edge.dy) / edge.dx;
  return {edge.left(), edge.right(), edge.dx > 0 ? 1 : -1, slope, edge.y - slope * edge.x};
}

/// Twice the area between row 0 and the upper one of two edges, over the columns that both span. Summed over all pairs
/// of edges of two polygons, this is twice their common area.
double area_above_both(const EdgeLine& a, const EdgeLine& b) {
  int left = std::max(a.left, b.left);
  int right = std::min(a.right, b.right);
  if (left >= right) return 0;
  double at_left = std::min(a.at(left), b.at(left));
  double at_right = std::min(a.at(right), b.at(right));
  double area = (at_left + at_right) * (right - left);
  if (a.slope != b.slope) {
    double x = (b.offset - a.offset) / (a.slope - b.slope);
    if (left < x && x < right) {
      double y = a.at(x);
      area = (y + at_right) * (right - x) + (y + at_left) * (x - left);
    }
  }
  return area * a.way * b.way;
}

}  // namespace

int POLY_VECT::contains_point(I2COORD point) const {
  int winding = 0;
  for (VectorEdge edge : edges()) {
    int x = edge.x - point.x, y = edge.y - point.y;
    bool up = y > 0 && y + edge.dy <= 0;
    bool down = y <= 0 && y + edge.dy > 0;
    if (up || down) {
      int64_t side = static_cast<int64_t>(edge.dx) * y - static_cast<int64_t>(x) * edge.dy;
      if (side == 0) return kOnOutline;
      if (up && side < 0) --winding;
      if (down && side > 0) ++winding;
    } else if (y == 0) {
      if (x == 0) return kOnOutline;
      if (edge.dy == 0 && (x + edge.dx > 0) != (x > 0)) return kOnOutline;
    }
  }
  return winding;
}

bool POLY_VECT::segment_crosses(I2COORD p, I2COORD q) const {
  int64_t dx = p.x - q.x, dy = p.y - q.y;
  for (VectorEdge edge : edges()) {
    int64_t cross = dy * edge.dx - dx * edge.dy;
    if (cross == 0) continue;
    int64_t wx = p.x - edge.x, wy = p.y - edge.y;
    int64_t sign = cross > 0 ? 1 : -1;
    int64_t length = std::abs(cross);
    int64_t on_segment = sign * (wy * edge.dx - edge.dy * wx);
    int64_t on_edge = sign * (wx * dy - wy * dx);
    if (0 < on_segment && on_segment < length && 0 <= on_edge && on_edge <= length) return true;
  }
  return false;
}

void POLY_VECT::classify_probes(std::span<ENCLOSURE_PROBE> probes, PROBE_ROWS& rows) const {
  std::size_t edge_count = steps().size();
  if (probes.size() < kFewProbes || probes.size() * edge_count < 2 * static_cast<std::size_t>(box.height())) {
    for (ENCLOSURE_PROBE& probe : probes) probe.result = contains_point(probe.point);
    return;
  }
  rows.file(probes, box);
  for (VectorEdge edge : edges()) {
    // The start of each edge too: where the outline turns back, no edge covers the vertex's row.
    mark_on_outline(rows.row(edge.y), edge.x, edge.x);
    if (edge.dy == 0) mark_on_outline(rows.row(edge.y), edge.left(), edge.right());
    for (int y = edge.top(); y < edge.bottom(); ++y) {
      std::span<ENCLOSURE_PROBE> row = rows.row(y);
      if (row.empty()) continue;
      float x = static_cast<float>(y - edge.y) * static_cast<float>(edge.dx) / static_cast<float>(edge.dy) +
                static_cast<float>(edge.x);
      for (ENCLOSURE_PROBE& probe : row) {
        if (probe.point.x > x) break;
        if (probe.point.x == x) {
          probe.result = kOnOutline;
        } else if (probe.result != kOnOutline) {
          probe.result += edge.dy > 0 ? -1 : 1;
        }
      }
    }
  }
}

bool POLY_VECT::inside(const POLY_VECT& other) const {
  if (!other.box.contains(box)) return false;
  for (VectorEdge edge : edges()) {
    if (other.contains_point({edge.x, edge.y}) == 0) return false;
  }
  for (VectorEdge edge : edges()) {
    if (other.segment_crosses({edge.x, edge.y}, {edge.end_x(), edge.end_y()})) return false;
  }
  return true;
}

int POLY_VECT::overlaps(const POLY_VECT& other) const {
  if (!box.overlaps(other.box)) return 0;
  std::vector<EdgeLine> others;
  others.reserve(other.steps().size());
  for (VectorEdge edge : other.edges()) {
    if (edge.dx != 0) others.push_back(line_of(edge));
  }
  double area = 0;
  for (VectorEdge edge : edges()) {
    if (edge.dx == 0) continue;
    EdgeLine line = line_of(edge);
    for (const EdgeLine& other_line : others) area += area_above_both(line, other_line);
  }
  return round_half_away(area * 0.5);
}

int POLY_VECT::box_overlap_area(const I2BOX& other) const {
  if (!box.overlaps(other)) return 0;
  const EdgeLine top{other.left, other.right, -1, 0, static_cast<double>(other.top)};
  const EdgeLine bottom{other.left, other.right, 1, 0, static_cast<double>(other.bottom)};
  double area = 0;
  for (VectorEdge edge : edges()) {
    if (edge.dx == 0) continue;
    EdgeLine line = line_of(edge);
    area += area_above_both(line, top) + area_above_both(line, bottom);
  }
  return round_half_away(area * 0.5);
}

bool POLY_VECT::contains_box(const I2BOX& other) const {
  return box.contains(other) && box_overlap_area(other) == other.width() * other.height();
}

bool POLY_VECT::is_box_frame(I2COORD margin) const {
  int left = 0, top = 0, right = 0, bottom = 0;  // lengths along the sides of the box
  I2BOX bay;                                     // of the vertices since the outline left the sides
  for (const VectorEdge edge : edges()) {
    if (edge.right() <= box.left + margin.x) left += std::abs(edge.dy);
    if (edge.left() >= box.right - margin.x) right += std::abs(edge.dy);
    if (edge.bottom() <= box.top + margin.y) top += std::abs(edge.dx);
    if (edge.top() >= box.bottom - margin.y) bottom += std::abs(edge.dx);

    const bool is_inside = edge.x > box.left + margin.x && edge.x < box.right - margin.x &&
                           edge.y > box.top + margin.y && edge.y < box.bottom - margin.y;
    if (!is_inside) bay = {};
    if (is_inside) bay |= I2COORD(edge.x, edge.y);
    if (bay.width() > largest_bay * box.width() && bay.height() > largest_bay * box.height()) return false;
  }
  return std::min(left, right) > straight_side_share * box.height() &&
         std::min(top, bottom) > straight_side_share * box.width() &&
         left + top + right + bottom > straight_outline_share * 2 * (box.width() + box.height());
}

}  // namespace tevk
