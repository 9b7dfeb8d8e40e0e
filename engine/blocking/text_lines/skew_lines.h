#pragma once
// Straight lines fitted to marks on the page: rows of dots, common edges of text, gaps between columns, vertical rules.
#include <array>
#include <memory>
#include <vector>

#include "host/base/statistics.h"

namespace tevk {

enum class SkewLineKind { row, left_edge, right_edge, gap, vertical_rule };

struct SKEW_POINT {
  int x = 0;
  int y = 0;
  int index = 0;  // cell column of a row's point, cell row of the others
  int size = 0;   // height of the run, or width of the gap
};

/// A row is y = slope * x + intercept; every other line is x = slope * y + intercept.
struct SKEW_LINE {
  SkewLineKind kind = SkewLineKind::row;
  double slope = 0;
  double intercept = 0;
  double rms = 0;
  int start = 0;  // along the line
  int end = 0;
  std::vector<SKEW_POINT> points;  // ordered by index
  LINLSQ fit;                      // of the points, along the line first

  // Rows
  double ref_y = 0;      // where it was begun, less the page's drift up to there
  double mean_size = 0;  // of its runs
  int spacing = 0;       // between its dots, as a sum until the ends are trimmed
  int spacing_count = 0;
  bool verified = false;

  // Others
  int point_count = 0;   // in the fit
  int cont_count = 0;    // cells without an edge since the last point
  int cont_total = 0;    // and between all points
  bool rejected = true;  // the last point offered was refused
};
using SkewLines = std::vector<std::unique_ptr<SKEW_LINE>>;

/// What the page's line pass finds for the line assignment.
class SKEW_LINE_SET {
 public:
  SkewLines& operator[](SkewLineKind kind) { return lines_[static_cast<int>(kind)]; }

 private:
  std::array<SkewLines, 5> lines_;
};

// Rows.
void skew_line_add_row_point(SKEW_LINE& line, SKEW_POINT point, int spacing);
void skew_line_fit(SKEW_LINE& line);
void skew_line_fit_with_slope(SKEW_LINE& line, double slope);
/// Drops loose points at both ends; false when fewer than three are left.
bool skew_line_trim_ends(SKEW_LINE& line);

// Others.
/// False when the point was refused; it may still have taken the place of the last one.
bool skew_line_add_edge_point(SKEW_LINE& line, const SKEW_POINT& point);
void skew_line_refit(SKEW_LINE& line);
void skew_line_set_slope(SKEW_LINE& line, double slope);
/// Fits the points anew without changing the slope.
void skew_line_refit_points(SKEW_LINE& line);
bool skew_line_is_long(const SKEW_LINE& line, double rms_limit);
/// The new line has the points from y on.
std::unique_ptr<SKEW_LINE> skew_line_split_at(SKEW_LINE& line, int y);
double skew_line_distance(const SKEW_LINE& line, int x, int y);
void sort_by_intercept(SkewLines& lines);

}  // namespace tevk
