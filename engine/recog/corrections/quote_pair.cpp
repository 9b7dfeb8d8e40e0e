#include "engine/recog/corrections/quote_pair.h"

#include <string_view>

#include "engine/model/groups/choice.h"
#include "engine/model/regions/region.h"
#include "engine/recog/corrections/pieced_characters.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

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

/// The mark that both are together; 0 for none.
char16_t mark_of(const MeasuredPair& pair) {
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
