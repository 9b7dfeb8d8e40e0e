/*
 * Fits straight lines to points and keeps the sums behind each fit in step with the point list.
 * Rows collect their points first and are fitted afterwards, with y as a function of x. The other
 * lines take points one at a time with the axes swapped, so that upright lines have small slopes.
 * While points come in, their slope stays as it was set and only intercept and rms follow; the
 * refit takes over the slope that the points themselves show.
 */
#include "engine/blocking/text_lines/skew_lines.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "engine/blocking/text_lines/line_finder.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kLongestJump = 4;   // cells to the point after the next one, at the ends of a row
constexpr int kFewestPoints = 5;  // of a long line
constexpr double kContinued = 0.25;

/// Rows of the line's points up to the place where one of this index goes, searched from the end.
std::vector<SKEW_POINT>::iterator place_after(std::vector<SKEW_POINT>& points, int index) {
  // A point whose index is there already goes behind its equals, so these keep their order of
  // arrival.
  auto at = points.end();
  while (at != points.begin() && std::prev(at)->index > index) --at;
  return at;
}

void fit_rows(SKEW_LINE& line) {
  line.fit.clear();
  for (const SKEW_POINT& point : line.points) line.fit.add(point.x, point.y);
}

void set_row_slope(SKEW_LINE& line, double slope) {
  double sizes = 0;
  for (const SKEW_POINT& point : line.points) sizes += point.size;
  line.slope = slope;
  line.intercept = line.fit.c(slope);
  line.mean_size = sizes / std::max(line.fit.count(), 1);
}

}  // namespace

void skew_line_add_row_point(SKEW_LINE& line, SKEW_POINT point, int spacing) {
  point.size = std::max(point.size, 2);
  line.points.insert(place_after(line.points, point.index), point);
  // Without a positive spacing only the point is kept; sum and count must grow together for the
  // mean taken when the ends are trimmed.
  if (spacing <= 0) return;
  line.spacing += spacing;
  ++line.spacing_count;
}

void skew_line_fit(SKEW_LINE& line) {
  fit_rows(line);
  set_row_slope(line, line.fit.m());
}

void skew_line_fit_with_slope(SKEW_LINE& line, double slope) {
  fit_rows(line);
  set_row_slope(line, slope);
}

bool skew_line_trim_ends(SKEW_LINE& line) {
  // The sum becomes a mean here, and the count of 1 lets a second call leave it alone.
  if (line.spacing_count > 1) {
    line.spacing /= line.spacing_count;
    line.spacing_count = 1;
  }
  std::vector<SKEW_POINT>& points = line.points;
  if (points.size() < 3) return false;
  line.start = points.front().x;
  // The test spans two steps, so a pair of stray points can't hold an end. With indexes 0, 6, 7, 8
  // the first goes, since 7 - 0 is above 4, and 8 - 6 then ends the loop.
  while (points[2].index - points[0].index > kLongestJump) {
    points.erase(points.begin());
    if (points.size() < 3) return false;
  }
  line.end = points.back().x + kFinderCell;
  while (points.back().index - points[points.size() - 3].index > kLongestJump) {
    points.pop_back();
    if (points.size() < 3) return false;
  }
  return true;
}

bool skew_line_add_edge_point(SKEW_LINE& line, const SKEW_POINT& point) {
  const auto place = place_after(line.points, point.index);
  if (place != line.points.begin()) {
    SKEW_POINT& last = *std::prev(place);
    // A point in the same row of cells as the last one, or in the next, is refused at first. Once
    // one was refused, the next offer from another row goes in: after row 10, row 11 is refused
    // and row 12 is taken.
    if (last.index >= point.index - 1 && !(line.rejected && last.index != point.index)) {
      line.rejected = true;
      if (line.point_count <= 1) return false;
      // The exchange is tried on a copy of the fit, so the line is unchanged unless the new point
      // makes it straighter.
      LINLSQ fit = line.fit;
      fit.remove(last.y, last.x);
      fit.add(point.y, point.x);
      const double intercept = fit.c(line.slope), rms = fit.rms(line.slope, intercept);
      if (line.rms <= rms) return false;
      last = point;
      line.fit = fit;
      line.intercept = intercept;
      line.rms = rms;
      line.start = std::min(line.start, point.y);
      line.end = std::max(line.end, point.y + kFinderCell);
      return false;
    }
  }
  line.points.insert(place, point);
  if (++line.point_count == 1) {
    line.slope = 0;
    line.intercept = point.x;
    line.start = point.y;
    line.end = point.y + kFinderCell;
  } else {
    line.start = std::min(line.start, point.y);
    line.end = std::max(line.end, point.y + kFinderCell);
  }
  line.fit.add(point.y, point.x);
  if (line.point_count > 1) line.intercept = line.fit.c(line.slope);
  line.rms = line.fit.rms(line.slope, line.intercept);
  // Cells passed since the last point count for good only now that the line has gone on beyond
  // them.
  line.cont_total += line.cont_count;
  line.cont_count = 0;
  line.rejected = false;
  return true;
}

void skew_line_refit(SKEW_LINE& line) { skew_line_set_slope(line, line.fit.m()); }

void skew_line_set_slope(SKEW_LINE& line, double slope) {
  line.slope = slope;
  line.intercept = line.fit.c(slope);
  line.rms = line.fit.rms(slope, line.intercept);
}

void skew_line_refit_points(SKEW_LINE& line) {
  line.fit.clear();
  // These start values leave a line without points with an empty range.
  line.start = INT_MAX;
  line.end = INT_MIN + 1;
  for (const SKEW_POINT& point : line.points) {
    line.fit.add(point.y, point.x);
    line.start = std::min(line.start, point.y);
    line.end = std::max(line.end, point.y + kFinderCell);
  }
  line.point_count = static_cast<int>(line.points.size());
  skew_line_set_slope(line, line.slope);
}

bool skew_line_is_long(const SKEW_LINE& line, double rms_limit) {
  // Cells where text runs on must stay below a quarter of the points: 20 points bear 4 such cells,
  // but not 5.
  return line.rms < rms_limit && line.point_count >= kFewestPoints &&
         dblmuldbl(line.point_count, kContinued) > static_cast<float>(line.cont_total);
}

std::unique_ptr<SKEW_LINE> skew_line_split_at(SKEW_LINE& line, int y) {
  auto lower = std::make_unique<SKEW_LINE>();
  lower->kind = line.kind;
  lower->slope = line.slope;
  for (const SKEW_POINT& point : line.points) {
    if (point.y >= y) lower->points.push_back(point);
  }
  std::erase_if(line.points, [y](const SKEW_POINT& point) { return point.y >= y; });
  // Refitting derives the end from the points, so the old one is kept beforehand and given to the
  // lower part.
  const int end = line.end;
  skew_line_refit_points(line);
  skew_line_refit_points(*lower);
  lower->end = end;
  return lower;
}

// The distance is taken along x, not square to the line, and doesn't suit rows, whose axes are the
// other way round.
double skew_line_distance(const SKEW_LINE& line, int x, int y) { return std::abs(y * line.slope + line.intercept - x); }

void sort_by_intercept(SkewLines& lines) {
  std::ranges::stable_sort(lines, {}, [](const std::unique_ptr<SKEW_LINE>& line) { return line->intercept; });
}

}  // namespace tevk
