#pragma once
// The members that baselines and letter heights are measured on, and what was set aside for that.
#include <memory>

namespace tevk {

class TEXT_LINE;
struct BK_LINE;
struct BlockingPage;

/// Builds the line's infos: pieces of one character are joined, wide members are cut into several, and what can't be
/// text of this line is set aside. Answers how many pieces wide members were cut into. `typical_height` is the
/// region's.
int make_line_baseboxes(BK_LINE& line, BlockingPage& page, int typical_height);

/// Gives groups that were set aside or held out back to their lines, or lines of their own, and cuts members that reach
/// into another line. What turns out as noise is dropped, and so are lines that end up empty.
void restore_underlines(BlockingPage& page);

// Two ways to part a line in two; null when it is one. The caller puts the new line into its region.
/// Cuts where the members beside a gap wider than `gap_limit` stand on different levels.
std::unique_ptr<TEXT_LINE> split_line_at_gap(BK_LINE& line, int gap_limit, int min_height);
/// Takes out the members that lie below the baseline.
std::unique_ptr<TEXT_LINE> split_low_members(BK_LINE& line, int min_height, int max_height);

}  // namespace tevk
