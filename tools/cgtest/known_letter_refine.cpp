#include "tools/cgtest/known_letter_refine.h"

#include <algorithm>
#include <cstdlib>

#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_links.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/borrowed_groups.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/search/pinned_search.h"
#include "host/base/box_grid.h"
#include "tools/cgtest/words/reference_marks.h"

namespace tevk {
namespace {

/// What the reference has in the place of a result; null for nothing, and for no character.
const CHOICE* reference_choice(const CHAR_RESULT& result) {
  for (const CHOICE* choice : result.choices) {
    if (choice->source == CHOICE_SOURCE::GTRUTH) return choice->codes[0] == kRejectCode ? nullptr : choice;
  }
  return nullptr;
}

/// The scored choice that is the same; null for none.
const CHOICE* scored_choice(const CHAR_RESULT& result, const CHOICE& wanted) {
  for (const CHOICE* choice : result.choices) {
    if (!choice->flags.has(ChoiceFlag::scored)) break;
    if (choice_equal(*choice, wanted)) return choice;
  }
  return nullptr;
}

/// How many classifiers read a result as wanted, and at which rank.
int count_votes(const CHAR_RESULT& result, const CHOICE& wanted) {
  int votes = 0;
  for (const CHOICE* choice : result.choices) {
    if (!choice_equal(*choice, wanted)) continue;
    switch (choice->source) {
      case CHOICE_SOURCE::CSEL:
      case CHOICE_SOURCE::FWX:
        votes += 3 - choice->R;
        break;
      case CHOICE_SOURCE::PCC:
        votes += 2 - choice->R;
        break;
      case CHOICE_SOURCE::AMM:
        votes += 1 - choice->R;
        break;
      default:
        break;
    }
  }
  return votes;
}

void classify_again(CHAR_RESULT& result, POLY_REGN& region) {
  result_clear_choices(result);
  result.flags.clear(Flags(ResultFlag::asked) | ResultFlag::classified);
  recognize_piece(result, 0, region);
}

/// Copies of a result's groups on which another grouping is tried.
class TrialGroups {
 public:
  TrialGroups(const CHAR_RESULT& result, const POLY_STEP* excluded, POLY_REGN& region) : end_(result.end_group) {
    group_regroup_region({.first = result.first_group,
                          .stop = result.end_group,
                          .limited_count = result.group_count,
                          .excluded = excluded},
                         region.groups, groups_);
  }

  /// Without the one that stands for the group behind.
  int size() const { return static_cast<int>(groups_.size()) - (end_ ? 1 : 0); }
  /// The result over all of them; null when there is none.
  CHAR_RESULT* whole() const {
    return size() > 0 ? result_over(*groups_.front(), end_ ? groups_.back() : nullptr) : nullptr;
  }
  OwnedGroups& groups() { return groups_; }

 private:
  CHAR_GROUP* end_;
  OwnedGroups groups_;
};

/// Whether a result over all trial groups reads more like the reference than the result itself.
bool reads_better(const CHAR_RESULT& result, const CHOICE& reference, CHAR_RESULT& candidate, TrialGroups& trial,
                  POLY_REGN& region) {
  constexpr int kClearDifference = 10235;  // of costs: one is a third likelier than the other
  {
    const BorrowedGroups scope(trial.groups(), region);
    classify_again(candidate, region);
  }
  const CHOICE* choice = scored_choice(candidate, reference);
  const CHOICE* answer = scored_choice(result, reference);
  if (!choice || !answer) return choice != nullptr;
  const int gain = 10 * (choice->CLP - answer->CLP);
  if (std::abs(gain) > kClearDifference) return gain > 0;
  if (answer->flags.has(ChoiceFlag::misfit) && !choice->flags.has(ChoiceFlag::misfit)) return true;
  return count_votes(candidate, reference) > count_votes(result, reference);
}

/// Tells that a group is no character.
void reject_group(CHAR_GROUP& group, POLY_REGN& region) {
  CHAR_RESULT* result = result_list_find_single(group.starting_results);
  if (!result) result = group_add_result(&group, nullptr);
  recognize_piece(*result, 0, region);
  add_reference_choice(*result, {&kRejectCode, 1});
}

/// Takes over what the candidate reads as, with the reference's own choice.
void take_choices(CHAR_RESULT& result, const CHAR_RESULT& candidate, const CHOICE& reference) {
  result_clear_choices(result);
  result_copy_choices_to(candidate, result);
  add_reference_choice(result, choice_codes(reference));
}

/// Moves a group to the region's noise, so that searches don't read it as a character; returns the one that followed.
CHAR_GROUP* set_apart(CHAR_GROUP& group, POLY_REGN& region) {
  CHAR_GROUP* noise = group_init_copy(group);
  group_move_outline_boxes(*noise, group.outlines);
  region.noise_groups.append_at_end(noise);
  return group_remove(&group, region, -1);
}

/// Tries whether a result reads more like the reference without one of its outlines, which is noise then.
bool split_off_outline(CHAR_RESULT*& result, POLY_STEP& outline, POLY_REGN& region) {
  const CHOICE* wanted = reference_choice(*result);
  if (!wanted) return false;
  const CHOICE reference = *wanted;
  TrialGroups trial(*result, &outline, region);
  CHAR_RESULT* candidate = trial.whole();
  if (!candidate || !reads_better(*result, reference, *candidate, trial, region)) return false;

  CHAR_GROUP* const span_end = result->end_group;
  CHAR_GROUP* first = regroup_span_by_targets(trial.groups(), {region, result->first_group, span_end});
  CHAR_GROUP* end = first;
  for (int i = 0; i < trial.size(); ++i) end = region.groups.next_of(end);
  while (end != span_end) end = set_apart(*end, region);
  result = result_over(*first, end);
  if (!result) result = result_make_span(first, end, region.groups, false);
  take_choices(*result, *candidate, reference);
  return true;
}

/// The group that shares most with the box, or lies nearest.
CHAR_GROUP& nearest_group(const GroupRun& groups, const I2BOX& box) {
  const auto distance = [&box](const CHAR_GROUP& group) {
    return -group.box.h_overlap(box) - group.box.v_overlap(box);
  };
  CHAR_GROUP* nearest = *groups.begin();
  for (CHAR_GROUP* group : groups) {
    if (distance(*group) < distance(*nearest)) nearest = group;
  }
  return *nearest;
}

/// Adds those of the loose groups to a result with which it reads more like the reference.
void absorb_letter_groups(CHAR_RESULT& result, const std::vector<CHAR_GROUP*>& loose_groups, POLY_REGN& region) {
  const CHOICE* wanted = reference_choice(result);
  if (!wanted) return;
  const CHOICE reference = *wanted;
  for (CHAR_GROUP* loose : loose_groups) {
    if (loose->outlines.empty()) continue;
    TrialGroups trial(result, nullptr, region);
    CHAR_RESULT* candidate = trial.whole();
    if (!candidate) continue;
    CHAR_GROUP& trial_group = nearest_group({*candidate, trial.groups()}, loose->box);
    for (POLY_STEP* outline : loose->outlines) trial_group.outlines.append_at_end(outline);
    group_forget_measures(trial_group);
    trial_group.box |= loose->box;
    candidate->box |= loose->box;
    if (!reads_better(result, reference, *candidate, trial, region)) continue;

    CHAR_GROUP& group = nearest_group({result, region.groups}, loose->box);
    group_move_outline_boxes(group, loose->outlines);
    recount_results(&group, region.groups);
    take_choices(result, *candidate, reference);
  }
}

/// Calls `visit` for each result that carries choices of the reference; it may put another one in its place.
template <class Visit>
void for_known_letters(POLY_REGN& region, Visit visit) {
  CHAR_GROUP* group = region.groups.front();
  while (group) {
    CHAR_RESULT* known = nullptr;
    for (CHAR_RESULT* result : group->starting_results) {
      if (!known && result->flags.has(ResultFlag::reference)) known = result;
    }
    if (known && group->space_kind == BreakKind::none) {
      visit(known);
      group = known->end_group;
    } else {
      group = region.groups.next_of(group);
    }
  }
}

void refine_small_outlines(CHAR_RESULT*& result, POLY_REGN& region) {
  if (!reference_choice(*result)) return;
  region_for_each_small_outline(result, region, [&result](CHAR_RESULT*& at, POLY_STEP& outline, POLY_REGN& in) {
    const bool is_split = split_off_outline(at, outline, in);
    result = at;
    return is_split;
  });
}

/// The result's columns and its line's rows, with room for what leans.
I2BOX search_box(const CHAR_RESULT& result) {
  const LineRows& rows = result.first_group->rows;
  return {result.box.left + rows.base - rows.second, rows.top, result.box.right + rows.mean - rows.top, rows.second};
}

void absorb_noise(POLY_REGN& region) {
  std::vector<CHAR_GROUP*> noise;
  for (CHAR_GROUP* group : region.noise_groups) noise.push_back(group);
  const ItemGrid<CHAR_GROUP> grid(noise, &CHAR_GROUP::box);
  for_known_letters(region, [&](CHAR_RESULT* result) {
    absorb_letter_groups(*result, grid.overlapping(search_box(*result)), region);
  });
}

void reject_noise(POLY_REGN& region) {
  DLIST_ITERATOR<CHAR_GROUP> at(region.noise_groups);
  CHAR_GROUP* group = at.begin();
  while (group) {
    if (group->outlines.empty()) {
      group_free(at.remove());
      group = *at;
    } else {
      group = at.next();
    }
  }
  const BorrowedGroups scope(region.noise_groups, region);
  for (CHAR_GROUP* rest : region.groups) reject_group(*rest, region);
}

}  // namespace

void known_letter_refine(POLY_REGN& region) {
  if (!region.test_flags(RegionFlag::dot_matrix)) {
    for_known_letters(region, [&region](CHAR_RESULT*& result) { refine_small_outlines(result, region); });
  }
  absorb_noise(region);
  reject_noise(region);
}

}  // namespace tevk
