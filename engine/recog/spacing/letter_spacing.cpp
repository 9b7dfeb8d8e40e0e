/*
 * Finds runs of one-letter words and joins them by removing the narrow spaces between them.
 * LETTER_RUN_COUNTER gathers the number and total width of those spaces while a line is filled;
 * the join functions derive a width limit from these and walk the line with a sliding window of
 * groups. Removed spaces are freed, and results that ended at them need linking anew afterwards.
 */
#include "engine/recog/spacing/letter_spacing.h"

#include <algorithm>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_links.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

bool is_space(const CHAR_GROUP* group) { return group && group->space_kind != BreakKind::none; }

bool is_letter(const CHAR_GROUP& group) {
  const CHAR_RESULT* result = group.starting_results.front();
  const CHOICE* choice = result ? result_best_choice(*result) : nullptr;
  return choice && ChrUIsAlpha(choice_code_at(*choice, 0));
}
/// One of the pieces that a character was cut into.
bool is_piece(const CHAR_GROUP* group) {
  const CHAR_RESULT* result = group ? group->starting_results.front() : nullptr;
  return result && result->flags.has(ResultFlag::cut_piece);
}
bool counts_as_letter(const CHAR_GROUP& group) { return is_letter(group) || is_piece(&group); }

/// Up to this width spaces are those between letters: a quarter more than their mean.
float widest_letter_space(LetterSpaces spaces) {
  // Needs a count above 0, which both callers check first. Three spaces with a sum of 24 have a
  // mean of 8 and give a limit of 10.
  return static_cast<float>(spaces.width_sum) * 5.0f / static_cast<float>(spaces.count * 4);
}

void mark_letter_spaced(const CHAR_GROUP* group) {
  if (CHAR_RESULT* result = group ? group->starting_results.front() : nullptr) {
    result->flags.set(ResultFlag::letter_spaced);
  }
}
void mark_letter_spaced(const CHAR_GROUP* from, const CHAR_GROUP* end, const DLIST<CHAR_GROUP>& groups) {
  for (; from != end; from = groups.next_of(from)) mark_letter_spaced(from);
}

/// Takes a space out of the list; what ended at it has no end until all results are linked anew.
void remove_space(CHAR_GROUP* space, DLIST<CHAR_GROUP>& groups) {
  // The group in front is marked while the list still links it to the space, and the ends are
  // moved off the space before it is freed.
  mark_letter_spaced(groups.previous_of(space));
  move_ends(*space, nullptr);
  groups.remove(space);
  group_free(space);
}

}  // namespace

void LETTER_RUN_COUNTER::add_to_word(const CHAR_GROUP& group) {
  // A further piece of a cut character leaves the word a single letter; anything else ends the
  // run.
  if (is_piece(&group)) return;
  is_single_ = false;
  run_ = 0;
}

void LETTER_RUN_COUNTER::begin_word(const CHAR_GROUP& group) {
  if (!is_single_) {
    run_ = 0;
  } else if (counts_as_letter(group)) {
    // The space before the new letter isn't in the list yet, so the one before the previous letter
    // is counted, one step late. If the 'T' of "T i t l e" isn't announced, the run is 4 at the
    // 'e' with three spaces counted, and end_line makes it 5 and four.
    if (run_ > 0) count_space_before(groups_.back());
    longest_run_ = std::max(longest_run_, ++run_);
  }
  is_single_ = true;
}

void LETTER_RUN_COUNTER::end_line() {
  const CHAR_GROUP* last = groups_.back();
  if (!is_single_ || run_ < 1 || !counts_as_letter(*last)) return;
  count_space_before(last);
  longest_run_ = std::max(longest_run_, run_ + 1);
}

void LETTER_RUN_COUNTER::count_space_before(const CHAR_GROUP* letter) {
  ++spaces_.count;
  if (const CHAR_GROUP* space = groups_.previous_of(letter)) spaces_.width_sum += space->box.width();
}

void join_letter_spaced_words(LetterSpaces spaces, CHAR_GROUP* first, DLIST<CHAR_GROUP>& groups) {
  if (spaces.count == 0) return;
  const float limit = widest_letter_space(spaces);
  const CHAR_GROUP* const last = groups.back();
  bool was_single = false;  // the word before was one letter
  // Looks at a space once the group behind the next one is known.
  CHAR_GROUP* space = nullptr;
  CHAR_GROUP* behind = nullptr;
  for (CHAR_GROUP* group = first; group != last;) {
    CHAR_GROUP* next = groups.next_of(group);
    if (is_space(space)) {
      // `group` being a space shows that `behind` stands alone. In "x a bcd" the 'a' takes out the
      // space before it and, through was_single, the one after it, if both are within the limit.
      const bool is_single = is_space(group) && is_letter(*behind);
      if (is_single || was_single) {
        was_single = is_single;
        if (space->box.width() <= limit) {
          mark_letter_spaced(behind);
          remove_space(space, groups);
        }
      }
      if (is_single && next == last) {  // the line ends with one more letter
        // The loop stops before the last group, so the space in front of a final single letter is
        // dealt with here, without a look at its width.
        remove_space(group, groups);
        mark_letter_spaced(last);
        return;
      }
    }
    space = behind;
    behind = group;
    group = next;
  }
}

void join_letter_spaced_pieces(LetterSpaces spaces, CHAR_GROUP* first, DLIST<CHAR_GROUP>& groups) {
  if (spaces.count == 0) return;
  const float limit = widest_letter_space(spaces);
  const CHAR_GROUP* const last = groups.back();
  bool follows_single = false;  // the word before the space was one letter
  bool letter_ahead = false;    // so is the one behind the next space
  CHAR_GROUP* before = nullptr;
  CHAR_GROUP* space = nullptr;
  CHAR_GROUP* behind = nullptr;
  for (CHAR_GROUP* group = first; group != last;) {
    CHAR_GROUP* next = groups.next_of(group);
    if (follows_single && is_space(space) && (is_space(group) || letter_ahead)) {
      // Looks one group further: what follows the next space is one letter if the line ends, a
      // space comes or a piece comes after it. Testing for `last` first keeps the look-ahead
      // inside the list.
      letter_ahead = is_space(group) && (next == last || is_space(groups.next_of(next)) || is_piece(next));
      if (space->box.width() <= limit) {
        mark_letter_spaced(behind, group, groups);
        remove_space(space, groups);
        // The space is freed by now, and the window shift below would otherwise carry its pointer
        // on into `before`.
        space = nullptr;
      }
      CHAR_GROUP* end = next;
      while (end != last && is_piece(end)) end = groups.next_of(end);
      // Here `group` is the last space of the line, and all behind it is one letter, whole or in
      // pieces.
      if (letter_ahead && end == last && group->box.width() <= limit) {
        mark_letter_spaced(behind, group, groups);
        remove_space(group, groups);
        mark_letter_spaced(next);
        mark_letter_spaced(last);
        group = next;
        continue;
      }
    }
    // Further pieces of a cut letter don't move the window, so `behind` stays at its first piece
    // and the letter takes up one place.
    if (!((!behind || is_piece(behind)) && is_piece(group))) {
      // Must be worked out before the shift: the old `space` becomes the word in front of the new
      // one, and it is one letter if a space or nothing stood ahead of it. A space taken out left
      // null there, which counts as well.
      follows_single = !before || is_space(before);
      before = space;
      space = behind;
      behind = group;
    }
    group = next;
  }
}

}  // namespace tevk
