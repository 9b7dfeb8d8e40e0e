#pragma once
#include <string>

namespace tevk {

/// Tells on a terminal how far the program is, in one line that the next one replaces. Elsewhere, and while a pager has
/// the screen, it is silent.
void show_progress(const std::string& line);
/// Makes room for output.
void clear_progress();

}  // namespace tevk
