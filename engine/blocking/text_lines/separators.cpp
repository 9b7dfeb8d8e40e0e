/*
 * Answers whether a left or right text edge of the page passes through a given box. The edges come
 * from a set that a scope object puts in place for its thread; without a set the answer is no.
 */
#include "engine/blocking/text_lines/separators.h"

#include <algorithm>
#include <utility>

#include "engine/blocking/text_lines/line_assign.h"
#include "engine/blocking/text_lines/skew_lines.h"
#include "engine/params/blocking.h"

namespace tevk {
namespace {

thread_local SKEW_LINE_SET* page_lines_in_use = nullptr;

}  // namespace

SeparatorsInUse::SeparatorsInUse(SKEW_LINE_SET* page_lines) : before_(std::exchange(page_lines_in_use, page_lines)) {}
SeparatorsInUse::~SeparatorsInUse() { page_lines_in_use = before_; }

bool has_separator_between(int x0, int x1, int y0, int y1) {
  if (!text_edges_part_lines || !page_lines_in_use || x0 > x1) return false;
  for (const SkewLineKind kind : {SkewLineKind::left_edge, SkewLineKind::right_edge}) {
    for (const std::unique_ptr<SKEW_LINE>& line : (*page_lines_in_use)[kind]) {
      const int from = std::max(line->start, y0);
      const int to = std::min(line->end, y1);
      // Where the edge stands at the middle of the shared rows: slope 0.1 and intercept 50 over
      // rows 100 to 200 give 65.
      const double x = line->slope * (from + to) / 2 + line->intercept;
      if (from <= to && x0 <= x && x <= x1) return true;
    }
  }
  return false;
}

}  // namespace tevk
