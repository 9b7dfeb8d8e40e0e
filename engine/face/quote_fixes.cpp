/*
 * Joins neighbouring characters that together form one quotation mark, and can then turn straight
 * marks into opening or closing ones. The stage first chooses the best words of each region and
 * marks their choices anew. Each word that isn't fixed is then searched for pairs, by codes, sizes
 * and position in the line. A pair that passes becomes one group through a joined result, and the
 * region's words are rebuilt once if anything in it changed. Entries whose groups were joined lose
 * their choice, which keeps them out of further pairs.
 */
#include "engine/face/quote_fixes.h"

#include <string_view>
#include <vector>

#include "engine/face/choice_marks.h"
#include "engine/face/reranking.h"
#include "engine/face/word_walks.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_measures.h"
#include "engine/recog/classification.h"
#include "host/base/host_settings.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD quote_size_factor{1.5};  // by which the two parts of a mark may differ

constexpr std::u16string_view kSingleMarks = u"'`";
constexpr std::u16string_view kDoubleMarks = u"\"«»„";

// A choice of several codes never matches, even if one of them is in the set.
bool is_one_of(const CHOICE& choice, std::u16string_view codes) {
  return choice.code_count == 1 && codes.find(choice.codes[0]) != codes.npos;
}
bool is_fitting_one_of(const CHOICE& choice, std::u16string_view codes) {
  return is_one_of(choice, codes) && !choice.flags.has(ChoiceFlag::misfit);
}
// Unlike `is_one_of`, this takes choices of several codes and looks at the first; null is simply
// no match.
bool begins_with(const CHOICE* choice, std::u16string_view codes) {
  return choice && choice->code_count > 0 && codes.find(choice->codes[0]) != codes.npos;
}

/// Two neighbouring characters that may be one mark.
struct MarkPair {
  WORD_ENTRY left;
  WORD_ENTRY right;
  const CHOICE* behind = nullptr;  // of the character behind both; null for none

  const I2BOX& left_box() const { return left.result->box; }
  const I2BOX& right_box() const { return right.result->box; }
  const LineRows& rows() const { return left.result->first_group->rows; }
  // Halfway between the base line and the top of small letters: with a base of 120 and a mean of
  // 100 it is row 110.
  int middle_row() const { return (rows().base + rows().mean) / 2; }

  bool has_equal_heights() const {
    return approximately_equal_double(left_box().height(), right_box().height(), quote_size_factor);
  }
  bool has_equal_sizes() const {
    return has_equal_heights() &&
           approximately_equal_double(left_box().width(), right_box().width(), quote_size_factor);
  }
  /// The right one rather belongs to what stands behind it.
  bool right_goes_with(std::u16string_view codes_behind) const {
    const CHAR_GROUP* next = right.result->end_group;
    if (!next || !begins_with(behind, codes_behind)) return false;
    // Compares the gaps on both sides of the right character. With 3 columns to the next group and
    // 5 to the left character it belongs to what follows, and the pair isn't joined; equal gaps
    // leave it with the left one.
    return next->box.left - right_box().right < right_box().left - left_box().right;
  }
};

bool is_double_quote(const MarkPair& pair) {
  return is_fitting_one_of(*pair.left.choice, kSingleMarks) && is_fitting_one_of(*pair.right.choice, kSingleMarks) &&
         pair.has_equal_sizes() && !pair.right_goes_with(kSingleMarks);
}

/// Angles stand in the middle of small letters, where brackets would reach over them.
bool are_angles(const MarkPair& pair, std::u16string_view codes) {
  const int middle = pair.middle_row();
  const LineRows& rows = pair.rows();
  const auto stands_in_middle = [&](const I2BOX& box) {
    // Rows grow downwards, and one row of tolerance is given at both ends. With a mean of 100 and
    // a base of 120 the top must lie in 99 to 109 and the bottom in 111 to 121.
    return box.top >= rows.mean - 1 && box.top < middle && box.bottom > middle && box.bottom <= rows.base + 1;
  };
  // Misfits are allowed here, unlike in the other marks, and only the heights are compared, not
  // the widths.
  return is_one_of(*pair.left.choice, codes) && is_one_of(*pair.right.choice, codes) && pair.has_equal_heights() &&
         stands_in_middle(pair.left_box()) && stands_in_middle(pair.right_box());
}

bool is_left_angle_quote(const MarkPair& pair) {
  const bool is_bracket = pair.left.choice->codes[0] != u'<';
  // In `(<<` the first pair is refused because another angle follows, so that the bracket stays
  // and the next pair can become the mark. A pair that starts with `<` is taken whatever follows.
  return are_angles(pair, u"(<") && !(pair.right.result->end_group && is_bracket && begins_with(pair.behind, u"<("));
}

bool is_right_angle_quote(const MarkPair& pair) {
  // Of three such characters the last two are to be joined: in `)>>` the first pair is refused,
  // since `>` stands behind it.
  return are_angles(pair, u")>") && !(pair.right.result->end_group && begins_with(pair.behind, u">"));
}

bool is_low_quote(const MarkPair& pair) {
  const int middle = pair.middle_row();
  // Two commas count only if both lie wholly below the middle row, are alike in size, and the
  // right one isn't closer to a further comma.
  return is_fitting_one_of(*pair.left.choice, u",") && is_fitting_one_of(*pair.right.choice, u",") &&
         pair.left_box().top > middle && pair.right_box().top > middle && pair.has_equal_sizes() &&
         !pair.right_goes_with(u",");
}

/// The mark that both are together; 0 for none.
char16_t mark_of(const MarkPair& pair) {
  // The sets of codes don't overlap between the kinds of mark, so at most one of these tests can
  // succeed.
  if (is_double_quote(pair)) return u'"';
  if (is_left_angle_quote(pair)) return u'«';
  if (is_right_angle_quote(pair)) return u'»';
  return is_low_quote(pair) ? u'„' : kEmptyCode;
}

/// Makes one group of both, if they are a mark.
bool quote_pair_test(const MarkPair& pair, POLY_REGN& region) {
  const char16_t mark = mark_of(pair);
  if (mark == kEmptyCode) return false;
  // The span runs from the left one's first group up to the group behind the right one, which is
  // null at the end of the list.
  CHAR_RESULT* joined =
      result_make_span(pair.left.result->first_group, pair.right.result->end_group, region.groups, true);
  if (!joined) return false;
  set_result_codes(*joined, {&mark, 1}, region);
  group_join_result(joined, region.groups);
  return true;
}

/// The two single groups that a cell consists of; without choices when it isn't made of two.
MarkPair halves_of(const CHAR_RESULT& cell) {
  CHAR_RESULT* left = result_list_find_single(cell.first_group->starting_results);
  CHAR_RESULT* right = left && left->end_group ? result_list_find_single(left->end_group->starting_results) : nullptr;
  // The second half must end exactly where the cell ends; a cell of three groups therefore yields
  // no halves.
  if (!right || right->end_group != cell.end_group) return {};
  return {{left, left->choices.front()}, {right, right->choices.front()}};
}

/// A mark that was read from two groups, as long as these read as its parts.
bool join_halves(WORD_ENTRY& entry, POLY_REGN& region) {
  // A mark read from a single group is already one, and needs no joining.
  if (!entry.choice || entry.result->group_count < 2 || !is_one_of(*entry.choice, kDoubleMarks)) return false;
  const MarkPair halves = halves_of(*entry.result);
  if (!halves.left.choice || !halves.right.choice || !quote_pair_test(halves, region)) return false;
  entry.choice = nullptr;
  return true;
}

bool join_quotes(std::vector<WORD_ENTRY>& entries, POLY_REGN& region) {
  bool changed = false;
  // `|=` calls the function for each entry, even after one has changed; `||` would stop at the
  // first.
  for (WORD_ENTRY& entry : entries) changed |= join_halves(entry, region);
  // Written as `i + 1 < size` because `size - 1` would wrap around for a word without entries.
  for (std::size_t i = 0; i + 1 < entries.size(); ++i) {
    const CHOICE* behind = i + 2 < entries.size() ? entries[i + 2].choice : nullptr;
    const MarkPair pair{entries[i], entries[i + 1], behind};
    if (!pair.left.choice || !pair.right.choice || !quote_pair_test(pair, region)) continue;
    // Clearing both keeps the right one from serving as the left half of the next pair.
    entries[i].choice = entries[i + 1].choice = nullptr;
    changed = true;
  }
  return changed;
}

bool set_directional_quote(const WORD_ENTRY& entry) {
  if (!entry.choice || !is_fitting_one_of(*entry.choice, u"\"'`")) return false;
  const int orientation = group_quote_orientation(*entry.result->first_group);
  if (orientation == 0) return false;
  // A negative orientation opens and a positive one closes: a straight double mark with -1 becomes
  // `“`, with 1 `”`. At 0 the mark stays straight.
  const bool opens = orientation < 0;
  const bool is_double = entry.choice->codes[0] == u'"';
  choice_set_code(*entry.choice, is_double ? (opens ? u'“' : u'”') : (opens ? u'‘' : u'’'));
  return true;
}

template <class Fix>
void fix_words(POLY_REGN& region, Fix fix) {
  bool changed = false;
  for (const WORD_POSITION& position : region.word_positions) changed |= fix(position);
  // Rebuilding waits until the loop is over, since the loop walks the very positions that belong
  // to the region's words.
  if (changed) rebuild_region_words(region);
}

}  // namespace

void fix_quotes_stage(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) choose_best_words(*region);
  clear_choice_marks(regions);
  mark_chosen_choices(regions);
  for (POLY_REGN* region : regions) {
    fix_words(*region, [region](const WORD_POSITION& position) {
      // The flag is tested first, so nothing in a fixed word is joined; the directions below are
      // set in fixed words too.
      return !position.word->flags.has(ArcFlag::fixed) && join_quotes(position.choice->entries, *region);
    });
    // A second walk, after the rebuild, so that directions are set on the words as joining left
    // them.
    if (!sts_quoteInVorna) continue;
    fix_words(*region, [](const WORD_POSITION& position) {
      bool changed = false;
      for (const WORD_ENTRY& entry : position.choice->entries) changed |= set_directional_quote(entry);
      return changed;
    });
  }
}

}  // namespace tevk
