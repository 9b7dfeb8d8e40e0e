/*
 * Finds runs of characters that each stand alone between spaces, as in letter-spaced print, and
 * judges their gaps anew. The letter gap comes from the run itself and goes to `test_space`, which
 * makes the edits.
 */
#include "engine/recog/spacing/spaced_letters.h"

#include <algorithm>

#include "engine/model/regions/region.h"
#include "engine/recog/spacing/letter_spacing.h"
#include "engine/recog/spacing/space_tests.h"
#include "host/base/histogram.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

bool ends_run(const PathCell& cell) {
  const CHAR_GROUP* space = SPACE_EDITS::space_behind(cell.result);
  return !space || space->flags.has_any(Flags(GroupFlag::line_end) | GroupFlag::line_end_in_row);
}

/// Of the letters that stand alone from the first one on: each but the last has a space behind it.
std::size_t run_length(std::span<const PathCell> cells) {
  std::size_t length = 0;
  while (length < cells.size() && !ends_run(cells[length])) ++length;
  // In "a b c" at the end of a line the loop counts a and b, and c is added for the space behind
  // it. In "a b cd" the c isn't added.
  const bool last_stands_alone = length > 0 && length < cells.size() && SPACE_EDITS::space_behind(cells[length].result);
  return last_stands_alone ? length + 1 : length;
}

void check_run(std::span<const PathCell> run, SPACE_EDITS& edits) {
  const auto is_letter = [](const PathCell& cell) { return ChrUIsAlpha(cell.code()); };
  if (std::ranges::count_if(run, is_letter) < spacing_min_letter_run) return;
  const auto gap_behind = [&run](std::size_t i) { return run[i + 1].result.box.left - run[i].result.box.right; };
  int widest = 0;
  for (std::size_t i = 0; i + 1 < run.size(); ++i) widest = std::max(widest, gap_behind(i));
  HISTOGRAM gaps(0, widest);
  for (std::size_t i = 0; i + 1 < run.size(); ++i) gaps.add(gap_behind(i));
  // Of gaps 10, 10, 11 and 30 the lower quartile is about 10, so a few word gaps don't raise it.
  const auto usual_gap = static_cast<float>(gaps.fractile(0.25));
  for (std::size_t i = 0; i + 1 < run.size(); ++i) test_space(run[i], run[i + 1], 0, edits, usual_gap);
}

}  // namespace

void check_letter_spaced_line(std::span<const PathCell> cells, SPACE_EDITS& edits) {
  if (edits.region().alignment == Alignment::irregular) return;
  bool begins_word = true;
  while (!cells.empty()) {
    // At least one cell is taken, or the loop would never end.
    const std::size_t length = begins_word ? std::max<std::size_t>(run_length(cells), 1) : 1;
    if (length > 1) check_run(cells.first(length), edits);
    // Still valid after the edits, since `check_run` doesn't judge the gap behind the last letter.
    begins_word = SPACE_EDITS::space_behind(cells[length - 1].result) != nullptr;
    cells = cells.subspan(length);
  }
}

}  // namespace tevk
