#pragma once
#include <vector>

namespace tevk {

class CPage;
struct UL_HLINE;

/// Puts leaders where lines run away from the end of text or towards the start of a word.
void find_line_leaders(CPage& page, std::vector<UL_HLINE>& lines);

}  // namespace tevk
