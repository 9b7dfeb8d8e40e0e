#include "engine/recog/corrections/quote_pair.h"

#include <cstdlib>
#include <string_view>

#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/choice.h"
#include "engine/model/regions/region.h"
#include "engine/recog/corrections/pieced_characters.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"
#include "host/text/languages.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD quote_size_factor{1.5};  // by which the two parts of a mark may differ

constexpr std::u16string_view kSingleMarks = u"'`";

bool is_fitting_one_of(const CHOICE& choice, std::u16string_view codes) {
  return is_one_of(choice, codes) && !choice.flags.has(ChoiceFlag::misfit);
}
bool begins_with(const CHOICE* choice, std::u16string_view codes) {
  return choice && choice->code_count > 0 && codes.find(choice->codes[0]) != codes.npos;
}

/// The same with what is measured to tell.
struct MeasuredPair : MarkPair {
  const I2BOX& left_box() const { return left.result->box; }
  const I2BOX& right_box() const { return right.result->box; }
  const LineRows& rows() const { return left.result->first_group->rows; }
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
    return next->box.left - right_box().right < right_box().left - left_box().right;
  }
};

/// Short marks end above the row of small letters where others do.
bool is_double_quote(const MeasuredPair& pair) {
  const int middle = pair.middle_row();
  return is_one_of(*pair.left.choice, kSingleMarks) && is_one_of(*pair.right.choice, kSingleMarks) &&
         pair.left_box().bottom <= middle && pair.right_box().bottom <= middle && pair.has_equal_sizes() &&
         !pair.right_goes_with(kSingleMarks);
}

/// The two signs of "x << 2" stand further apart than the angles of one quotation mark, in any font.
bool are_close(const MeasuredPair& pair) {
  const int distance = pair.right_box().left - pair.left_box().left;
  return 5 * distance < 4 * pair.left_box().height();
}

/// Angles stand in the middle of small letters, where brackets would reach over them.
bool are_angles(const MeasuredPair& pair, std::u16string_view codes) {
  const int middle = pair.middle_row();
  const LineRows& rows = pair.rows();
  const auto stands_in_middle = [&](const I2BOX& box) {
    return box.top >= rows.mean - 1 && box.top < middle && box.bottom > middle && box.bottom <= rows.base + 1;
  };
  return is_one_of(*pair.left.choice, codes) && is_one_of(*pair.right.choice, codes) && pair.has_equal_heights() &&
         are_close(pair) && stands_in_middle(pair.left_box()) && stands_in_middle(pair.right_box());
}

bool is_left_angle_quote(const MeasuredPair& pair) {
  const bool is_bracket = pair.left.choice->codes[0] == u'(';
  return are_angles(pair, u"(<‹") && !(pair.right.result->end_group && is_bracket && begins_with(pair.behind, u"<("));
}

bool is_right_angle_quote(const MeasuredPair& pair) {
  return are_angles(pair, u")>›") && !(pair.right.result->end_group && begins_with(pair.behind, u">"));
}

bool is_low_quote(const MeasuredPair& pair) {
  const int middle = pair.middle_row();
  return is_fitting_one_of(*pair.left.choice, u",") && is_fitting_one_of(*pair.right.choice, u",") &&
         pair.left_box().top > middle && pair.right_box().top > middle && pair.has_equal_sizes() &&
         !pair.right_goes_with(u",");
}

/// The letter that is printed as "ь" and a stroke, which may have serifs.
bool is_yery(const MeasuredPair& pair) {
  const int gap = pair.right_box().left - pair.left_box().right;
  return is_one_of(*pair.left.choice, u"ьЬ") && is_one_of(*pair.right.choice, u"1lI|іІ!тТT\x0F") &&
         3 * gap < pair.left_box().width() && 4 * pair.right_box().width() < 3 * pair.left_box().width() &&
         approximately_equal_double(pair.left_box().height(), pair.right_box().height(), 1.2) &&
         ChrLanguagesHave(u'ы', enabled_languages());
}

/// A copy loses the thin side of "л": its foot is left as a full stop, closer to the rest than any would stand.
bool is_el(const MeasuredPair& pair) {
  const LineRows& rows = pair.rows();
  const int x_height = rows.base - rows.mean, gap = pair.right_box().left - pair.left_box().right;
  return pair.left.choice->codes[0] == u'.' && is_one_of(*pair.right.choice, u"тч") && 5 * gap < x_height &&
         5 * pair.left_box().height() > x_height && 8 * std::abs(pair.left_box().bottom - rows.base) < x_height &&
         ChrLanguagesHave(u'л', enabled_languages());
}

/// "щ" that was cut where its strokes meet.
bool is_shcha(const MeasuredPair& pair) {
  return is_one_of(*pair.left.choice, u"Ll1") && is_one_of(*pair.right.choice, u"ц") &&
         pair.right_box().left <= pair.left_box().right + 1 && ChrLanguagesHave(u'щ', enabled_languages());
}

/// "№": its ring is raised or has a bar below it.
bool is_numero(const MeasuredPair& pair) {
  const LineRows& rows = pair.rows();
  const bool has_bar = pair.right.result->first_group->outlines.size() > 1;
  const bool is_raised = 5 * (rows.base - pair.right_box().bottom) > rows.base - rows.mean;
  return pair.left.choice->codes[0] == u'N' && is_one_of(*pair.right.choice, u"oOоО09Qg°") && (has_bar || is_raised) &&
         ChrLanguagesHave(u'№', enabled_languages());
}

/// A letter whose caron is printed beside it, like an apostrophe; 0 for none.
char16_t letter_with_caron(const MeasuredPair& pair) {
  constexpr std::u16string_view kLetters = u"dtlL", kWithCaron = u"ďťľĽ";
  const std::size_t i = kLetters.find(pair.left.choice->codes[0]);
  const bool is_caron = i != kLetters.npos && is_one_of(*pair.right.choice, u"'’`,") &&
                        pair.right_box().bottom <= pair.middle_row() &&
                        ChrLanguagesHave(kWithCaron[i], enabled_languages());
  return is_caron ? kWithCaron[i] : kEmptyCode;
}

/// A letter whose accent was cut: nobody prints an apostrophe above a letter. 0 for none.
char16_t letter_below_mark(const MeasuredPair& pair) {
  const I2BOX& mark = pair.left_box();
  const bool is_above = 2 * mark.h_overlap(pair.right_box()) > mark.width() && mark.bottom <= pair.rows().mean;
  const char16_t letter = pair.right.choice->codes[0];
  return is_above && is_one_of(*pair.left.choice, u"'’`") && ChrUIsAlpha(letter) ? letter : kEmptyCode;
}

/// The character that both are together; 0 for none.
char16_t mark_of(const MeasuredPair& pair) {
  if (is_yery(pair)) return is_one_of(*pair.left.choice, u"Ь") ? u'Ы' : u'ы';
  if (is_el(pair)) return u'л';
  if (is_shcha(pair)) return u'щ';
  if (is_numero(pair)) return u'№';
  if (const char16_t letter = letter_with_caron(pair)) return letter;
  if (const char16_t letter = letter_below_mark(pair)) return letter;
  if (is_double_quote(pair)) return u'"';
  if (is_left_angle_quote(pair)) return u'«';
  if (is_right_angle_quote(pair)) return u'»';
  return is_low_quote(pair) ? u'„' : kEmptyCode;
}

}  // namespace

bool quote_pair_test(const MarkPair& pair, POLY_REGN& region) {
  const char16_t mark = mark_of({pair});
  if (mark == kEmptyCode) return false;
  return join_pieces_as({&mark, 1}, pair.left.result->first_group, pair.right.result->end_group, region);
}

void fix_quotes(POLY_REGN& region) {
  const DLIST<CHAR_GROUP>& groups = region.groups;
  const auto reading_of = [](const CHAR_GROUP* group) -> WORD_ENTRY {
    CHAR_RESULT* result = group && group->space_kind == BreakKind::none ? group->starting_results.front() : nullptr;
    return {result, result ? result->choices.front() : nullptr};
  };
  for (CHAR_GROUP* group = groups.front(); group; group = groups.next_of(group)) {
    const CHAR_GROUP* next = groups.next_of(group);
    MarkPair pair{reading_of(group), reading_of(next)};
    if (!pair.left.choice || !pair.right.choice) continue;
    pair.behind = reading_of(groups.next_of(next)).choice;
    quote_pair_test(pair, region);
  }
}

}  // namespace tevk
