// Rows and columns of a page against the polygons on it.
#include <algorithm>

#include "engine/model/outlines/line_extents.h"
#include "engine/model/outlines/vector_outline.h"
#include "engine/params/model.h"

namespace tevk {
namespace {

int column_on_row(const VectorEdge& edge, int y) {
  return edge.x + static_cast<int>(static_cast<int64_t>(y - edge.y) * edge.dx / edge.dy);
}
int row_on_column(const VectorEdge& edge, int x) {
  return edge.y + static_cast<int>(static_cast<int64_t>(x - edge.x) * edge.dy / edge.dx);
}

/// Whether an edge goes from before a line to the line or past it, in either direction.
bool reaches(int from, int to, int line) { return (from < line && line <= to) || (to < line && line <= from); }

/// Lets a band's box take in where the edge begins, and where it crosses the first and the last row.
void take_in(const VectorEdge& edge, BandExtent& extent) {
  const RowBand& band = extent.band;
  const auto take = [&](int x) {
    if (x >= band.left) extent.box.left = std::min(extent.box.left, clamp_coordinate(x));
    if (x <= band.right) extent.box.right = std::max(extent.box.right, clamp_coordinate(x));
  };
  if (band.top <= edge.y && edge.y <= band.bottom) take(edge.x);
  if (reaches(edge.y, edge.end_y(), band.top)) take(column_on_row(edge, band.top));
  if (reaches(edge.y, edge.end_y(), band.bottom + 1)) take(column_on_row(edge, band.bottom));
}

/// Calls `visit(i, left, right)` with the columns that each edge spans on the row y1 + i.
template <class Visit>
void for_edge_rows(const POLY_VECT& outline, int y1, std::size_t row_count, Visit visit) {
  const int y2 = y1 + static_cast<int>(row_count);
  for (VectorEdge edge : outline.edges()) {
    for (int y = std::max(edge.top(), y1); y <= std::min(edge.bottom(), y2 - 1); ++y) {
      auto i = static_cast<std::size_t>(y - y1);
      if (edge.dy == 0) {
        visit(i, edge.left(), edge.right());
      } else {
        int x = static_cast<int>(edge.x + 0.5 + static_cast<double>(y - edge.y) * edge.dx / edge.dy);
        visit(i, x, x);
      }
    }
  }
}

/// The outermost row, seen from a box's top or bottom, of the edges that close the outline on that side.
int nearest_row(const POLY_VECT& outline, const I2BOX& frame, bool from_top) {
  int nearest = from_top ? frame.bottom : frame.top;
  for (VectorEdge edge : outline.edges()) {
    // Upper edges run to the left, lower ones to the right.
    int left = from_top ? edge.end_x() : edge.x;
    int right = from_top ? edge.x : edge.end_x();
    if (left >= frame.right || right <= frame.left) continue;
    int y = edge.end_y();
    if (from_top && y >= frame.top) nearest = std::min(nearest, y);
    if (!from_top && y <= frame.bottom) nearest = std::max(nearest, y);
  }
  return nearest;
}

}  // namespace

POLY_SCAN::POLY_SCAN(const POLY_VECT& outline, bool with_children, Axis lines) : lines_(lines) {
  add_edges(outline, outline.box);
  if (with_children) {
    for (const POLY_BASE* child : outline.children) {
      if (child->kind != POLYT_VECT && child->kind != POLYT_REGN) break;
      add_edges(static_cast<const POLY_VECT&>(*child), outline.box);
    }
  }
  std::ranges::sort(edges_, {}, &Crossing::first_row);
}

POLY_SCAN::POLY_SCAN(const POLY_VECT& outline, const I2BOX& rows) : lines_(Axis::horizontal) {
  add_edges(outline, rows);
  std::ranges::sort(edges_, {}, &Crossing::first_row);
}

void POLY_SCAN::add_edges(const POLY_VECT& outline, const I2BOX& limits) {
  const Axis down = cross_axis(lines_);
  const int top = std::max(low_side(outline.box, down), low_side(limits, down));
  const int bottom = std::min(high_side(outline.box, down), high_side(limits, down));
  for (VectorEdge edge : outline.edges()) {
    if (lines_ == Axis::vertical) edge = {edge.y, edge.x, edge.dy, edge.dx};
    const int first_row = std::max(edge.top(), top), end_row = std::min(edge.bottom(), bottom);
    if (first_row < end_row) edges_.push_back({first_row, end_row, edge});
  }
}

std::span<const int16_t> POLY_SCAN::row_spans(int y) {
  if (y < row_) {
    next_ = 0;
    open_.clear();
  }
  row_ = y;
  std::erase_if(open_, [y](const Crossing& crossing) { return crossing.end_row <= y; });
  for (; next_ < edges_.size() && edges_[next_].first_row <= y; ++next_) {
    if (edges_[next_].end_row > y) open_.push_back(edges_[next_]);
  }
  crossings_.clear();
  for (const auto& [first_row, end_row, edge] : open_) {
    // At the middle of the pixel row.
    const float x =
        (0.5f - static_cast<float>(edge.y - y)) * static_cast<float>(edge.dx) / static_cast<float>(edge.dy) +
        static_cast<float>(edge.x) + 0.5f;
    crossings_.push_back(static_cast<int16_t>(x));
  }
  std::ranges::sort(crossings_);
  return std::span(crossings_).first(crossings_.size() / 2 * 2);
}

void POLY_VECT::cross_range(I2COORD point, int& low, int& high) const {
  for (VectorEdge edge : edges()) {
    if (!reaches(edge.x, edge.end_x(), point.x)) continue;
    int y = row_on_column(edge, point.x);
    if (y < point.y) low = std::max(low, y + 1);
    if (y > point.y) high = std::min(high, y - 1);
  }
}

void POLY_VECT::trim_box_top(I2BOX& frame) const { frame.top = clamp_coordinate(nearest_row(*this, frame, true)); }
void POLY_VECT::trim_box_bottom(I2BOX& frame) const {
  frame.bottom = clamp_coordinate(nearest_row(*this, frame, false));
}

void POLY_VECT::left_profile(int y1, std::span<int> rows) const {
  for_edge_rows(*this, y1, rows.size(), [&](std::size_t i, int left, int) { rows[i] = std::min(rows[i], left); });
}
void POLY_VECT::right_profile(int y1, std::span<int> rows) const {
  for_edge_rows(*this, y1, rows.size(), [&](std::size_t i, int, int right) { rows[i] = std::max(rows[i], right); });
}

void POLY_VECT::line_extents(Axis lines, const I2BOX& around, std::span<OUTLINE_EXTENT> extents) const {
  const bool is_row = lines == Axis::horizontal;
  const int first = low_side(around, cross_axis(lines)), end = first + static_cast<int>(extents.size());
  find_extents(extents, low_side(around, lines), high_side(around, lines), [&](const auto& visit) {
    for (VectorEdge edge : edges()) {
      if (!is_row) edge = {edge.y, edge.x, edge.dy, edge.dx};
      const bool ink_begins = (edge.dy > 0) == (is_row == (area >= 1));
      for (int line = std::max(edge.top(), first); line < std::min(edge.bottom(), end); ++line)
        visit(extents[line - first], column_on_row(edge, line), ink_begins);
    }
  });
}

void POLY_VECT::subbox_tb_chop(std::span<BandExtent* const> extents) const {
  int tallest = 0;
  for (BandExtent* extent : extents) {
    const RowBand& band = extent->band;
    extent->box = {extent->box.left, band.top, extent->box.right, band.bottom};
    tallest = std::max(tallest, band.bottom - band.top);
  }
  // The first band that may reach an edge. It is near the last edge's: they hang together.
  auto first = extents.begin();
  for (VectorEdge edge : edges()) {
    const int top = edge.top() - tallest;
    while (first != extents.begin() && first[-1]->band.top >= top) --first;
    while (first != extents.end() && (*first)->band.top < top) ++first;
    for (auto at = first; at != extents.end() && (*at)->band.top <= edge.bottom(); ++at) take_in(edge, **at);
  }
  if (!polyvect_fix_subboxtbchop) return;
  // An edge beyond a limit offers nothing, though the outline covers the column there.
  for (BandExtent* extent : extents) {
    const auto& [y1, y2, xmin, xmax] = extent->band;
    if (box_overlap_area({xmin, y1, xmin + 1, y2}) != 0) extent->box.left = clamp_coordinate(xmin);
    if (box_overlap_area({xmax - 1, y1, xmax, y2}) != 0) extent->box.right = clamp_coordinate(xmax);
  }
}

}  // namespace tevk
