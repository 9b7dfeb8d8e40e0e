/*
 * Cuts the batch into runs of letters between line ends; the ends belong to no run, so empty lines
 * give none.
 */
#include "engine/fcon/groups/batch_lines.h"

namespace tevk {

std::vector<BATCH_LINE> lines_of(const GALLEY& galley) {
  std::vector<BATCH_LINE> lines;
  for (int i = 0; i < galley.batch_size; ++i) {
    if (galley.letters[i].is_line_end()) continue;
    const int first = i;
    while (i + 1 < galley.batch_size && !galley.letters[i + 1].is_line_end()) ++i;
    lines.push_back({first, i + 1});
  }
  return lines;
}

}  // namespace tevk
