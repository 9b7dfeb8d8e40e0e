#include "engine/regions/outlines/text_polygon.h"

#include <algorithm>
#include <climits>
#include <optional>

#include "engine/model/regions/region.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/outlines/line_edges.h"
#include "engine/regions/splits/row_spans.h"

namespace tevk {
namespace {

constexpr int kLeastStepHeight = 10;  // what is lower doesn't step in

/// Draws an outline along rows and columns.
class Pen {
 public:
  explicit Pen(I2COORD start) : start_(start), at_(start) {}

  int x() const { return at_.x; }
  /// Goes along the column first.
  void go_to(int x, int y) {
    steps_.push_back({0, y - at_.y});
    steps_.push_back({x - at_.x, 0});
    at_ = {x, y};
  }
  void close(POLY_REGN& region) {
    go_to(start_.x, start_.y);
    region.set_steps(start_, steps_);
  }

 private:
  I2COORD start_;
  I2COORD at_;
  std::vector<I2COORD> steps_;
};

/// One side of a region's lines, walked as the outline runs: the left one downwards, the right one upwards. On the
/// right all coordinates count negative, so that one rule holds for both sides.
class LineSide {
 public:
  enum Which { left = 1, right = -1 };
  LineSide(const DLIST<TEXT_LINE>& lines, Which side) : lines_(lines), side_(side) {}

  Which which() const { return side_; }
  TEXT_LINE* first() const { return side_ == left ? lines_.front() : lines_.back(); }
  TEXT_LINE* after(const TEXT_LINE& line) const {
    return side_ == left ? lines_.next_of(&line) : lines_.previous_of(&line);
  }
  /// The last line whose edge is aligned with this one's.
  const TEXT_LINE& run_end(const TEXT_LINE& line) const {
    return side_ == left ? *line.left_group_end : *line.right_group_end;
  }

  int edge(const TEXT_LINE& line) const { return side_ == left ? line.aligned_left : -line.aligned_right; }
  int start_row(const TEXT_LINE& line) const { return side_ == left ? line.box.top : -line.box.bottom; }
  int end_row(const TEXT_LINE& line) const { return side_ == left ? line.box.bottom : -line.box.top; }
  int first_row() const {
    int row = INT_MAX;
    for (const TEXT_LINE* line : lines_) row = std::min(row, start_row(*line));
    return row;
  }
  int last_row() const {
    int row = INT_MIN;
    for (const TEXT_LINE* line : lines_) row = std::max(row, end_row(*line));
    return row;
  }

  void set_edge(TEXT_LINE& line, int edge) const {
    (side_ == left ? line.aligned_left : line.aligned_right) = static_cast<int16_t>(side_ * edge);
  }
  /// Turns a coordinate of the side into one of the page, or back.
  int on_page(int coordinate) const { return side_ * coordinate; }

 private:
  const DLIST<TEXT_LINE>& lines_;
  Which side_;
};

/// An upright piece of the outline, and where to cut the region should the right side cross the left one there.
struct SidePiece {
  int x;
  int from;
  int to;
  LineStretch cut{};
};

std::vector<SidePiece> pieces_of(const LineSide& side) {
  std::vector<SidePiece> pieces;
  const TEXT_LINE* previous = nullptr;
  const TEXT_LINE* run = &side.run_end(*side.first());
  const int least_end = side.which() == LineSide::left ? side.end_row(*run) : INT_MIN;
  int x = side.edge(*side.first()), row = side.first_row();
  while (true) {
    // Runs beside the current one that don't reach out of it are passed over.
    const TEXT_LINE* last = run;
    const TEXT_LINE* next = side.after(*run);
    while (next && side.edge(*next) >= side.edge(*run) && side.end_row(side.run_end(*next)) <= side.end_row(*run)) {
      last = &side.run_end(*next);
      next = side.after(*last);
    }
    int end = side.last_row();
    if (next) {
      const bool steps_out = side.edge(*next) < side.edge(*run);
      end = steps_out ? side.start_row(*next) : std::max(least_end, side.end_row(*run));
    }
    SidePiece piece{side.on_page(x), side.on_page(row), side.on_page(end)};
    if (next || last != run) {
      piece.cut = {next ? next : last, run};
    } else if (previous) {
      piece.cut = {run, previous};
    }
    pieces.push_back(piece);
    if (!next) return pieces;
    x = side.edge(*next);
    row = end;
    previous = run;
    run = &side.run_end(*next);
  }
}

void outline_from_spans(POLY_REGN& region, std::vector<RowSpan>& spans) {
  Pen pen({spans.front().left, spans.front().top});
  for (std::size_t i = 1; i < spans.size(); ++i) {
    RowSpan& span = spans[i];
    const bool is_thin = span.height() < kLeastStepHeight && i + 1 < spans.size();
    if (is_thin) span.left = std::min(span.left, pen.x());
    pen.go_to(span.left, span.top);
  }
  for (std::size_t i = spans.size(); i-- > 0;) {
    RowSpan& span = spans[i];
    const bool is_thin = span.height() < kLeastStepHeight && i > 0;
    if (is_thin) span.right = std::max(span.right, pen.x());
    pen.go_to(span.right, span.bottom);
  }
  pen.close(region);
}

/// Sets the outline. Where its sides cross it stays as it was, and the answer tells where to cut the region.
std::optional<LineStretch> draw_outline(POLY_REGN& region) {
  align_line_edges(region);
  RowSpans rows;
  for (const SidePiece& piece : pieces_of({region.text_lines, LineSide::left})) {
    rows.widen(piece.from, piece.to, piece.x);
  }
  for (const SidePiece& piece : pieces_of({region.text_lines, LineSide::right})) {
    if (!rows.widen_right(piece.from, piece.to, piece.x)) return piece.cut;
  }
  outline_from_spans(region, rows.all());
  return std::nullopt;
}

void draw_stairs(const LineSide& side, Pen& pen) {
  TEXT_LINE* line = side.first();
  int edge = side.edge(*line), row = side.start_row(*line);
  while ((line = side.after(*line))) {
    if (side.edge(*line) == edge || side.start_row(*line) <= row) {
      row = side.start_row(*line);
      continue;
    }
    const TEXT_LINE* next = side.after(*line);
    const bool leads_in = side.edge(*line) > edge && next && side.edge(*next) > side.edge(*line);
    if (leads_in && line->box.height() < kLeastStepHeight) {
      side.set_edge(*line, side.edge(*next));
      continue;
    }
    edge = side.edge(*line);
    row = side.start_row(*line);
    pen.go_to(side.on_page(edge), side.on_page(row));
  }
}

/// The line above which the region may be cut at an inner edge of its outline; null for none.
const TEXT_LINE* line_below_inner_edge(const POLY_REGN& region, int y) {
  if (y == region.box.top || y == region.box.bottom) return nullptr;
  for (const TEXT_LINE* line : region.text_lines) {
    if (line->box.bottom > y) return line == region.text_lines.front() ? nullptr : line;
  }
  return nullptr;
}

POLY_REGN* split_at_inner_edge(POLY_REGN& region, double skew) {
  if (region.step_count == 4) return nullptr;
  for (VectorEdge edge : region.edges()) {
    const TEXT_LINE* lower = edge.dy == 0 ? line_below_inner_edge(region, edge.y) : nullptr;
    if (!lower) continue;
    const TEXT_LINE* upper = region.text_lines.previous_of(lower);
    if (POLY_REGN* split_off = split_region_at_widest_gap(region, {upper, lower}, skew)) return split_off;
  }
  return nullptr;
}

}  // namespace

std::vector<POLY_REGN*> polygon_from_lines(POLY_REGN& region, double skew) {
  std::vector<POLY_REGN*> split_off;
  std::vector<POLY_REGN*> open;
  if (!region.text_lines.empty()) open.push_back(&region);
  while (!open.empty()) {
    POLY_REGN* lower = open.back();
    open.pop_back();
    const std::optional<LineStretch> cut = draw_outline(*lower);
    if (!cut || !cut->first) continue;
    POLY_REGN* upper = split_region_at_widest_gap(*lower, *cut, skew);
    if (!upper) continue;
    split_off.push_back(upper);
    open.insert(open.end(), {lower, upper});
  }
  return split_off;
}

void staircase_from_lines(POLY_REGN& region) {
  if (region.text_lines.empty()) return;
  align_line_edges(region);
  const TEXT_LINE &first = *region.text_lines.front(), &last = *region.text_lines.back();
  Pen pen({first.aligned_left, first.box.top});
  draw_stairs({region.text_lines, LineSide::left}, pen);
  pen.go_to(last.aligned_right, last.box.bottom);
  draw_stairs({region.text_lines, LineSide::right}, pen);
  pen.close(region);
}

std::vector<POLY_REGN*> split_at_inner_edges(POLY_REGN& region, double skew) {
  std::vector<POLY_REGN*> pieces{&region};
  for (std::size_t i = 0; i < pieces.size();) {
    POLY_REGN* split_off = split_at_inner_edge(*pieces[i], skew);
    if (!split_off) {
      ++i;
      continue;
    }
    pieces.push_back(split_off);
    for (POLY_REGN* piece : {pieces[i], split_off}) {
      const std::vector<POLY_REGN*> more = polygon_from_lines(*piece, skew);
      pieces.insert(pieces.end(), more.begin(), more.end());
    }
  }
  std::ranges::stable_sort(pieces, {}, [](const POLY_REGN* piece) { return piece->box.top; });
  return pieces;
}

}  // namespace tevk
