#include "engine/fcon/groups/batch_lines.h"

namespace tevk {

std::vector<BATCH_LINE> lines_of(const GALLEY& galley) {
  std::vector<BATCH_LINE> lines;
  bool begins_zone = true;
  for (int i = 0; i < galley.batch_size; ++i) {
    if (galley.letters[i].is_line_end()) {
      // One that ends a zone closes words and lines.
      begins_zone |= galley.letters[i].status.has(LetterStatus::line_end);
      continue;
    }
    const int first = i;
    while (i + 1 < galley.batch_size && !galley.letters[i + 1].is_line_end()) ++i;
    lines.push_back({first, i + 1, begins_zone});
    begins_zone = false;
  }
  return lines;
}

}  // namespace tevk
