/*
 * Follows results from group to group, with backtracking, until their scored choices spell the
 * whole text. Where a place offers no choice that counts, `reads_without_specks` tries one speck
 * size after another, each on regrouped copies that are lent to the region and read there. Once
 * copies read as the rest of the text, `regroup_span_by_targets` does the same to the real groups
 * by moving outlines between them. Copies are read with regrouping switched off, so this goes one
 * level deep.
 */
#include "engine/recog/search/pinned_search.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <unordered_set>
#include <vector>

#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_links.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/borrowed_groups.h"
#include "engine/recog/choices/choice_combination.h"

namespace tevk {
namespace {

/// Sizes of specks that one search leaves out after each other.
constexpr int kMostRegroupings = 10;

// A guess may stand for a character that nobody saw in the image, so it can't show where the text
// lies.
bool is_pinned(const CHOICE& choice) {
  const bool is_guess = choice.source == CHOICE_SOURCE::AMBI || choice.source == CHOICE_SOURCE::WILDCARD;
  return choice.flags.has(ChoiceFlag::scored) && !choice.flags.has(ChoiceFlag::duplicate) && !is_guess;
}

int group_count(const GroupRun& run) {
  int count = 0;
  for ([[maybe_unused]] const CHAR_GROUP* group : run) ++count;
  return count;
}

class PinnedSearch {
 public:
  PinnedSearch(const WordSpan& span, int font_id) : span_(span), font_id_(font_id), first_(span.first) {}

  PinnedReading run(std::u16string_view text) {
    const bool found = reads_as(span_.first, span_.end, text, true);
    return {.found = found, .regrouped = regrouped_, .first = first_};
  }

 private:
  /// Whether results from `first` to `end` read as the text. Without any reading at its beginning, specks may be in the
  /// way.
  bool reads_as(CHAR_GROUP* first, CHAR_GROUP* end, std::u16string_view text, bool may_regroup) {
    // Both the end of the span and the end of the list close a chain, which counts if no text is
    // left over.
    if (first == end || !first) return text.empty();
    bool tried = false;
    const int longest = group_count({first, end, span_.region.groups});
    for (const CHAR_RESULT* result : first->starting_results) {
      // A result over more groups than are left would jump past the end of the span.
      if (result->group_count > longest) continue;
      for (const CHOICE* choice : result->choices) {
        if (!is_pinned(*choice)) continue;
        // Set before the text is compared: a reading that says something else is a plain mismatch,
        // and only a place without readings is blamed on specks.
        tried = true;
        const std::u16string_view codes = choice_codes(*choice);
        if (codes.empty() || !text.starts_with(codes)) continue;
        if (reads_as(result->end_group, end, text.substr(codes.size()), may_regroup)) return true;
      }
    }
    return !tried && may_regroup && end && reads_without_specks(first, end, text);
  }

  bool reads_without_specks(CHAR_GROUP* first, CHAR_GROUP* end, std::u16string_view text) {
    // Starting at -1 lets outlines of area 0 count. Each further size is strictly larger, so
    // specks of equal area share one round.
    std::optional<int> speck = next_speck(first, end, -1);
    for (int i = 0; speck && i < kMostRegroupings; ++i) {
      if (reads_without(*speck, first, end, text)) return true;
      speck = next_speck(first, end, *speck);
    }
    return false;
  }

  /// The area of the smallest outlines above a limit, as long as that is no more than a speck's.
  std::optional<int> next_speck(CHAR_GROUP* first, CHAR_GROUP* end, int above) const {
    const int height = first->rows.base - first->rows.mean;
    std::optional<int> least;
    for (const CHAR_GROUP* group : GroupRun(first, end, span_.region.groups)) {
      for (const POLY_STEP* outline : group->outlines) {
        const int area = std::abs(outline->area_with_holes());
        // With a height of 20 the limit is 20 * 20 / 10 = 40: an outline of area 40 still counts
        // as a speck, one of 41 doesn't.
        if (area > above && area <= height * height / 10 && (!least || area < *least)) least = area;
      }
    }
    return least;
  }

  bool reads_without(int speck, CHAR_GROUP* first, CHAR_GROUP* end, std::u16string_view text) {
    const int count = group_count({first, end, span_.region.groups});
    OwnedGroups copies;
    group_regroup_region({.first = first, .stop = end, .limited_count = count, .area_limit = speck},
                         span_.region.groups, copies);
    // So a text of three characters needs at least four copies.
    if (copies.size() <= text.size()) return false;  // the last one is the end's
    if (!copies_read_as(copies, text)) return false;
    // The text is matched to its end by now, and each caller passes the success on, so nobody goes
    // back to the results that this changes.
    CHAR_GROUP* new_first = regroup_span_by_targets(copies, {span_.region, first, end});
    // A regrouping further inside leaves the beginning of the span as it was.
    if (first == span_.first) first_ = new_first;
    regrouped_ = true;
    return true;
  }

  bool copies_read_as(OwnedGroups& copies, std::u16string_view text) {
    // While this scope lasts the region's list holds the copies, so the end and the loop below are
    // taken from that list and not from the span.
    const BorrowedGroups scope(copies, span_.region);
    DLIST<CHAR_GROUP>& groups = span_.region.groups;
    CHAR_GROUP* end = groups.back();
    for (CHAR_GROUP* group : GroupRun(groups.front(), end, groups)) {
      for (CHAR_RESULT* result : group->starting_results) {
        // Results that brought choices along aren't read again; the others lose their marks of an
        // earlier reading first.
        if (!result->choices.empty()) continue;
        result->flags.clear(Flags(ResultFlag::asked) | ResultFlag::classified);
        recognize_piece(*result, font_id_, span_.region);
      }
    }
    return reads_as(groups.front(), end, text, false);
  }

  WordSpan span_;
  int font_id_;
  CHAR_GROUP* first_;
  bool regrouped_ = false;
};

/// Moves the outlines that aren't kept into a group that stands in no list yet; null when all are.
CHAR_GROUP* split_off(CHAR_GROUP& group, const std::unordered_set<const POLY_STEP*>& kept) {
  ISLIST<POLY_STEP> stay;
  ISLIST<POLY_STEP> leave;
  while (POLY_STEP* outline = group.outlines.pop_front()) {
    (kept.contains(outline) ? stay : leave).append_at_end(outline);
  }
  const bool is_split = !leave.empty();
  // The box starts anew only where some outlines go and some stay. A group that loses all of them
  // keeps its old box.
  group.box = is_split && !stay.empty() ? I2BOX() : group.box;
  // Needed even if nothing leaves, since the loop above has emptied the group.
  group_move_outline_boxes(group, stay);
  if (!is_split) return nullptr;
  group_forget_measures(group);
  CHAR_GROUP* piece = group_init_copy(group);
  group_move_outline_boxes(*piece, leave);
  return piece;
}

}  // namespace

PinnedReading chop_span_to_text(const WordSpan& span, std::u16string_view text, int font_id) {
  return PinnedSearch(span, font_id).run(text);
}

CHAR_GROUP* regroup_span_by_targets(const DLIST<CHAR_GROUP>& targets, const WordSpan& span) {
  // Outlines are told apart by address, so the targets must hold the very outlines of the region,
  // not clones.
  std::unordered_set<const POLY_STEP*> kept;
  for (const CHAR_GROUP* target : targets) kept.insert(target->outlines.begin(), target->outlines.end());

  DLIST<CHAR_GROUP>& groups = span.region.groups;
  // Listed beforehand, because the pieces are put in before the span's end and a running walk
  // would come upon them. The span may not be empty, as its last group is where the pieces are
  // attached.
  std::vector<CHAR_GROUP*> own;
  for (CHAR_GROUP* group : GroupRun(span.first, span.end, groups)) own.push_back(group);
  CHAR_GROUP* place = own.back();
  CHAR_GROUP* behind = nullptr;  // the first group that follows the span now
  for (CHAR_GROUP* group : own) {
    CHAR_GROUP* piece = split_off(*group, kept);
    if (!piece) continue;
    DLIST_ITERATOR<CHAR_GROUP>(groups, place).append_after(piece);
    // Each piece begins with a result up to the span's end. When another piece follows, that
    // result is shortened to end there, so the pieces form a chain.
    if (place != own.back()) result_set_end(*place->starting_results.front(), piece);
    group_add_result(piece, span.end);
    if (!behind) behind = piece;
    place = piece;
  }
  if (!behind) return span.first;
  // Otherwise results that closed the span would now reach over the split-off pieces as well.
  for (CHAR_GROUP* group : own) {
    for (CHAR_RESULT* result : group->starting_results) {
      if (result->end_group == span.end) result_set_end(*result, behind);
    }
  }
  CHAR_GROUP* first = span.first;
  for (CHAR_GROUP* group : own) {
    // In a span A B C where B is nothing but a speck, its outline moves to a piece P behind C, and
    // the empty B is removed unless it carries a break.
    if (!group->outlines.empty() || group->space_kind != BreakKind::none) continue;
    CHAR_GROUP* next = group_remove(group, span.region, -1);
    if (group == first) first = next;
  }
  // Comes last, because the removals change how many groups lie between a result's ends.
  recount_results(behind, groups);
  return first;
}

}  // namespace tevk
