#pragma once
#include <vector>

namespace tevk {

class CPage;
struct UL_HLINE;

/// Draws zones, letters and lines over the page when `leader_window` is set.
void show_letters_and_lines(CPage& page, const std::vector<UL_HLINE>& lines, const char* title);

}  // namespace tevk
