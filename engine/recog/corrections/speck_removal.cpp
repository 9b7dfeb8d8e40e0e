/*
 * Moves specks out of the letter groups of each region into groups of their own among the noise,
 * by one of two tests: an area limit with exceptions for dots, accents and noisy print, or the
 * side lengths against the measured dot size. A group that lost something is classified again, or
 * removed if nothing is left. Regions emptied this way can then go too. Both walks take the next
 * group from the step that may have removed the present one.
 */
#include "engine/recog/corrections/speck_removal.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/blocking/noise/dot_measures.h"
#include "engine/blocking/noise/noise_limit.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/recog/classification.h"
#include "host/base/list_moves.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Nonzero, it ends the pass before any region is looked at.
INT_THRESHOLD keeps_specks{0};
INT_THRESHOLD keeps_specks_at_edges{0};  // of noisy letters: their upper and lower ends may have come off

constexpr int kHungarian = 19;
constexpr float kNoisy = 0.1f, kManySpecks = 0.1f;

int area_of(const POLY_STEP* outline) { return std::abs(outline->area); }

/// Moves an outline, which belongs to no group any more, to a group of its own.
void set_apart(POLY_STEP* outline, const CHAR_GROUP& group, POLY_REGN& region) {
  // The copy goes to noise_groups and not to groups, so the walk over the letters doesn't meet it.
  CHAR_GROUP* speck = group_init_copy(group);
  ISLIST<POLY_STEP> outlines;
  outlines.append_at_end(outline);
  group_move_outline_boxes(*speck, outlines);
  region.noise_groups.append_at_end(speck);
}

void classify_again(CHAR_GROUP& group, POLY_REGN& region) {
  ISLIST<POLY_STEP> none;
  group_move_outline_boxes(group, none);
  CHAR_RESULT* result = group.starting_results.front();
  if (!result) return;
  // The new box, the cleared choices and the cleared flag have to be in place before the
  // classifier is called, or it would start from the reading with the specks.
  result->box = group.box;
  result_clear_choices(*result);
  result->flags.clear(ResultFlag::asked);
  classify_blob_with_set(*result, region, BlobPass::all);
}

/// Reads a group that has lost specks once more, or removes it when nothing is left. Answers the next one.
CHAR_GROUP* finish_group(CHAR_GROUP* group, POLY_REGN& region) {
  // The group may be gone after this, so callers go on from the answer and don't touch the old
  // pointer.
  if (group->outlines.empty()) return group_remove(group, region, 0);
  classify_again(*group, region);
  return region.groups.next_of(group);
}

/// Takes the specks of one region out of its groups.
class SpeckRemoval {
 public:
  // The limit is found once, before the first speck goes, so removals don't shift it for later
  // groups.
  explicit SpeckRemoval(POLY_REGN& region)
      : region_(region), limit_(find_noise_limit(region, measure_region_dots(region))) {
    region.noise_limit = limit_.area;
  }

  void run() {
    CHAR_GROUP* group = region_.groups.front();
    while (group) {
      if (group->starting_results.size() > 1) {
        group = behind_combined(group);
      } else if (group->space_kind != BreakKind::none || !remove_specks(*group)) {
        group = region_.groups.next_of(group);
      } else {
        group = finish_group(group, region_);
      }
    }
  }

 private:
  /// Passes over the groups that are also read together, and the one behind them.
  CHAR_GROUP* behind_combined(CHAR_GROUP* group) const {
    while (group && group->starting_results.size() > 1) {
      int count = 1;
      // The longest result that starts here sets how far to go. If A starts results of one and of
      // two groups, B is skipped with it; C, if it starts a single result, ends the loop and is
      // passed over as well, and D is the answer.
      for (const CHAR_RESULT* result : group->starting_results) count = std::max<int>(count, result->group_count);
      for (; group && count > 0; --count) group = region_.groups.next_of(group);
    }
    return group ? region_.groups.next_of(group) : nullptr;
  }

  /// Whether the group lost any.
  bool remove_specks(CHAR_GROUP& group) {
    const bool had_inner_specks = remove_inner_specks(group);
    // Specks are collected first and removed afterwards: belongs_to_letter() compares an outline
    // with the others of the group, which must all still be there.
    std::vector<POLY_STEP*> specks;
    for (POLY_STEP* outline : group.outlines) {
      if (area_of(outline) <= limit_.area && (limit_.is_final || !belongs_to_letter(*outline, group))) {
        specks.push_back(outline);
      }
    }
    for (POLY_STEP* speck : specks) {
      group.outlines.remove(speck);
      set_apart(speck, group, region_);
    }
    return had_inner_specks || !specks.empty();
  }

  /// Specks in the holes of letters.
  bool remove_inner_specks(const CHAR_GROUP& group) {
    std::vector<POLY_BASE*> specks;
    for (const POLY_STEP* outline : group.outlines) {
      for (const POLY_BASE* hole : outline->children) {
        for (POLY_BASE* inner : hole->children) {
          // In holes the area alone decides; the exceptions for dots and accents aren't asked.
          if (inner->kind == POLYT_STEP && inner->area <= limit_.area) specks.push_back(inner);
        }
      }
    }
    for (POLY_BASE* speck : specks) {
      // The parent is needed to unlink the speck, so it is cleared only after this.
      speck->parent->children.remove(speck);
      speck->parent = nullptr;
      region_.nodes.append_at_end(speck);
      set_apart(as_chain(speck), group, region_);
    }
    return !specks.empty();
  }

  /// Whether a small outline is rather a dot, an accent or a broken-off part.
  bool belongs_to_letter(const POLY_STEP& outline, const CHAR_GROUP& group) const {
    constexpr float kWholeLetters = 1.15f;  // outlines in a group
    const int area = area_of(&outline);
    const bool has_others = group.outlines.size() > 1;
    // With a limit of 10, an outline of area 6 stays if it has company and the region's groups
    // hold more than 1.15 outlines on average.
    if (has_others && region_.outlines_per_group > kWholeLetters && area > 0.5f * limit_.area) return true;
    if (has_thick_strokes(region_) && area > 0.8f * region_.dot_area) return true;
    if (keeps_specks_at_edges && region_.noise_stat > kNoisy && lies_at_edge(outline, group)) return true;
    if (!has_others) return area >= 5 && is_ink_of_noisy_text(area);
    return is_accent(outline, group) || is_ink_of_noisy_text(area);
  }
  /// Whether an outline lies in the others, near their upper or lower end.
  static bool lies_at_edge(const POLY_STEP& outline, const CHAR_GROUP& group) {
    constexpr int kLeastArea = 3;
    constexpr double kEdge = 0.2;  // of their height
    I2BOX others;
    for (const POLY_STEP* other : group.outlines) {
      if (other != &outline && area_of(other) >= kLeastArea) others |= other->box;
    }
    const double edge = kEdge * others.height();
    return others.contains(outline.box) &&
           (outline.box.bottom <= others.top + edge || outline.box.top >= others.bottom - edge);
  }
  bool is_accent(const POLY_STEP& outline, const CHAR_GROUP& group) const {
    if (region_.language != kHungarian || area_of(&outline) < 3) return false;
    const POLY_STEP* largest = group.outlines.front();
    for (const POLY_STEP* other : group.outlines) {
      if (area_of(other) > area_of(largest)) largest = other;
    }
    // Rows grow downwards: the outline must end above the top of the largest one. The largest
    // itself can't pass this.
    return largest->box.top > outline.box.bottom;
  }
  /// Where noise was measured that isn't made of specks, small outlines are mostly text.
  bool is_ink_of_noisy_text(int area) const {
    constexpr float kSomeNoise = 0.06f, kSpeckled = 0.6f;
    const float noise = region_.noise_stat, specks = region_.speck_share;
    // The larger the outline, the less noise is asked for. With noise 0.1 and a speck share of 0.5
    // the first two lines fail, since 0.1 is below 0.12 and 0.4 below 0.5; the third holds with
    // 0.8 over 0.5, so area 5 is kept and area 4 isn't.
    return (area > 1 && noise > 2 * kSomeNoise && specks < 1) ||
           (area > 2 && noise > kSomeNoise && specks < kSpeckled && 4 * noise > specks) ||
           (area > 4 && noise > 0.7f * kSomeNoise && specks < 1.3f * kSpeckled && 8 * noise > specks);
  }

  POLY_REGN& region_;
  const NoiseLimit limit_;
};

void remove_dot_sized_specks(POLY_REGN& region) {
  constexpr float kUsualDot = 3, kSmallestDot = 2.5f;  // pixels
  const SpeckCounts specks = measure_dot_size(region);
  const float dot = region.dot_size > 0 ? region.dot_size : kUsualDot;
  if (dot <= kSmallestDot) return;
  int side = dot > 5.5f ? 3 : dot > 3.5f ? 2 : 1;
  const bool are_many = specks.tiny[side] > kManySpecks * specks.groups;
  // Many specks lower the bounds, so the side can grow but not shrink: a dot of 3.3 goes from 1 to
  // 2, one of 5 from 2 to 3, one of 4 stays at 2.
  if (are_many) side = dot > 4.25f ? 3 : dot > 3.1f ? 2 : 1;

  const bool takes_loose_ones = are_many || region.noise_stat < kNoisy;
  const auto is_speck = [&](const POLY_STEP& outline) {
    const int longest = std::max(outline.box.width(), outline.box.height());
    // For a side of 2 this also takes thin outlines up to 4 long with an area of at most 5.
    return longest <= side || (takes_loose_ones && longest <= 2 * side && area_of(&outline) <= side * side + 1);
  };
  for (CHAR_GROUP* group = region.groups.front(); group;) {
    const std::size_t count = group->outlines.size();
    if (group->space_kind == BreakKind::none) {
      take_matching(group->outlines, is_speck, [&](POLY_STEP* speck) { set_apart(speck, *group, region); });
    }
    group = group->outlines.size() < count ? finish_group(group, region) : region.groups.next_of(group);
  }
}

}  // namespace

void post_blocking_noise_pass(ISLIST<POLY_REGN>& regions, DLIST<POLY_BASE>& tree) {
  if (keeps_specks) return;
  ISLIST_ITERATOR<POLY_REGN> at(regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    const bool is_searched = !region->test_flags(RegionFlag::dot_matrix);
    if (is_searched && goes_by_dot_size) {
      remove_dot_sized_specks(*region);
    } else if (is_searched) {
      SpeckRemoval(*region).run();
    }
    // When specks go by area, a region hinted to be text stays even if it is empty.
    const bool may_go = is_searched && (goes_by_dot_size || region->text_hint() != Hint::yes);
    if (may_go && region->groups.empty()) {
      // remove() already leaves the iterator at the following region; another next() would skip
      // one.
      remove_empty_region(at.remove(), tree);
    } else {
      at.next();
    }
  }
}

}  // namespace tevk
