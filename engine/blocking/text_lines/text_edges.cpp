/*
 * Goes down the grid of cells once for each kind of mark and strings the marks together into
 * lines. Open lines sit in slots by column; a mark joins the nearest one in its own or a
 * neighbouring column, or else may begin a new one. As long lines grow, a common slope is measured
 * and given to all lines, finished ones of earlier kinds included. Lines that find no more marks
 * are closed, and only long ones reach the result, where their ends are pruned and their length is
 * tested again.
 */
#include "engine/blocking/text_lines/text_edges.h"

#include <algorithm>
#include <cstdlib>

#include "engine/blocking/text_lines/line_finder.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kLongLine = 5;  // points

// In typical heights
constexpr double kLongRms = 0.25;
constexpr double kLongestBreak = 6;
constexpr double kNearLine = 0.5;
constexpr double kLeastRms = 0.0025;

constexpr double kNearPerPixel = 0.25;  // while the slope isn't known, for each pixel since the line's last point
constexpr int kInchesForSlope = 2;      // that long lines must have gone on between two measures of it
// Times the rms of the line itself, not in heights.
constexpr double kPrunedRms = 3;

constexpr SkewLineKind kTracedKinds[] = {SkewLineKind::left_edge, SkewLineKind::right_edge, SkewLineKind::gap};

class EdgeTracer {
 public:
  EdgeTracer(const LINE_FINDER& finder, SKEW_LINE_SET& lines)
      : finder_(finder), lines_(lines), height_(finder.typical_height) {}

  double run() {
    for (const SkewLineKind kind : kTracedKinds) trace(kind);
    return slope_;
  }

 private:
  struct Mark {
    int place;
    int width;
  };
  static Mark mark_of(const FINDER_CELL& cell, SkewLineKind kind) {
    switch (kind) {
      case SkewLineKind::left_edge:
        return {cell.left_edge, cell.left_gap};
      case SkewLineKind::right_edge:
        return {cell.right_edge, cell.right_gap};
      default:
        return {cell.gap_centre, cell.gap_width};
    }
  }
  const FINDER_CELL& cell(int column, int row) const {
    return finder_.cells[static_cast<std::size_t>(row) * finder_.columns + column];
  }

  void trace(SkewLineKind kind) {
    open_.clear();
    open_.resize(finder_.columns);
    slope_ = 0;
    slope_is_known_ = false;
    traced_ = 0;
    for (int row = 0; row < finder_.rows; ++row) {
      for (int column = 0; column < finder_.columns; ++column) add_mark(kind, column, row);
      // Lines are closed only after the whole row is placed, because a mark from the next column
      // may still carry a line on.
      for (int column = 0; column < finder_.columns; ++column) close_ended(kind, column, row);
    }
    for (std::unique_ptr<SKEW_LINE>& line : open_) close(kind, line);
    for (std::unique_ptr<SKEW_LINE>& line : lines_[kind]) prune(kind, *line);
    // Pruning and later changes of slope can leave a line that was long when it was closed too
    // short or too crooked.
    std::erase_if(lines_[kind], [this](const auto& line) { return !skew_line_is_long(*line, kLongRms * height_); });
  }

  void add_mark(SkewLineKind kind, int column, int row) {
    const Mark mark = mark_of(cell(column, row), kind);
    if (mark.place < 0) return;
    const int y = finder_.box.top + kFinderCell * row;
    int slot = nearest_slot(column, mark.place, y);
    if (slot >= 0) {
      const double distance = skew_line_distance(*open_[slot], mark.place, y);
      // With the slope unknown, the limit widens with the gap: 40 pixels below the line's end
      // allow 10 to the side. A line that took a point from this row ends below y, so its limit is
      // negative and no second mark is near enough.
      const double limit = slope_is_known_ ? kNearLine * height_ : kNearPerPixel * (y - open_[slot]->end);
      if (distance > limit) {
        // A mark that is too far off may begin a line only if its own slot is free and the nearest
        // line is at least a cell away. Otherwise it is dropped, so that no open line is
        // overwritten.
        if (slot == column || distance < kFinderCell || open_[column]) return;
        slot = -1;
      }
    }
    if (slot < 0) {
      // This slot is empty here: either the search found no line in it, or the test above has
      // checked it.
      slot = column;
      open_[slot] = std::make_unique<SKEW_LINE>();
      open_[slot]->kind = kind;
      open_[slot]->slope = slope_;
    }
    add_point(kind, *open_[slot], {mark.place, y, row, mark.width});
    // The line moves to the column of its newest mark if that is free. So a slanting edge stays
    // within reach of the search, which looks just one column to each side.
    if (slot != column && !open_[column]) open_[column] = std::move(open_[slot]);
  }

  /// Of the lines in a column of cells and beside it; -1 for none.
  int nearest_slot(int column, int x, int y) const {
    int nearest = -1;
    double least = 0;
    // The mark's own column comes first and wins when distances are equal.
    for (const int slot : {column, column - 1, column + 1}) {
      if (slot < 0 || slot >= finder_.columns || !open_[slot]) continue;
      const double distance = skew_line_distance(*open_[slot], x, y);
      if (nearest >= 0 && distance >= least) continue;
      nearest = slot;
      least = distance;
    }
    return nearest;
  }

  void add_point(SkewLineKind kind, SKEW_LINE& line, const SKEW_POINT& point) {
    // This must come before the point is added, which moves the line's end. A line counts with its
    // whole length on reaching five points, and afterwards with the distance from its end to each
    // mark offered.
    if (line.point_count >= kLongLine) traced_ += point.y - line.end;
    if (skew_line_add_edge_point(line, point) && line.point_count == kLongLine) traced_ += line.end - line.start;
    // At a resolution of 300 the slope is measured once more than 600 pixels have been gathered.
    // For gaps it is measured once at most, for edges again and again.
    if (traced_ <= kInchesForSlope * finder_.resolution || (kind == SkewLineKind::gap && slope_is_known_)) return;
    slope_ = common_slope();
    slope_is_known_ = true;
    traced_ = 0;
  }

  template <class Visit>
  void for_lines(const Visit& visit) {
    for (std::unique_ptr<SKEW_LINE>& line : open_) {
      if (line) visit(*line);
    }
    for (const SkewLineKind kind : kTracedKinds) {
      for (std::unique_ptr<SKEW_LINE>& line : lines_[kind]) visit(*line);
    }
  }

  /// The mean slope of the long lines, by length and straightness. All lines get it.
  double common_slope() {
    double slopes = 0, weights = 0;
    for_lines([&](SKEW_LINE& line) {
      if (line.point_count < kLongLine) return;
      skew_line_refit(line);
      // A line of 400 pixels with 10 points and an rms of 1 weighs 4000. The lower bound keeps a
      // perfectly straight line from dividing by zero.
      const double weight =
          static_cast<double>(line.end - line.start) * line.point_count / std::max(line.rms, kLeastRms * height_);
      slopes += weight * line.slope;
      weights += weight;
    });
    const double slope = weights > 0 ? slopes / weights : 0;
    // The refit above left each long line with a slope of its own; this replaces it, and later
    // marks are measured along the shared direction.
    for_lines([slope](SKEW_LINE& line) { skew_line_set_slope(line, slope); });
    return slope;
  }

  void close_ended(SkewLineKind kind, int column, int row) {
    std::unique_ptr<SKEW_LINE>& line = open_[column];
    if (!line) return;
    line->cont_count += mark_of(cell(column, row), kind).place == kTextGoesOn;
    const int y = finder_.box.top + kFinderCell * row;
    // Each cell where text goes on shortens the wait by one height. At height 20, a line that ends
    // at 100 is closed beyond 220, or beyond 180 after two such cells.
    if (y > line->end + kLongestBreak * height_ - line->cont_count * height_) close(kind, line);
  }

  void close(SkewLineKind kind, std::unique_ptr<SKEW_LINE>& line) {
    if (line && skew_line_is_long(*line, kLongRms * height_)) lines_[kind].push_back(std::move(line));
    line.reset();
  }

  /// Drops points at both ends that lie off the line or are parted from it by text.
  void prune(SkewLineKind kind, SKEW_LINE& line) const {
    // The points are reversed after each round, so one loop serves both ends and the second
    // reversal restores their order.
    for (int end = 0; end < 2; ++end) {
      const std::vector<SKEW_POINT>& points = line.points;
      std::size_t dropped = 0;
      int good = 0;
      // Two good points in a row end the search, and all up to the last bad one go: off, good,
      // off, good, good drops three. The final point is not tested, so at least one stays.
      for (std::size_t i = 0; i + 1 < points.size() && good < 2; ++i) {
        const bool is_off = skew_line_distance(line, points[i].x, points[i].y) > kPrunedRms * line.rms;
        good = is_off || text_goes_on(kind, points[i], points[i + 1]) ? 0 : good + 1;
        if (good == 0) dropped = i + 1;
      }
      line.points.erase(line.points.begin(), line.points.begin() + static_cast<std::ptrdiff_t>(dropped));
      std::ranges::reverse(line.points);
    }
    skew_line_refit_points(line);
  }

  bool text_goes_on(SkewLineKind kind, const SKEW_POINT& from, const SKEW_POINT& to) const {
    const int step = from.index < to.index ? 1 : -1, rows = std::abs(to.index - from.index);
    for (int i = 0; i <= rows; ++i) {
      // The column changes halfway: from row 10 to 14, rows 10 and 11 are looked up at the first
      // point's x, the rest at the second's.
      const int column = finder_.column_of(2 * i < rows ? from.x : to.x);
      if (mark_of(cell(column, from.index + i * step), kind).place == kTextGoesOn) return true;
    }
    return false;
  }

  const LINE_FINDER& finder_;
  SKEW_LINE_SET& lines_;
  const double height_;
  SkewLines open_;  // by the column of cells that each runs through
  double slope_ = 0;
  bool slope_is_known_ = false;
  int traced_ = 0;  // pixels that long lines went on since the slope was measured
};

}  // namespace

double trace_text_edges(const LINE_FINDER& finder, SKEW_LINE_SET& lines) { return EdgeTracer(finder, lines).run(); }

}  // namespace tevk
