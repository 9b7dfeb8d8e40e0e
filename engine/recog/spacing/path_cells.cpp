/*
 * Flattens the chosen words into one list of cells in path order, so that neighbours can be
 * compared across word borders; the cells refer to the region's own results, choices and words and
 * must not outlive them.
 */
#include "engine/recog/spacing/path_cells.h"

#include <utility>

#include "engine/model/regions/region.h"
#include "host/text/characters.h"

namespace tevk {

bool PathCell::is_single_digit() const { return choice.code_count == 1 && ChrUIsDigit(code()); }

std::vector<PathCell> path_cells(const POLY_REGN& region) {
  std::vector<PathCell> cells;
  int word_index = 0;
  for (const auto& [word, reading] : region.word_positions) {
    bool begins_part = false;
    int entry = 0;
    for (const auto& [result, choice] : reading->entries) {
      if (!result || !choice || !result->first_group) {
        // For entries a, bar, b, the bar yields no cell, but b gets entry 2 and `begins_part`.
        begins_part |= choice && choice->codes[0] == u'|';
      } else if (result->first_group->space_kind == BreakKind::none) {
        cells.push_back({*result, *choice, *word, word_index, entry, std::exchange(begins_part, false)});
      }
      ++entry;
    }
    ++word_index;
  }
  return cells;
}

bool ends_line(const PathCell& cell) {
  const CHAR_GROUP* end = cell.result.end_group;
  return !end || (end->space_kind != BreakKind::none && end->flags.has(GroupFlag::line_end));
}

}  // namespace tevk
