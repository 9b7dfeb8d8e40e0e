#pragma once
// Two ways to part a line in two; null when it is one. The caller puts the new line into its region.
#include <memory>

namespace tevk {

class TEXT_LINE;
struct BK_LINE;

/// Cuts where the members beside a gap wider than `gap_limit` stand on different levels.
std::unique_ptr<TEXT_LINE> split_line_at_gap(BK_LINE& line, int gap_limit, int min_height);
/// Takes out the members that lie below the baseline. Asked only where `line_assignment_mode` is above 1.
std::unique_ptr<TEXT_LINE> split_low_members(BK_LINE& line, int min_height, int max_height);

}  // namespace tevk
