// The members of text lines, and the infos that are kept of them.
#include <algorithm>
#include <climits>

#include "engine/blocking/line_ops.h"
#include "engine/blocking/member_letter.h"
#include "engine/model/groups/choice.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/list_moves.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kTallFactor = 2.0;  // mean heights: beyond that a member doesn't belong to the line's text

// On equal left sides the greater top goes first. Full ties go before neither, so insert_member
// puts the newcomer in front.
bool goes_before(const CHAR_GROUP& a, const CHAR_GROUP& b) {
  return a.box.left != b.box.left ? a.box.left < b.box.left : a.box.top > b.box.top;
}

/// Most members come from the left, so the place is looked for from the end.
void insert_member(BK_LINE& line, CHAR_GROUP* member) {
  CHAR_GROUP* before = line.members.back();
  while (before && !goes_before(*before, *member)) before = line.members.previous_of(before);
  if (before) {
    DLIST_ITERATOR<CHAR_GROUP>(line.members, before).append_after(member);
  } else {
    line.members.insert_at_front(member);
  }
  line.left = std::min<int>(line.left, member->box.left);
  line.right = std::max<int>(line.right, member->box.right);
  line.owner->flags.clear(TextLineFlag::off_left_margin);
}

// Must run before member_count goes up, since the old count weights the old mean: three members of
// mean 20 and one of 24 give (60 + 24) / 4 = 21.
void add_to_mean_height(BK_LINE& line, int height) {
  line.mean_height = (line.member_count * line.mean_height + height) / (line.member_count + 1);
}

void start_counts(BK_LINE& line, const CHAR_GROUP& member) {
  line.member_count = 1;
  line.alnum_count = 0;
  line.mean_height = member.band_height();
  line.width_sum = member.box.width();
}

// Leaves mean_height and alnum_count as they were. The count can be lower than the number of
// listed members, as line_add_component_fitted restarts it and leaves some out, hence the floor of
// 0.
void discount(BK_LINE& line, const CHAR_GROUP& member) {
  line.member_count = std::max(0, line.member_count - 1);
  line.width_sum -= member.box.width();
}

/// Whether a letter shows that what was taken for the line so far is something else.
bool restarts_line(const BK_LINE& line, int height) {
  const bool fits = line.mean_height <= kTallFactor * height && height <= kTallFactor * line.mean_height;
  // The division is of whole numbers: with fewer than five counted members a single alphanumeric
  // one prevents the restart, with five to nine it takes two.
  return line.member_count > 0 && line.alnum_count <= line.member_count / 5 && !fits;
}

/// Where the baseline passes a member: its bottom, unless it is too tall for the line.
int base_of_member(const BK_LINE& line, const CHAR_GROUP& member, int max_height) {
  const int height = member.band_height();
  const bool is_settled = line.member_count >= 3 || line.alnum_count >= 1;
  // With a mean of 20, a member from 100 to 150 is taken to stand on 120. Until the line is
  // settled its mean says little, so max_height is the limit instead.
  if (is_settled && height > kTallFactor * line.mean_height) return trunc_plus_half(member.band_top + line.mean_height);
  if (!is_settled && height > max_height) return member.band_top + max_height;
  return member.band_bottom;
}

/// Whether a member ends clearly left of another one and its info, so far that no slant explains it.
bool ends_before(const I2BOX& member, const COMPONENT_INFO& info) {
  // A quarter of the drop is added to the member's right side; scaling by 4 keeps this in whole
  // numbers. With right 100 and drop 40, the other must start beyond 110.
  const auto is_left_of = [&](const I2BOX& other, int drop) {
    return 4 * member.right + std::max(0, drop) < 4 * other.left;
  };
  const I2BOX& group = info.group->box;
  return is_left_of(info.box, member.top - info.box.top) && is_left_of(group, group.top - member.top);
}

}  // namespace

void line_add_component(BK_LINE& line, CHAR_GROUP* member) {
  const int height = member->band_height();
  if (line.members.empty() || line.member_count == 0) {
    start_counts(line, *member);
  } else {
    // A member without height would pull the mean down, yet it still counts and adds its width.
    if (height >= 1) add_to_mean_height(line, height);
    ++line.member_count;
    line.width_sum += member->box.width();
  }
  if (reads_as_alnum(*member)) ++line.alnum_count;
  insert_member(line, member);
}

void line_add_component_fitted(BK_LINE& line, CHAR_GROUP* member, const FittedMember& how) {
  const int height = member->band_height();
  int base = member->band_bottom;
  // After a restart the member keeps its own bottom, because the old mean no longer applies.
  // Earlier members stay in the list, so the line's sides still span them.
  if (how.alnum && restarts_line(line, height)) {
    line.member_count = line.alnum_count = 0;
    line.baseline_fit.clear();
    line.saved_fit.clear();
    line.top_fit.clear();
  } else {
    base = base_of_member(line, *member, how.max_height);
  }

  // A base that was put in place of the bottom goes to saved_fit only. Such a member also stays
  // out of the counts, unless it is the first, so that it can't raise the mean by which later ones
  // are judged.
  const bool has_own_base = base == member->band_bottom;
  line.saved_fit.add(member->box.left, base);
  line.top_fit.add(member->box.left, member->band_top);
  if (height > how.min_height && has_own_base) line.baseline_fit.add(member->box.left, base);

  if (line.member_count == 0) {
    start_counts(line, *member);
    line.alnum_count = how.alnum;
  } else if (has_own_base && height >= 1) {
    add_to_mean_height(line, height);
    ++line.member_count;
    line.width_sum += member->box.width();
    line.alnum_count += how.alnum;
  }

  // saved_fit stands in until a member higher than min_height, with its own base, has reached
  // baseline_fit. The slope stays; only the offsets are found anew.
  const LINLSQ& fit = line.baseline_fit.count() > 0 ? line.baseline_fit : line.saved_fit;
  line.bottom = line.baseline = fit.c(line.slope);
  line.top = line.top_line = line.top_fit.c(line.slope);
  insert_member(line, member);
}

// Only unlinks the member; freeing it is up to the caller. alnum_count still includes it until
// line_count_alnum runs.
void line_remove_component(BK_LINE& line, CHAR_GROUP* member) {
  discount(line, *member);
  line.members.remove(member);
  line_measure_width(line);
}

void line_drop_empty_members(BK_LINE& line) {
  const auto is_empty = [](const CHAR_GROUP& member) { return member.outlines.empty(); };
  take_matching(line.members, is_empty, [&line](CHAR_GROUP* member) {
    // Needs the member's box, so it comes before the group is freed.
    discount(line, *member);
    group_free(member);
  });
  line_measure_width(line);
}

void line_measure_width(BK_LINE& line) {
  // A line without members keeps the sides of a default box.
  line.left = I2BOX().left;
  line.right = I2BOX().right;
  for (const CHAR_GROUP* member : line.members) {
    line.left = std::min<int>(line.left, member->box.left);
    line.right = std::max<int>(line.right, member->box.right);
  }
}

void line_count_alnum(BK_LINE& line) {
  line.alnum_count = 0;
  for (const CHAR_GROUP* member : line.members) {
    // Misfits are left out here but not in line_add_component, so a recount can give less.
    if (reads_as_alnum(*member) && !first_choice(*member)->flags.has(ChoiceFlag::misfit)) ++line.alnum_count;
  }
}

// Turns only the groups; the line's own sides, slope and fits keep their old values.
void line_rotate(BK_LINE& line, Turn turn, I2COORD page_size) {
  for (DLIST<CHAR_GROUP>* groups : {&line.members, &line.held_out, &line.set_aside}) {
    for (CHAR_GROUP* group : *groups) group_rotate(*group, turn, page_size);
  }
}

void rebuild_component_infos(BK_LINE& line) {
  // The sizes are left without first and last members, so callers that need these must set them
  // again afterwards.
  for (TEXT_SIZE* size : line.word_sizes) size->first_member = size->last_member = nullptr;
  free_component_info_list(line.infos);
  for (CHAR_GROUP* member : line.members) {
    // bottom_offset is measured from the base row, so a member without one gets no info. A bottom
    // of 120 over a base of 118 gives 2.
    if (member->rows.base == kUnsetRow) continue;
    if (member->flags.has_any(Flags(GroupFlag::subscript) | GroupFlag::superscript)) continue;
    auto* info = new COMPONENT_INFO;
    component_info_fill(*info, *member);
    info->rows = member->rows;
    info->bottom_offset = member->box.bottom - member->rows.base;
    line.infos.append_at_end(info);
  }
}

// Without an info of the member's own, the one with the largest horizontal overlap is taken, the
// earlier on a tie. Null comes back only when the line has no infos.
COMPONENT_INFO* line_find_info(const BK_LINE& line, const CHAR_GROUP& member) {
  COMPONENT_INFO* best = nullptr;
  int best_overlap = INT_MIN;
  for (COMPONENT_INFO* info : line.infos) {
    if (info->group == &member) return info;
    const int overlap = info->box.h_overlap(member.box);
    if (overlap > best_overlap) {
      best = info;
      best_overlap = overlap;
    }
    // Relies on infos running from left to right. It is tested after the overlap, so the first
    // info beyond the member can still be chosen.
    if (ends_before(member.box, *info)) break;
  }
  return best;
}

void line_reposition_info(BK_LINE& line, COMPONENT_INFO& info) {
  // Taken out first, so that the search can't stop at the info itself. Members and infos are then
  // walked in step, which needs the other infos to be in member order; `next` ends at the first
  // one not belonging to an earlier member.
  line.infos.remove(&info);
  COMPONENT_INFO* next = line.infos.front();
  for (const CHAR_GROUP* member : line.members) {
    if (member == info.group) break;
    while (next && next->group == member) next = line.infos.next_of(next);
  }
  if (next) {
    DLIST_ITERATOR<COMPONENT_INFO>(line.infos, next).insert_before(&info);
  } else {
    line.infos.append_at_end(&info);
  }
}

}  // namespace tevk
