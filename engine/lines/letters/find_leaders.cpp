/*
 * Runs the steps that turn lines on a page into underlines and leaders. They share one vector of
 * line records made from the tree, and their order counts: splitters are sought first, then
 * underlines, then leaders.
 */
#include "engine/lines/letters/find_leaders.h"

#include <optional>
#include <vector>

#include "engine/lines/letters/leader_columns.h"
#include "engine/lines/letters/leader_view.h"
#include "engine/lines/letters/line_index.h"
#include "engine/lines/letters/line_leaders.h"
#include "engine/lines/letters/text_leaders.h"
#include "engine/lines/letters/underline_records.h"
#include "engine/lines/letters/underlined_words.h"
#include "engine/lines/letters/underlines.h"
#include "host/base/log.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr StepLog log_step{LogModule::engine, "underline"};

void mark_underline_page_lines(CPage& page, const std::vector<UL_HLINE>& lines) {
  const LineIndex index(page);
  for (const UL_HLINE& line : lines) {
    // Lines without the underline mark are not looked up at all, and those for which the index
    // finds nothing are skipped.
    const std::optional<int> found = line.marks.has(LineMark::Underline) ? index.find_nearest(line) : std::nullopt;
    if (!found) continue;
    // This is a copy, so the new kind takes effect through SetLine.
    RLINE page_line = page.Line(*found);
    page_line.kind = PageLineKind::Underline;
    page.SetLine(*found, page_line);
  }
}

}  // namespace

void FindLeaders(CPage& page, const DLIST<POLY_BASE>& tree, bool keep_partly_underlined) {
  std::vector<UL_HLINE> lines = make_underline_records(tree);
  show_letters_and_lines(page, lines, "Original letters and lines");
  find_table_splitters(page, lines);
  show_letters_and_lines(page, lines, "After finding splitters");

  log_step("find_underlines...\n");
  find_underlines(page, lines);
  consolidate_underline_runs(page, lines, keep_partly_underlined);
  // Must come before the leader steps: complete_leader_columns can replace the marks of an
  // underline by Leader alone, and the line would then be skipped here.
  mark_underline_page_lines(page, lines);
  log_step("ok find_underlines\n");
  show_letters_and_lines(page, lines, "After finding underlines");

  log_step("Find leaders...\n");
  find_line_leaders(page, lines);
  // Builds on leaders that are already among the letters, hence after find_line_leaders.
  complete_leader_columns(page, lines);
  show_letters_and_lines(page, lines, "After finding underlines");
  find_text_leaders(page);
  log_step("All leaders found.\n");
  show_letters_and_lines(page, lines, "Final leaders and underlines");
}

}  // namespace tevk
