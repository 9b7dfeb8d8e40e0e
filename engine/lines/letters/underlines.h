#pragma once
#include <vector>

namespace tevk {

class CPage;
struct UL_HLINE;

/// Underlines the letters that have a line below them.
void find_underlines(CPage& page, std::vector<UL_HLINE>& lines);

}  // namespace tevk
