/*
 * Cuts the members of text lines in advance, then lends them to the region's flat list of groups
 * and takes them back. While they are lent, a line knows its groups only by its first one and by a
 * space added as the end of its run. Groups are taken back from the front of the list, so lines
 * must return in the order in which they were flattened, and the list must begin with the first
 * line's run. Prechopping works on the lines' own members and so belongs before flattening.
 */
#include "engine/blocking/line_groups.h"

#include "engine/blocking/baselines/baseline_fit.h"
#include "engine/blocking/block_records.h"
#include "engine/blocking/member_letter.h"
#include "engine/chop/vector/group_split.h"
#include "engine/chop/vector/vector_chopper.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_links.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/regions/region.h"
#include "engine/params/blocking.h"
#include "engine/run/run_state.h"
#include "host/base/list_moves.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

std::size_t count_line_members(const ISLIST<POLY_REGN>& regions) {
  std::size_t count = 0;
  for (const POLY_REGN* region : regions) {
    for (const TEXT_LINE* line : region->text_lines) count += bk_line_of(*line)->members.size();
  }
  return count;
}

void end_first_result(const CHAR_GROUP& group, CHAR_GROUP* end) {
  if (CHAR_RESULT* result = group.starting_results.front()) result_set_end(*result, end);
}

/// A group behind the last member, for as long as that one is split: pieces need one that follows them.
class SpaceBehind {
 public:
  SpaceBehind(const CHAR_GROUP& last, DLIST<CHAR_GROUP>& members)
      : members_(members), space_(group_make_from_code(last, nullptr, BreakKind::real)) {
    members_.append_at_end(space_);
  }
  ~SpaceBehind() {
    members_.remove(space_);
    // Results that end at the space are detached first, as they would otherwise point to a freed
    // group.
    move_ends(*space_, nullptr);
    group_free(space_);
  }
  // A copy would remove and free the same space twice.
  SpaceBehind(const SpaceBehind&) = delete;
  SpaceBehind& operator=(const SpaceBehind&) = delete;

 private:
  DLIST<CHAR_GROUP>& members_;
  CHAR_GROUP* space_;
};

/// Whether the group is no wider than what it reads as, and so most likely one character.
bool is_narrow(const CHAR_GROUP& group) {
  // By the height of small letters
  constexpr double kNarrow = 1.2, kWideLetter = 1.8;
  // With a height of 20 for small letters, a group up to 24 wide is narrow, and an "m", "w" or
  // capital up to 36. Without rows the height is 0 and no group passes.
  const int x_height = group.rows.base - group.rows.mean;
  const char16_t code = first_code(group);
  const bool is_wide_letter = code == u'm' || code == u'w' || ChrUIsUpper(code);
  return x_height > 0 && group.box.width() <= (is_wide_letter ? kWideLetter : kNarrow) * x_height;
}

void prechop_line(TEXT_LINE& line, POLY_REGN& region, CLASSIFIER_SLOT* slot) {
  DLIST<CHAR_GROUP>& members = bk_line_of(line)->members;
  DLIST_ITERATOR<CHAR_GROUP> at(members);
  for (CHAR_GROUP* group = at.begin(); group; group = at.next()) {
    if (is_narrow(*group)) {
      // Nearly all of these read well, and nobody asks where they could be cut.
      vectchop_when_asked(*group);
      continue;
    }
    vectchop_group(*group);
    // Equal rows mean that the group's place in the line isn't known; it then keeps its chops but
    // isn't split.
    const bool has_rows = group->rows.base != group->rows.mean;
    if (!blocking_run_preprechop || !has_rows || group_is_compact(*group)) continue;
    // Lives for one turn of the loop, so the space is gone again before the iterator moves on and
    // isn't visited as a member.
    std::optional<SpaceBehind> space;
    if (!members.next_of(group)) space.emplace(*group, members);
    vectchop_split_group(at, line, slot, region);
  }
}

// Closes the line with a space and moves everything to the back of the region's list. An empty
// line gets null for both ends, by which the later steps skip it.
void flatten_line(TEXT_LINE& line, DLIST<CHAR_GROUP>& groups) {
  DLIST<CHAR_GROUP>& members = bk_line_of(line)->members;
  line.first_group = members.front();
  line.end_group = nullptr;
  if (CHAR_GROUP* last = members.back()) {
    line.end_group = group_make_from_code(*last, nullptr, BreakKind::real);
    line.end_group->flags.set(GroupFlag::line_end);
    // Added before the loop, so that the last member finds the space as its follower and its
    // result ends there like the others.
    members.append_at_end(line.end_group);
    for (CHAR_GROUP* group = line.first_group; group != line.end_group;) {
      CHAR_GROUP* next = members.next_of(group);
      end_first_result(*group, next);
      group = next;
    }
  }
  groups.splice_back(members);
}

void mark_first_choice(const CHAR_GROUP& group) {
  CHAR_RESULT* result = group.starting_results.front();
  if (!result) return;
  result->flags.set(ResultFlag::chosen);
  if (CHOICE* choice = result->choices.front()) choice->flags.set(ChoiceFlag::chosen);
}

// Drops from the back, which leaves the first result, the one whose end and choice are set here.
void keep_single_result(CHAR_GROUP& group) {
  while (group.starting_results.size() > 1) result_drop(group.starting_results.back());
}

// Takes groups from the front up to and including the line's end. Spaces, the added end among
// them, are freed, and real groups go back with one result each. The ends of results are cleared
// because the followers may be about to be freed.
void return_groups(TEXT_LINE& line, DLIST<CHAR_GROUP>& groups) {
  if (!line.end_group) return;
  DLIST<CHAR_GROUP>& members = bk_line_of(line)->members;
  CHAR_GROUP* group = nullptr;
  while (group != line.end_group && (group = groups.pop_front())) {
    move_ends(*group, nullptr);
    if (group->space_kind != BreakKind::none) {
      group_free(group);
    } else {
      keep_single_result(*group);
      members.append_at_end(group);
    }
  }
  // Without an end group, a second call for this line returns at once instead of emptying the
  // list.
  line.first_group = line.end_group = nullptr;
}

// Also removes lines that had groups but got only spaces back.
void remove_empty_lines(POLY_REGN& region) {
  const auto is_empty = [](const TEXT_LINE& line) { return bk_line_of(line)->members.empty(); };
  take_matching(region.text_lines, is_empty, [](const TEXT_LINE* line) { delete line; });
}

}  // namespace

void prechop_regions(const ISLIST<POLY_REGN>& regions, CLASSIFIER_SLOT* slot) {
  constexpr int kStart = 10, kSpan = 40;  // percent
  const std::size_t total = count_line_members(regions);
  std::size_t done = 0;
  for (POLY_REGN* region : regions) {
    for (TEXT_LINE* line : region->text_lines) {
      // Counted before the line is cut, as the total was, so pieces gained by splitting can't push
      // the progress past its span. With 30 of 120 members done the report is 20 percent, and it
      // ends at 50.
      done += bk_line_of(*line)->members.size();
      prechop_line(*line, *region, slot);
      report_progress(total > 0 ? kStart + static_cast<int>(kSpan * done / total) : kStart + kSpan);
      // On cancelling, the lines already cut stay so, and the fits are not refreshed.
      if (run_is_cancelled()) return;
    }
  }
  // Splitting replaces members, so fits made from the earlier ones no longer match the lines.
  if (blocking_run_preprechop) refresh_line_fits(regions);
}

void flatten_lines_to_groups(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    for (TEXT_LINE* line : region->text_lines) flatten_line(*line, region->groups);
  }
}

void flatten_lines_marking_choices(const ISLIST<POLY_REGN>& regions) {
  flatten_lines_to_groups(regions);
  for (const POLY_REGN* region : regions) {
    for (const TEXT_LINE* line : region->text_lines) {
      if (!line->end_group) continue;
      for (const CHAR_GROUP* group : GroupRun(line->first_group, line->end_group, region->groups)) {
        mark_first_choice(*group);
      }
      // The run stops short of its end group, so that one is marked separately. Its line-end flag
      // is cleared, while the pointer to it stays for the way back.
      mark_first_choice(*line->end_group);
      line->end_group->flags.clear(GroupFlag::line_end);
    }
  }
}

void return_groups_to_lines(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    for (TEXT_LINE* line : region->text_lines) return_groups(*line, region->groups);
    remove_empty_lines(*region);
  }
}

}  // namespace tevk
