#pragma once

namespace tevk {

struct BK_LINE;
struct BlockingPage;

/// Builds the line's infos: pieces of one character are joined, wide members are cut into several, and what can't be
/// text of this line is set aside. Answers how many pieces wide members were cut into. `typical_height` is the
/// region's.
int make_line_baseboxes(BK_LINE& line, BlockingPage& page, int typical_height);

}  // namespace tevk
