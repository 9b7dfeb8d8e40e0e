/*
 * Judges one gap by its measures and turns the verdict into an edit of the space. `test_space`
 * leaves digits with places and ones beside digits to their own rules, and measures the rest
 * against the fonts. A sure verdict makes a space real or removes it, while a doubtful one leaves
 * a thick or thin break. `test_bar_split` compares a gap with its neighbours instead. Both work
 * through SPACE_EDITS, so the words follow only with its `finish`.
 */
#include "engine/recog/spacing/space_tests.h"

#include <algorithm>
#include <string_view>

#include "engine/chop/word_gap.h"
#include "engine/model/regions/region.h"
#include "engine/params/recog.h"
#include "engine/recog/spacing/digit_spaces.h"
#include "engine/recog/spacing/gap_measure.h"
#include "engine/recog/spacing/joined_words.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

// The parts of a compound are words of their own when their gap is this much wider than the gaps beside it, and than so
// many x-heights.
DOUBLE_THRESHOLD spacing_bar_gap_factor{2.0};
DOUBLE_THRESHOLD spacing_bar_min_factor{0.125};

/// Brackets stand close to what they hold.
bool stands_at_bracket(const PathCell& left, const PathCell& right) {
  constexpr std::u16string_view kOpening = u"([{", kClosing = u")]}";
  return kOpening.find(left.code()) != kOpening.npos || kClosing.find(right.code()) != kClosing.npos;
}

bool test_space_inside_word(const PathCell& left, const PathCell& right, const GAP_MEASURE& gap, SPACE_EDITS& edits) {
  if (gap.may_surely_be_none() || !(gap.is_surely_space() || gap.exceeds_threshold())) return false;
  // Brackets and known words outweigh even a gap that is surely a space.
  if (stands_at_bracket(left, right) || is_inside_known_word(left, right, edits.region())) return false;
  if (gap.is_surely_space()) return edits.make_real(left.result, right.result) != nullptr;
  // A doubtful gap gets a break that may still be read as none, so the answer stays false.
  edits.insert(gap.is_far_from_letter_gaps() ? BreakKind::thick : BreakKind::thin, left.result, right.result);
  return false;
}

bool test_existing_space(CHAR_GROUP& space, const GAP_MEASURE& gap, SPACE_EDITS& edits) {
  if (gap.may_surely_be_space()) {
    // Only a change counts as making a real space; one that was real already answers false.
    if (space.space_kind == BreakKind::real) return false;
    edits.set_kind(BreakKind::real, space);
    return true;
  }
  const bool is_likely = gap.exceeds_threshold() && gap.is_far_from_letter_gaps();
  if (gap.is_surely_none()) {
    edits.remove(space);
  } else if (!is_likely || space.space_kind != BreakKind::real) {  // what the line was sure of may stay
    // An unlikely space becomes thin even if it was real, and a likely one that wasn't real
    // becomes thick.
    edits.set_kind(is_likely ? BreakKind::thick : BreakKind::thin, space);
  }
  return false;
}

float edge_gap(const PathCell& left, const PathCell& right, const POLY_REGN& region) {
  return static_cast<float>(word_gap({left.result, left.word.font}, {right.result, right.word.font}, region.groups));
}

}  // namespace

bool test_space(const PathCell& left, const PathCell& right, float digit_width, SPACE_EDITS& edits, float outer_gap) {
  log_judged_gap();
  // Must come before the measuring, since these digits are judged by their places.
  if (are_placed_digits(left, right, digit_width)) return test_digit_pair(left, right, digit_width, edits);
  if (digit_width == 0 && join_one_to_digit(left, right, edits)) return false;
  const GAP_MEASURE gap(left.spaced(), right.spaced(), edits.region(), digit_width, outer_gap);
  // When no font tells, the gap stays as it is, space or not.
  if (!gap.is_known()) return false;
  CHAR_GROUP* space = SPACE_EDITS::space_behind(left.result);
  return space ? test_existing_space(*space, gap, edits) : test_space_inside_word(left, right, gap, edits);
}

bool test_bar_split(const PathCell* before, const PathCell& left, const PathCell& right, const PathCell* behind,
                    SPACE_EDITS& edits) {
  log_judged_gap();
  const POLY_REGN& region = edits.region();
  const LineRows& rows = left.result.first_group->rows;
  // With an x-height of 32 pixels and a factor of 0.125 this is 4 pixels. It also stands in for
  // the gap on a side without a neighbour.
  const float least = dblmuldbl(spacing_bar_min_factor, rows.base - rows.mean);
  float gap = edge_gap(left, right, region);
  float gap_before = before ? edge_gap(*before, left, region) : least;
  float gap_behind = behind ? edge_gap(right, *behind, region) : least;
  float threshold = 0;
  float letter_gap = least;
  if (spacing_font_stats > 2) {
    const SpaceThreshold usual = pair_space_threshold(left.spaced(), right.spaced(), region);
    threshold = usual.gap;
    letter_gap = usual.letter_gap.mean;
    for (float* measured : {&gap, &gap_before, &gap_behind}) *measured += usual.correction;
  }
  const float widest = std::max({gap_before, gap_behind, least, (least + letter_gap) / 2});
  // With 3 and 5 pixels beside it, and `least` and the letter gap both 4, the widest is 5, so a
  // gap above 10 splits. With `spacing_font_stats` above 2, exceeding the fonts' threshold is
  // enough as well.
  if (gap <= spacing_bar_gap_factor * widest && (spacing_font_stats <= 2 || gap <= threshold)) return false;
  CHAR_GROUP* space = edits.make_real(left.result, right.result);
  if (space) space->starting_results.front()->flags.set(ResultFlag::set_by_hand);
  return space != nullptr;
}

void test_leader_space(const PathCell& left, const PathCell& right, const POLY_REGN& region) {
  CHAR_GROUP* space = SPACE_EDITS::space_behind(left.result);
  if (!space) return;
  log_judged_gap();
  const GAP_MEASURE gap(left.spaced(), right.spaced(), region);
  // The wider of the two measures decides: if either reaches the usual threshold, the space keeps
  // its reading.
  if (std::max(gap.by_edges, gap.by_widths) >= gap.usual.gap) return;
  // Only the first reading is overwritten; the group and the graph stay, so no `finish` is needed
  // for it.
  choice_set_code(*space->starting_results.front()->choices.front(), kNoSpaceChoice);
}

}  // namespace tevk
