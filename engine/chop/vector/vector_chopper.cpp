/*
 * Places chops on the outlines of a group and later picks the best chain of them to cut along. An
 * `OutlineChopper` takes one outline with its holes through pairing, projection, thinning and
 * selection; the chops move to its own lists and return to the outlines before the thinning
 * starts. The work can be put off: a group marked as pending gets its chops from
 * `place_pending_chops`, which the search for a cut calls for each group it visits. That search
 * moves the winning chain into the cut, and the split hands it on together with the group.
 */
#include "engine/chop/vector/vector_chopper.h"

#include <algorithm>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/chop/vector/chop_chains.h"
#include "engine/chop/vector/chop_clusters.h"
#include "engine/chop/vector/chop_pairing.h"
#include "engine/chop/vector/chop_pruning.h"
#include "engine/chop/vector/cut_feature.h"
#include "engine/chop/vector/cut_overlap.h"
#include "engine/chop/vector/cut_projection.h"
#include "engine/chop/vector/cut_selection.h"
#include "engine/chop/vector/inner_outlines.h"
#include "engine/chop/vector/parallel_runs.h"
#include "engine/chop/vector/stroke_tangents.h"
#include "engine/chop/vector/turning_points.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/regions/region.h"
#include "engine/params/recog.h"
#include "host/base/list_moves.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD vecchop_default_height{20};  // pixels

/// Cuts of less merit nearly always go through a letter.
constexpr int kLeastMerit = 20;

// Of the height of small letters
constexpr double kFlatRunLength = 0.125;
constexpr double kCrossLinkWindow = 0.2;

/// What the group looks like as a whole.
const CHOICE& reading_of(const CHAR_GROUP& group) {
  // Static, because a reference to it is returned and must outlive the call.
  static const CHOICE none = choice_init_single(CHOICE_SOURCE::CSEL, 0, kRejectCode);
  const CHAR_RESULT* result = group.starting_results.front();
  return result && result->choices.front() ? *result->choices.front() : none;
}

/// How many places of a letter look like cuts between characters, such as between a stem and its arch.
int usual_strong_chops(char16_t code) {
  if (code == u'm') return 2;
  return std::u16string_view(u"bdhknpqruwxBDFHKLNPRTU").find(code) != std::u16string_view::npos;
}

/// The chops of an outline and the holes in it, by side: those below a stroke, those above, and new ends.
class OutlineChopper {
 public:
  OutlineChopper(POLY_STEP& outline, CHAR_GROUP& group, const CutFrame& frame)
      : outline_(outline),
        vertices_(outline, tangent_margin(frame.height)),
        chops_(outline.chop_list()),
        group_(group),
        frame_(frame) {}
  ~OutlineChopper() {
    // Chops that `return_to_outlines` has put back are no longer in these lists, so only leftovers
    // are freed.
    for (DLIST<CHOP>* list : {&found_.lower, &found_.upper, &made_}) clear_chop_list(*list);
  }
  OutlineChopper(const OutlineChopper&) = delete;
  OutlineChopper& operator=(const OutlineChopper&) = delete;

  void run() {
    pair_turning_points();
    if (found_.lower.empty() && found_.upper.empty()) return;
    project_cross_links(vertices_, found_, static_cast<int>(frame_.height * kCrossLinkWindow), frame_, made_);
    return_to_outlines();
    thin_out();
    select();
  }

 private:
  // Pairs in two rounds. Mutual pairs leave the list after the first, so the second looks for
  // partners among the rest alone; after it everything left is taken, whether mutual or not.
  void pair_turning_points() {
    find_turning_chops(vertices_, static_cast<int>(frame_.height * kFlatRunLength), chops_);
    outline_tangents(chops_, vertices_, frame_.height);
    pair_chops(outline_.box, chops_, frame_);
    drop_short_pairs(chops_, frame_.height);
    take_chops([](const CHOP& chop) { return chop_is_mutual(chop); });
    score_outline_chops(outline_, frame_);
    pair_chops(outline_.box, chops_, frame_);
    score_outline_chops(outline_, frame_);
    take_chops([](const CHOP&) { return true; });
  }
  template <class IsWanted>
  void take_chops(IsWanted is_wanted) {
    take_matching(chops_, is_wanted,
                  [this](CHOP* chop) { (chop->side < 0 ? found_.lower : found_.upper).append_at_end(chop); });
  }

  // A chop may lie on a hole, so each goes to the list of its own outline and not simply back to
  // `chops_`. They arrive side by side list, not in outline order, which is why all lists are
  // sorted by step again.
  void return_to_outlines() {
    for (DLIST<CHOP>* list : {&found_.lower, &found_.upper, &made_}) {
      while (CHOP* chop = list->pop_front()) chop->outline->chop_list().append_at_end(chop);
    }
    chops_.sort(compare_chops_by_step);
    for_inner_outlines(outline_, [](POLY_STEP& inner) { inner.chop_list().sort(compare_chops_by_step); });
  }

  void thin_out() {
    for (const OutlineVertices& vertices : vertices_.all()) set_chop_columns(vertices);
    set_chop_overlaps(outline_);
    reject_outward_cuts(outline_);
    for (const OutlineVertices& vertices : vertices_.all()) thin_parallel_runs(vertices, group_, frame_);
    score_outline_chops(outline_, frame_);
    cluster_chops(outline_, frame_.height);
    link_chop_chains(outline_, frame_);
  }

  void select() {
    const CHOICE& reading = reading_of(group_);
    if (vecchop_table_mode >= 3) classify_outline_chops(outline_, reading, frame_);
    select_cluster_cuts(outline_);
    reject_broken_chains(outline_);
    reject_weaker_duplicates(outline_);
    mark_split_cuts(outline_, reading, frame_);
    prune_chops(outline_);
    // Overlaps were last set before the selection and pruning, so they are worked out again for
    // the chops that remain.
    set_chop_overlaps(outline_);
    mark_good_cuts(outline_);
    // Rejected chops then stay on the outlines; `for_cuts` passes over them.
    if (vecchop_keep_rejected) return;
    keep_good_cuts(outline_);
    check_chops(outline_);
  }

  POLY_STEP& outline_;
  const NestedVertices vertices_;
  DLIST<CHOP>& chops_;
  CHAR_GROUP& group_;
  const CutFrame& frame_;
  // What is left of these at the end is freed.
  SidedChops found_;
  DLIST<CHOP> made_;
};

/// Calls `visit` for each chop of the groups of a result at which a cut begins, with its group.
template <class Visit>
void for_cuts(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, Visit visit) {
  for (CHAR_GROUP* group : GroupRun(result, groups)) {
    place_pending_chops(*group);
    for (POLY_STEP* outline : group->outlines) {
      for (CHOP* chop : outline->chop_list()) {
        // A chain is entered at a chop below a stroke that has no link onwards. The links run from
        // the partner of one pair to the first chop of the next.
        if (chop->side < 0 && !chop->next && !is_rejected(*chop)) visit(*chop, *group);
      }
    }
  }
}

}  // namespace

// With mean 100 and base 130 the height is 30. Equal rows give the default, and a negative
// difference becomes 1, so the height of a frame is at least 1.
CutFrame cut_frame(CHAR_GROUP& group) {
  const int from_rows = group.rows.base - group.rows.mean;
  const int height = from_rows == 0 ? vecchop_default_height : from_rows;
  return {std::max(1, height), group_slant(group)};
}

void vectchop_group(CHAR_GROUP& group) {
  // Cleared before anything else, so that a group which returns early here is not taken up again
  // by `place_pending_chops`.
  group.flags.clear(GroupFlag::chops_pending);
  if (group.flags.has(GroupFlag::row_repeat)) return;
  const CutFrame frame = cut_frame(group);
  for (POLY_STEP* outline : group.outlines) {
    // An outline that has chops already keeps them, so a second call does not add to them.
    if (outline->chop_list().empty() && outline->step_count > 0) OutlineChopper(*outline, group, frame).run();
  }
  if (CHAR_RESULT* result = group.starting_results.front()) result_update_chop_count(*result);
}

void vectchop_when_asked(CHAR_GROUP& group) {
  group.flags.set(GroupFlag::chops_pending);
  CHAR_RESULT* result = group.starting_results.front();
  if (result && !result->choices.empty()) {
    result->strong_chops = static_cast<uint8_t>(usual_strong_chops(choice_code_at(*result->choices.front(), 0)));
  }
}

void place_pending_chops(CHAR_GROUP& group) {
  if (group.flags.has(GroupFlag::chops_pending)) vectchop_group(group);
}

std::optional<ChopperCut> vecchop_find_cut(const ChopperInput& input) {
  CHOP* best = nullptr;
  CHAR_GROUP* best_group = nullptr;
  for_cuts(input.cell, input.groups, [&](CHOP& chop, CHAR_GROUP& group) {
    // Of equal values the first one found wins.
    if (best && chop.value <= best->value) return;
    best = &chop;
    best_group = &group;
  });
  if (!best || best->value < kLeastMerit) return {};
  std::optional<ChopperCut> cut(std::in_place);
  const auto take = [&cut](CHOP& chop) {
    chop.outline->chop_list().remove(&chop);
    cut->chain.append_at_end(&chop);
  };
  // Walks the chain pair by pair: a chop, its partner, then the chop the partner leads to. `next`
  // is read after both have moved to the cut, so moving them must leave these links alone.
  for (CHOP* chop = best; chop; chop = chop->partner->next) {
    take(*chop);
    take(*chop->partner);
  }
  cut->start = best->point;
  // From the first chop to the last of the chain: with points (40, 60) and (42, 20) the vector is
  // (2, -40).
  cut->vector = cut->chain.back()->point - best->point;
  cut->side = group_slant(*best_group);
  return cut;
}

CHAR_GROUP* vecchop_split(ChopperCut& cut, DLIST_ITERATOR<CHAR_GROUP>& place, POLY_REGN& region) {
  if (!*place || cut.chain.empty()) return nullptr;
  return group_cut_at_chop(*place, cut.chain, cut.side, &region.groups, region);
}

}  // namespace tevk
