#pragma once
// The steps by which groups are put into lines.
#include <optional>

#include "engine/blocking/block_records.h"
#include "engine/blocking/text_lines/line_column.h"

namespace tevk {

/// How far a line may reach for its text: along the line, and with its whole height.
struct LineReach {
  int along = 0;
  double height = 0;
};

/// Sets aside the groups that are much lower or higher than the text of their region.
void filter_clumps(const ISLIST<POLY_REGN>& regions);

/// Which groups a pass puts into lines.
enum class Assign {
  to_lines,     // those that clearly belong to a line that is there
  clear_cases,  // those as well that are the first of a new line
  all,          // also what could belong to several lines, or to none
};

struct AssignPass {
  POLY_REGN& region;
  Assign mode;
  LineReach reach;
};
struct BuiltLines {
  int new_lines = 0;
  double slope = 0;  // of the text, as far as the pass had to find it
};
/// Moves groups, ordered by `compare_groups`, to the region's lines. Those that no line takes stay in the list.
BuiltLines build_lines_from_groups(DLIST<CHAR_GROUP>& groups, const AssignPass& pass, std::optional<double> slope);

/// How surely a group belongs to a line.
enum class LineMatch { none, weak, clear, ambiguous };
struct LineChoice {
  LineMatch match = LineMatch::none;
  TEXT_LINE* line = nullptr;  // without a match the one that a new line goes in front of; null for the end of the list
};
/// A group as the lines see it: its rows are shifted to where the bands of the lines are told.
struct GroupPlace {
  I2BOX box;
  double top;
  double bottom;
};
/// Finds the group's line. Lines that prove to be one are merged on the way.
LineChoice classify_group(const GroupPlace& group, LineColumn& lines, const LineReach& reach);

struct Stretch {
  int from;
  int to;
};
/// Whether two lines are parts of one. `group` is what stands between or beside them.
bool lines_should_merge(const BK_LINE& a, const BK_LINE& b, Stretch group, const LineReach& reach);

/// Gives every region, and its lines, the slope of its lines; where these tell none, that of the page, which it
/// answers.
double estimate_skews(const ISLIST<POLY_REGN>& regions, std::optional<double> known_slope, double fallback);

/// Dissolves low lines without letters that lie in the space between other lines.
void remove_interloper_lines(const ISLIST<POLY_REGN>& regions);
/// Gives underscores that were taken for such lines back to their words.
void return_underscores(const ISLIST<POLY_REGN>& regions);

/// Frees a line of the region, which keeps its groups outside of lines.
void dissolve_line(TEXT_LINE& line, POLY_REGN& region);
/// Merges a line of the region into another one, and fits it anew once it has infos. The fit may split it again.
void merge_text_lines(TEXT_LINE& line, TEXT_LINE& gone, POLY_REGN& region, double max_height);

}  // namespace tevk
