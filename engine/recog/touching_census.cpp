/*
 * Measures how wide a region's characters are, and what share of its groups hold several
 * characters or only part of one. A first mean width comes from the boxes alone; each counted
 * group is then scored and sorted into touching, pieces or ordinary by comparing it with that
 * width. The ordinary groups give the final width, and the counts become the region's split_rate
 * and join_rate. The order matters, since the sorting reads the char_width that the first step
 * stores.
 */
#include "engine/recog/touching_census.h"

#include <algorithm>

#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "engine/recog/choices/context_costs.h"
#include "engine/recog/choices/context_keys.h"
#include "engine/recog/pieces/join_recognition.h"
#include "engine/recog/region_pass.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Costs from which on a group is rather several characters, or rather a part of one.
INT_THRESHOLD least_cost_of_whole{-10234};
INT_THRESHOLD least_cost_of_complete{-1824};

// With fewer counted groups than this both rates stay 0, as a single group would shift the shares
// too much.
INT_THRESHOLD fewest_for_shares{10};  // groups

struct Census {
  int touching = 0;
  int pieces = 0;
  int ordinary = 0;
  int ordinary_width = 0;

  int total() const { return touching + pieces + ordinary; }
};

// kNotScored is tested first, so that a missing cost never passes for a low one.
bool is_below(int cost, int limit) { return cost != CHAR_RESULT::kNotScored && cost < limit; }

/// For groups that were put together as one character.
bool has_too_many_outlines(const CHAR_GROUP& group, const CHOICE& choice) {
  // The high byte 0x20 covers U+2000 to U+20FF: an em dash, U+2014, is suspect from two outlines
  // on, a letter only from four.
  const bool is_mark = choice.codes[0] >> 8 == 0x20;  // dashes, quotation marks, bullets
  return group.outlines.size() > (is_mark ? 1u : 3u);
}
bool reaches_over_next(const CHAR_GROUP& group, const DLIST<CHAR_GROUP>& groups) {
  const CHAR_GROUP* next = groups.next_of(&group);
  return next && next->space_kind == BreakKind::none && next->box.left < group.box.right;
}

// Outside pitch cells, width and cost decide, and touching wins if both tests hold. In a pitch
// cell the width says little, so outlines and overlap decide, and there a piece wins. A cell
// without a best choice counts as ordinary.
void count_group(const CHAR_GROUP& group, const CHAR_RESULT& result, const POLY_REGN& region, Census& census) {
  const int width = group.box.width();
  bool is_touching = false, is_piece = false;
  if (!group.flags.has(GroupFlag::pitch_cell)) {
    is_touching = is_wider_than_letters(group.box, group.rows) ||
                  (is_below(result.context_cost, least_cost_of_whole) && width > region.char_width);
    is_piece = is_below(result.second_context_cost, least_cost_of_complete) && width < region.char_width;
  } else if (const CHOICE* choice = result_best_choice(result)) {
    is_piece = has_too_many_outlines(group, *choice);
    is_touching = !is_piece && reaches_over_next(group, region.groups);
  }
  if (is_touching) {
    ++census.touching;
  } else if (is_piece) {
    ++census.pieces;
  } else {
    ++census.ordinary;
    // Only ordinary widths are summed, so that joined or broken characters don't distort the
    // region's final width.
    census.ordinary_width += width;
  }
}

/// The result of a group that counts; null for spaces, leaders and what was set by hand.
CHAR_RESULT* counted_result(const CHAR_GROUP& group) {
  if (group.space_kind != BreakKind::none || group.flags.has(GroupFlag::row_repeat)) return nullptr;
  CHAR_RESULT* result = group.starting_results.front();
  return result && !result->flags.has(ResultFlag::set_by_hand) ? result : nullptr;
}

int mean_width(int sum, int count) { return count > 0 ? trunc_plus_half(static_cast<double>(sum) / count) : 0; }

/// Small letters are about as wide as they are high.
int letters_in(const CHAR_GROUP& group) {
  // Half the box height steps in where the rows lie too close together. With an x-height of 20 and
  // a width of 65, a group that is too wide counts as 65 / 20 = 3 letters.
  const int x_height = std::max(group.rows.base - group.rows.mean, group.box.height() / 2);
  return is_wider_than_letters(group.box, group.rows) ? std::max(1, group.box.width() / std::max(1, x_height)) : 1;
}

// Wide groups count as several letters: boxes of 20 and 60 with an x-height of 20 give 80 / 4 =
// 20, not 40.
int mean_letter_width(const POLY_REGN& region) {
  int sum = 0, count = 0;
  for (const CHAR_GROUP* group : region.groups) {
    if (!counted_result(*group)) continue;
    sum += group->box.width();
    count += letters_in(*group);
  }
  return mean_width(sum, count);
}

void count_region(POLY_REGN& region) {
  region.char_width = mean_letter_width(region);
  Census census;
  for (const CHAR_GROUP* group : region.groups) {
    CHAR_RESULT* result = counted_result(*group);
    if (!result) continue;
    // Must precede count_group, which reads the result's costs and best choice.
    score_result(*result, region);
    count_group(*group, *result, region, census);
  }
  // Without any ordinary group the first estimate stays.
  if (census.ordinary > 0) region.char_width = mean_width(census.ordinary_width, census.ordinary);
  // Of 12 groups with 3 touching, split_rate is 0.25; of 9 with 3 it is 0.
  const bool is_known = census.total() >= fewest_for_shares;
  const auto share = [&](int count) { return is_known ? static_cast<float>(count) / census.total() : 0.0f; };
  region.split_rate = share(census.touching);
  region.join_rate = share(census.pieces);
}

}  // namespace

void count_touching_characters(const ISLIST<POLY_REGN>& regions) {
  pass_over_regions(regions, {.start = 20, .span = 4}, count_region);
}

}  // namespace tevk
