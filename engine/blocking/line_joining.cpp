// Joins the parts of text lines, and gives each line its share of the space between them.
#include <algorithm>

#include "engine/blocking/assignment_steps.h"
#include "engine/blocking/baseline_fit.h"
#include "engine/blocking/line_assign.h"
#include "engine/blocking/line_ops.h"
#include "engine/model/page_languages.h"
#include "engine/model/region.h"

namespace tevk {
namespace {

/// The share of the space between two lines that belongs to the upper one. English hardly has accents.
double share_below() {
  const std::span<const uint32_t> languages = enabled_languages();
  return languages.size() == 1 && languages.front() == 0 ? 0.6 : 0.4;
}

double overlap(const BK_LINE& upper, const BK_LINE& lower) { return upper.baseline - lower.top_line; }

bool are_near(const BK_LINE& a, const BK_LINE& b, int reach) {
  return a.left < b.right + reach && b.left < a.right + reach;
}

/// The lines before and behind one that come nearest to it, or reach farthest into it.
struct Neighbours {
  Neighbours(const TEXT_LINE& text_line, const DLIST<TEXT_LINE>& lines, int reach) {
    const BK_LINE& line = *bk_line_of(text_line);
    for (TEXT_LINE* at = lines.next_of(&text_line); at; at = lines.next_of(at)) {
      const BK_LINE* other = bk_line_of(*at);
      if (are_near(line, *other, reach) && (!below || other->top_line < bk_line_of(*below)->top_line)) below = at;
    }
    for (TEXT_LINE* at = lines.previous_of(&text_line); at; at = lines.previous_of(at)) {
      const BK_LINE* other = bk_line_of(*at);
      if (are_near(line, *other, reach) && (!above || other->baseline > bk_line_of(*above)->baseline)) above = at;
    }
  }
  TEXT_LINE* above = nullptr;
  TEXT_LINE* below = nullptr;
};

/// Whether a line and the one below overlap, and neither of them overlaps others more.
bool belong_together(const TEXT_LINE& text_line, const Neighbours& neighbours, const DLIST<TEXT_LINE>& lines,
                     const LineReach& reach) {
  if (!neighbours.below) return false;
  const BK_LINE& line = *bk_line_of(text_line);
  const BK_LINE& below = *bk_line_of(*neighbours.below);
  const double common = overlap(line, below);
  if (common < 0) return false;
  if (neighbours.above && overlap(*bk_line_of(*neighbours.above), line) > common) return false;
  for (const TEXT_LINE* at = lines.next_of(neighbours.below); at; at = lines.next_of(at)) {
    const BK_LINE& next = *bk_line_of(*at);
    if (are_near(below, next, reach.along) && overlap(below, next) > common) return false;
  }
  return lines_should_merge(line, below, {line.left, line.right}, reach);
}

/// Grows a line's band towards the usual height, as far as its neighbours leave space.
void expand_band(BK_LINE& line, const Neighbours& neighbours, double height) {
  const double below_share = share_below();
  const double above_share = 1 - below_share;
  double space = std::max(0.0, height - (line.baseline - line.top_line));
  if (neighbours.below) space = std::min(space, -overlap(line, *bk_line_of(*neighbours.below)));
  if (neighbours.above) space = std::min(space, -overlap(*bk_line_of(*neighbours.above), line) / above_share);
  space = std::max(0.0, space);
  line.baseline += space * below_share;
  line.top_line -= space * above_share;
}

/// Joins or expands every line once. Answers whether any were joined.
bool join_lines(POLY_REGN& region, const LineReach& reach) {
  const BK_REGN& bk_regn = blocking_of(region);
  DLIST<TEXT_LINE>& lines = region.text_lines;
  bool joined = false;
  for (TEXT_LINE* text_line = lines.front(); text_line; text_line = lines.next_of(text_line)) {
    BK_LINE& line = *bk_line_of(*text_line);
    const Neighbours neighbours(*text_line, lines, reach.along);
    if (!belong_together(*text_line, neighbours, lines, reach)) {
      expand_band(line, neighbours, reach.height);
      line.top = line.slope * bk_regn.ref_x + line.top_line;
      line.bottom = line.slope * bk_regn.ref_x + line.baseline;
      continue;
    }
    joined = true;
    merge_text_lines(*text_line, *neighbours.below, region, reach.height);
  }
  return joined;
}

}  // namespace

void merge_text_lines(TEXT_LINE& text_line, TEXT_LINE& gone, POLY_REGN& region, double max_height) {
  BK_LINE& line = *bk_line_of(text_line);
  line_merge(line, *bk_line_of(gone), max_height);
  region.text_lines.remove(&gone);
  delete &gone;
  if (line.infos.empty()) return;
  set_straight_baseline(text_line);
  fit_line_baseline(region.text_lines, text_line, blocking_of(region));
}

void join_and_refit_lines(POLY_REGN& region, int reach, double height) {
  // A fit may split again what was joined.
  std::size_t rounds = region.text_lines.size();
  while (join_lines(region, {reach, height}) && rounds > 0) --rounds;
}

}  // namespace tevk
