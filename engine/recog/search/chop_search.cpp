/*
 * Searches depth first, with backtracking, for cuts and joins that make the groups read as the
 * text, and keeps no cut until the whole text fits. `read_from` picks a first piece,
 * `starts_with_piece` has it recognized, and `goes_on` takes the matched characters off the text
 * and calls `read_from` for the groups behind. A cut puts its two halves into the list while that
 * recursion runs and takes them out afterwards. Success is noted on the way back, so `cuts_` and
 * `pieces_` begin with the deepest step, and `carry_out` walks both backwards.
 */
#include "engine/recog/search/chop_search.h"

#include <algorithm>
#include <ranges>
#include <utility>
#include <vector>

#include "engine/chop/separator_chopper.h"
#include "engine/chop/vector/vector_chopper.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/recog/choices/choice_combination.h"

namespace tevk {
namespace {

/// Characters that one search may show to the classifiers.
constexpr int kMostReadings = 60;

bool is_read(const CHOICE& choice) {
  const bool is_guess = choice.source == CHOICE_SOURCE::AMBI || choice.source == CHOICE_SOURCE::WILDCARD;
  return !is_guess && !choice.flags.has(ChoiceFlag::duplicate);
}

/// Tries cuts on copies of the groups. The last of them is made first: each lies in what the one before left.
class ChopSearch {
 public:
  ChopSearch(const WordSpan& span, int font_id)
      : region_(span.region), groups_(span.region.groups), end_(span.end), font_id_(font_id) {}

  bool run(CHAR_GROUP* first, std::u16string_view text) {
    if (!read_from(first, text)) return false;
    carry_out(first);
    return true;
  }

 private:
  struct Cut {
    CHAR_GROUP* group;
    TrialSplit split;
  };

  /// Whether the groups from `first` up to the end can be cut and joined into the characters of the text.
  bool read_from(CHAR_GROUP* first, std::u16string_view text) {
    if (first == end_ || text.empty()) return first == end_ && text.empty();
    // A reading that counts uses up at least one character, so with one left a single piece has to
    // take all the remaining groups.
    if (text.size() == 1) return starts_with_piece(first, end_, text);
    for (CHAR_GROUP* group : GroupRun(first, end_, groups_)) {
      if (can_be_cut(first, *group, text)) return true;
    }
    // Without a cut, the piece grows group by group: first one group, then two joined, up to all
    // that are left.
    for (CHAR_GROUP* last : GroupRun(first, end_, groups_)) {
      if (starts_with_piece(first, groups_.next_of(last), text)) return true;
    }
    return false;
  }

  /// Whether the piece up to `end` reads as the beginning of the text, and what follows as the rest.
  bool starts_with_piece(CHAR_GROUP* first, CHAR_GROUP* end, std::u16string_view text) {
    // A result that the group has already is borrowed; one that is made here belongs to this call
    // and is freed once the recursion is done with it.
    CHAR_RESULT* known = result_over(*first, end);
    CHAR_RESULT* result = known ? known : result_make_span(first, end, groups_, true);
    if (!result) return false;
    const bool found = (result->flags.has(ResultFlag::classified) || recognize(*result)) && goes_on(*result, end, text);
    if (!known) result_free(result);
    if (!found) return false;
    // Counted while the trial halves still stand in the list, because `carry_out` steps over the
    // same groups once the cuts are final.
    int count = 0;
    for ([[maybe_unused]] const CHAR_GROUP* group : GroupRun(first, end, groups_)) ++count;
    pieces_.push_back(count);
    return true;
  }
  bool goes_on(const CHAR_RESULT& result, CHAR_GROUP* end, std::u16string_view text) {
    for (const CHOICE* choice : result.choices) {
      const std::u16string_view codes = choice_codes(*choice);
      // A choice without codes would use up groups but no text, so it can't be part of a way. A
      // choice of two codes takes two characters off the text at once.
      if (!is_read(*choice) || codes.empty() || !text.starts_with(codes)) continue;
      if (read_from(end, text.substr(codes.size()))) return true;
    }
    return false;
  }
  bool recognize(CHAR_RESULT& result) {
    // The count is shared by all branches and never goes back, so a long search ends by failing
    // here.
    if (readings_ == kMostReadings) return false;
    ++readings_;
    recognize_piece(result, font_id_, region_);
    return true;
  }

  bool can_be_cut(CHAR_GROUP* first, CHAR_GROUP& group, std::u16string_view text) {
    if (CHAR_RESULT* single = result_list_find_single(group.starting_results)) {
      const auto cut = sepchop_find_cut({*single, groups_});
      if (cut && reads_when_cut(first, group, split_outlines_by_projection(group, *cut, groups_), text)) return true;
    }
    place_pending_chops(group);
    for (const POLY_STEP* outline : group.outlines) {
      std::vector<CHOP*> starts;
      for (CHOP* chop : outline->chop_list()) {
        if (chop->side < 0 && !chop->next && chop->partner) starts.push_back(chop);
      }
      // The highest values go first, since readings may run out before all chains were tried.
      std::ranges::stable_sort(starts, std::greater(), &CHOP::value);
      for (CHOP* start : starts) {
        // The cut works on a copy of the chain, so the outline's own chops are there for the next
        // start.
        DLIST<CHOP> chain;
        copy_chop_chain(*start, chain);
        TrialSplit split = group_cut_at_chops(&group, chain, group_slant(group), groups_);
        clear_chop_list(chain);
        if (reads_when_cut(first, group, std::move(split), text)) return true;
      }
    }
    return false;
  }
  bool reads_when_cut(CHAR_GROUP* first, CHAR_GROUP& group, TrialSplit split, std::u16string_view text) {
    if (!split.left || readings_ == kMostReadings) return false;
    // The halves are taken out again even on success: outer cuts have yet to be undone in their
    // turn, and `carry_out` makes them all final later.
    group_show_split(&group, split, groups_);
    // While the halves are shown they stand for the group, so a piece that began with the group
    // begins with its left half. The piece ends right behind that half, which makes the cut one of
    // its borders.
    const bool found = starts_with_piece(first == &group ? split.left : first, split.right, text);
    group_hide_split(&group, split, groups_);
    if (found) cuts_.push_back({&group, std::move(split)});
    return found;
  }

  void carry_out(CHAR_GROUP* first) {
    // The outermost cut comes first, because a later one may divide the right half that it leaves.
    for (auto& [group, split] : std::views::reverse(cuts_)) {
      if (group == first) first = split.left;
      group_commit_split(group, split, groups_, region_);
    }
    add_result(first, end_);  // what it was before stays possible
    // If B is cut in A B and the text reads as A B1 | B2, the deeper piece was noted first and
    // `pieces_` is {1, 2}. Backwards that gives two groups, then one.
    for (const int count : std::views::reverse(pieces_)) {
      CHAR_GROUP* end = first;
      for (int i = 0; i < count; ++i) end = groups_.next_of(end);
      add_result(first, end);
      first = end;
    }
  }
  void add_result(CHAR_GROUP* first, CHAR_GROUP* end) {
    if (result_over(*first, end)) return;
    CHAR_RESULT* result = result_make_span(first, end, groups_, false);
    if (result) recognize_piece(*result, font_id_, region_);
  }

  POLY_REGN& region_;
  DLIST<CHAR_GROUP>& groups_;
  CHAR_GROUP* end_;
  int font_id_;
  int readings_ = 0;
  // Of the way that was found, the last ones first
  std::vector<Cut> cuts_;
  std::vector<int> pieces_;  // by their groups
};

}  // namespace

bool search_chops_in_span(const WordSpan& span, std::u16string_view text, int font_id) {
  return ChopSearch(span, font_id).run(span.first, text);
}

}  // namespace tevk
