// Copies of runs of groups, with their results.
#include <cstdlib>
#include <vector>

#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_links.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/outlines/chain_outline.h"

namespace tevk {
namespace {

// Sets only where the copies start; link_results gives them their ends.
void copy_results(const CHAR_GROUP& from, CHAR_GROUP& to) {
  for (const CHAR_RESULT* result : from.starting_results) {
    CHAR_RESULT* copy = result_copy(*result);
    copy->first_group = &to;
    to.starting_results.append_at_end(copy);
  }
}

/// Lets the copied results end at copies; those that reach out of the run are freed.
void link_results(const std::vector<CHAR_GROUP*>& copies) {
  // A group's position in `copies` plus the result's count is the position of its end. With three
  // groups and the copy of the stop group, a result at 1 over two groups ends at copy 3; one over
  // three groups would need copy 4 and is freed.
  for (std::size_t i = 0; i < copies.size(); ++i) {
    SLIST_ITERATOR<CHAR_RESULT> at(copies[i]->starting_results);
    CHAR_RESULT* result = at.begin();
    while (result) {
      const std::size_t end = i + result->group_count;
      if (end < copies.size()) {
        result_set_end(*result, copies[end]);
        result = at.next();
      } else {
        result_free(at.remove());
        result = *at;
      }
    }
  }
}

}  // namespace

CHAR_GROUP* group_copy_without(const CHAR_GROUP& group, const POLY_STEP* excluded, int area_limit) {
  CHAR_GROUP* copy = group_init_copy(group);
  copy->replacement = nullptr;
  copy->lost_outlines = false;
  // Such a group, a space for example, has no outlines to gather a box from.
  if (group.outlines.empty()) copy->box = group.box;
  for (POLY_STEP* outline : group.outlines) {
    // Areas may be negative, so their size is compared. Even a limit of 0 leaves out outlines
    // without area.
    if (outline == excluded || std::abs(outline->area_with_holes()) <= area_limit) {
      copy->lost_outlines = true;
      continue;
    }
    copy->outlines.append_at_end(outline);
    copy->box |= outline->box;
  }
  copy_results(group, *copy);
  return copy;
}

void group_regroup_region(const RunToCopy& what, const DLIST<CHAR_GROUP>& groups, DLIST<CHAR_GROUP>& to) {
  std::vector<CHAR_GROUP*> copies;
  DLIST<CHAR_GROUP> run;
  int count = 0;
  for (const CHAR_GROUP* group : GroupRun(what.first, what.stop, groups)) {
    // The limit holds for the first `limited_count` groups; the later ones get 0.
    const int area_limit = count++ < what.limited_count ? what.area_limit : 0;
    copies.push_back(group_copy_without(*group, what.excluded, area_limit));
  }
  if (what.stop) copies.push_back(group_copy_without(*what.stop, nullptr, 0));
  for (CHAR_GROUP* copy : copies) run.append_at_end(copy);
  // Must come before emptied groups are taken out, while positions in `copies` still agree with
  // the counts taken over from the originals.
  link_results(copies);

  for (CHAR_GROUP* copy : copies) {
    // Spaces have no outlines either, but their kind keeps them in the run.
    if (copy->outlines.empty() && copy->space_kind == BreakKind::none) group_take_out(copy, run);
  }
  for (CHAR_GROUP* copy : run) {
    for (CHAR_RESULT* result : copy->starting_results) {
      bool changed = false;
      // Boxes and counts are gathered again from the groups still standing between start and end.
      // Choices are cleared when one of these lost outlines, because they were made for a
      // different image.
      result->box = I2BOX();
      result->group_count = 0;
      for (const CHAR_GROUP* group : GroupRun(*result, run)) {
        result->box |= group->box;
        ++result->group_count;
        changed |= group->lost_outlines;
      }
      if (changed) result_clear_choices(*result);
    }
  }
  to.splice_back(run);
}

}  // namespace tevk
