/*
 * Turns each cut through an outline into one span, pairs spans of the two pages whose extents
 * touch, and checks that paired cuts have the same type. A cut found on one page only is counted
 * by type or excused. Spans keep pointers to the pages' chops, which drawing follows later, so the
 * pages must still exist then.
 */
#include "tools/cgtest/diff_chop.h"

#include "engine/face/viewer/view.h"
#include "engine/model/cuts/chop.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

// For each type of chop a counter of added and one of dropped cuts, then:
constexpr int kChopTypes = 4;
constexpr int kFirstTypeCounter = kSegmentationCounters;
// Types 0 to 3 take offsets 0 to 7 from kFirstTypeCounter, so this is offset 8, the last of
// kNames.
constexpr int kTypeChange = kFirstTypeCounter + 2 * kChopTypes;

/// From the first to the last chop of a cut.
I2BOX extent(const CHOP& chop) {
  const CHOP* end = chop_chain_end(chop);
  return {chop.point, end ? end->point : chop.point};
}

SpanList make_cut_spans(const std::vector<POLY_REGN*>& regions) {
  constexpr int kFirstOfCut = -1;
  SpanList spans;
  for (const POLY_REGN* region : regions) {
    for (const CHAR_GROUP* group : region->groups) {
      for (const POLY_STEP* outline : group->outlines) {
        for (const CHOP* chop : outline->chop_list()) {
          if (chop->side != kFirstOfCut) continue;
          I2BOX box = extent(*chop);
          // An upright or level cut has an extent without width or height; the margin gives its
          // box some area.
          box.outset(1, 1);
          spans.push_back({.box = box, .chop = chop, .region = region});
        }
      }
    }
  }
  return spans;
}

bool cuts_meet(const DIFF_SPAN& a, const DIFF_SPAN& b) { return extent(*a.chop).touches(extent(*b.chop)); }

constexpr std::string_view kNames[] = {"add_ok",    "drop_ok", "add_early", "drop_early", "add_late",
                                       "drop_late", "add_bad", "drop_bad",  "typechange"};

}  // namespace

DIFF_CHOP::DIFF_CHOP() : ERR_COUNT('c', kSegmentationCounters, kNames) {}

void DIFF_CHOP::diff_chops(TEST_PAGE& reference, TEST_PAGE& result) {
  compare_regions(reference, result, make_cut_spans, cuts_meet);
}

bool DIFF_CHOP::judge_pair(DIFF_SPAN* reference, DIFF_SPAN& result) {
  if (!reference || reference->state != MatchState::one_to_one) return false;
  // With this counter off, a change of type passes as correct.
  const bool is_change = enabled_[kTypeChange] && reference->chop->type != result.chop->type;
  if (is_change) ++values_[kTypeChange];
  mark_pair(*reference, result, MatchState::correct, is_change ? kTypeChange : kCorrect);
  return !is_change;
}

bool DIFF_CHOP::count_by_type(DIFF_SPAN& span, bool is_added) {
  const int type = span.chop->type;
  const int counter = kFirstTypeCounter + 2 * type + (is_added ? 0 : 1);
  // A dropped cut of type 2 has offset 5, drop_late. The range is tested before the lookup because
  // type 4 would land on kTypeChange.
  if (type >= kChopTypes || !enabled_[counter]) {
    span.state = MatchState::excused;
    return false;
  }
  ++values_[counter];
  --values_[kMatchErrors];
  return true;
}

void DIFF_CHOP::draw(MANWIN& window, MANWIN*) const {
  DISPLAY_OPTIONS all_cuts;
  all_cuts.cuts.fill(1);
  all_cuts.other_cuts = 1;
  View view{all_cuts, window};
  for (const auto* errors : {&reference_errors_, &result_errors_}) {
    for (const DIFF_SPAN* span : *errors) {
      if (!enabled_[span->category]) continue;
      const CHOP* chop = span->chop;
      // A cut may cross several outlines, so each step goes to the partner and on to its next
      // chop. The limit ends the walk even if the chops form a ring.
      for (int crossings = 0; chop && crossings < kMostCrossings; ++crossings) {
        draw_chop_point(view, *chop);
        if (chop->partner) draw_chop_point(view, *chop->partner);
        chop = chop->partner ? chop->partner->next : nullptr;
      }
    }
  }
  window.update();
}

}  // namespace tevk
