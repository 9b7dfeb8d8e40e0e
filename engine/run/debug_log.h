#pragma once
// The debug log: numbered lines of one page image after the other, in the file that the parameter `debugLogFname`
// names. Without a name nothing is written.
#include <string_view>

namespace tevk {

/// Whether a file is named. Ask before the work of making a text that only the log wants.
bool debug_log_is_on();

/// Writes a line behind its number on the current page image. At most 1023 characters are kept.
[[gnu::format(printf, 1, 2)]] void debug_log_line(const char* format, ...);

/// Writes a text as it stands: no number, no line end.
void debug_log_append(std::string_view text);

/// Begins the file anew, under the name that the parameter has now.
void debug_log_reopen();

}  // namespace tevk
