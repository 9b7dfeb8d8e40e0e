#include "tools/tevk/progress_line.h"

#include <termios.h>
#include <unistd.h>

#include <cstdio>

namespace tevk {
namespace {

std::string shown;

/// A pager takes keys one by one.
bool is_terminal_free() {
  termios state{};
  return tcgetattr(STDERR_FILENO, &state) == 0 && (state.c_lflag & ICANON) != 0;
}

}  // namespace

void show_progress(const std::string& line) {
  if (line == shown || !is_terminal_free()) return;
  std::fprintf(stderr, "\r\033[?7l%s\033[K\033[?7h", line.c_str());  // what is too long ends with the terminal's line
  shown = line;
}

void clear_progress() {
  if (!shown.empty()) std::fputs("\r\033[K", stderr);
  shown.clear();
}

}  // namespace tevk
