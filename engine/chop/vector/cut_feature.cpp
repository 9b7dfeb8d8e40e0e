/*
 * Turns the shape of a cut into one number and looks up how well it parts a character of a given
 * reading. The chain is first walked from chop to chop, then its gaps, its two ends and the bends
 * there become the digits of a key. That key's number selects the table entry whose score is kept
 * with the chop and, in some table modes, becomes its merit. Partners, links and overlaps must be
 * set beforehand.
 */
#include "engine/chop/vector/cut_feature.h"

#include <algorithm>

#include "engine/chop/class_table.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/params/recog.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD vecchop_edge_margin{0.125};  // of the height of small letters

// From scores to merits
INT_THRESHOLD vecchop_score_offset{-221097};
INT_THRESHOLD vecchop_score_divisor{500};

/// How a chain runs through the strokes between its ends.
struct Crossings {
  const CHOP* end = nullptr;  // null for a broken chain
  int count = 0;              // of the gaps between strokes
  int inner_sides = 3;        // where the cut keeps to in all gaps: bit 0 their left end, bit 1 the right; 4: no gap
  bool has_empty_cut = false;
};

// The limit on crossings also ends the walk if links run in a circle; the end is then the chop
// reached so far.
Crossings follow_chain(const CHOP& chop, int margin) {
  Crossings way;
  way.has_empty_cut = chop.partner && chop.partner->point == chop.point;
  const CHOP* at = chop.partner;
  while (at && at->next && way.count < kMostCrossings) {
    const CHOP& next = *at->next;
    const I2BOX& box = at->outline->box;
    // A bit survives only if both points of every gap lie within the margin of that edge, so 0
    // means a gap further in or a change of sides.
    if (box.right - std::min(at->point.x, next.point.x) > margin) way.inner_sides &= ~2;
    if (std::max(at->point.x, next.point.x) - box.left > margin) way.inner_sides &= ~1;
    ++way.count;
    at = next.partner;
    way.has_empty_cut = way.has_empty_cut || (at && at->point == next.point);
  }
  if (way.count == 0) way.inner_sides = 4;
  way.end = at;
  return way;
}

TREE_KEY::Digit turn_class(const CHOP& chop) {
  const float turn = chop.turn;
  return {turn <= 0 ? 0 : turn < 0.25f ? 1 : 2, 3};
}

/// How deep the notch is in which an end lies; `way` is +1 above the stroke.
TREE_KEY::Digit depth_class(const CHOP& chop, int way, int height) {
  // The shallower flank counts. At height 50, a rise of 6 and a fall of 4 give 4 * 25 / 50 + 1 =
  // 3.
  const int depth = std::min(way * chop.in_vector.y, -way * chop.out_vector.y);
  return {depth * 25 / height + 1, 5};
}

TREE_KEY::Digit sharp_bend(I2COORD a, I2COORD b) { return TREE_KEY::bit(is_sharp_bend(a, b)); }

}  // namespace

TREE_KEY cut_feature(const CHOP& chop, const CutFrame& frame) {
  const Crossings way = follow_chain(chop, trunc_plus_half(frame.height * vecchop_edge_margin));
  if (!way.end) return {};
  // In 25ths of the letter height: at height 50, 6 pixels give 3 and set the bit below, 5 give 2
  // and don't.
  const int overlap = (way.end->overlap + chop.overlap) * 25 / frame.height;
  const CHOP& lower = chop.side < 0 ? chop : *way.end;
  const CHOP& upper = chop.side < 0 ? *way.end : chop;
  const I2COORD cut = upper.point - lower.point;
  // Order and bases of the digits fix the number, so they must agree with the table.
  return {depth_class(upper, +1, frame.height),
          depth_class(lower, -1, frame.height),
          turn_class(upper),
          turn_class(lower),
          {way.inner_sides, 5},
          {way.count, 4},
          TREE_KEY::bit(overlap > 2),
          TREE_KEY::bit(way.has_empty_cut),
          TREE_KEY::bit(chop.flags.has(ChopFlag::passed_over)),
          sharp_bend(cut, upper.out_vector),
          sharp_bend(upper.in_vector, -cut),
          sharp_bend(lower.in_vector, cut),
          sharp_bend(-cut, lower.out_vector)};
}

void classify_chop(CHOP& chop, const CHOICE& reading, const CutFrame& frame) {
  const CLASS_LOOKUP_TABLE& table = class_lookup_table();
  const int feature = cut_feature(chop, frame).number();
  chop.feature = static_cast<uint32_t>(feature);
  if (!table.ready) return;
  chop.score = classind_table_lookup(table, classind_find(table.classes, choice_codes(reading)), feature);
  if (vecchop_table_mode < 3 || vecchop_score_divisor == 0) return;
  // A score of -12689 gives 208408 / 500 = 416. Scores less than 500 above the offset give 0,
  // which mark_split_cuts rejects.
  chop.value = static_cast<int16_t>(std::clamp((chop.score - vecchop_score_offset) / vecchop_score_divisor, 0, 32767));
}

void classify_outline_chops(const POLY_STEP& outline, const CHOICE& reading, const CutFrame& frame) {
  for (CHOP* chop : outline.chop_list()) classify_chop(*chop, reading, frame);
}

}  // namespace tevk
