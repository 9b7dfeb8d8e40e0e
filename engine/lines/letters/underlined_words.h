#pragma once
#include <vector>

namespace tevk {

class CPage;
struct UL_HLINE;

/// Underlines a word as a whole or not at all, unless `keep_partly_underlined`, and fills gaps between the underlined
/// words of neighbouring lines.
void consolidate_underline_runs(CPage& page, std::vector<UL_HLINE>& lines, bool keep_partly_underlined);

}  // namespace tevk
