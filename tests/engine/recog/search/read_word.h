#pragma once
#include <initializer_list>
#include <string_view>

#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "engine/recog/search/word_span.h"

namespace tevk {

/// A region with one word, whose characters have been recognised.
struct ReadWord {
  /// For each group the codes that it may be read as, the best first.
  explicit ReadWord(std::initializer_list<std::u16string_view> letters) {
    for (const std::u16string_view codes : letters) {
      CHAR_RESULT& result = add_group({left_, 0, left_ + 10, 20});
      for (const char16_t code : codes) add_choice(result, {&code, 1});
      left_ += 12;
    }
    end = group_init();
    end->space_kind = BreakKind::real;
    result_set_end(*region.groups.back()->starting_results.front(), end);
    region.groups.append_at_end(end);
  }

  /// Each choice of a result is ten times less probable than the one before.
  static void add_choice(CHAR_RESULT& result, std::u16string_view codes, CHOICE_SOURCE source = CHOICE_SOURCE::RCOMB) {
    const int cost = -100 - 81920 * static_cast<int>(result.choices.size());
    CHOICE* choice = choice_new(choice_init_from_score(codes[0], source, cost));
    choice_set_codes(*choice, codes);
    choice_list_insert(choice, result.choices);
  }
  /// A result that takes all groups from one up to, not including, another.
  CHAR_RESULT& join(int from, int to) {
    CHAR_RESULT* result = result_make_span(group(from), group(to), region.groups, false);
    result->least_context_cost = 0;
    return *result;
  }
  CHAR_GROUP* group(int i) {
    CHAR_GROUP* at = region.groups.front();
    for (; i > 0; --i) at = region.groups.next_of(at);
    return at;
  }
  WordSpan span() { return {region, region.groups.front(), end}; }

  POLY_REGN region;
  CHAR_GROUP* end = nullptr;

 private:
  CHAR_RESULT& add_group(const I2BOX& box) {
    CHAR_GROUP* group = group_init();
    group->box = box;
    group->rows = {.base = 20, .second = 26, .mean = 6, .top = 0};
    if (CHAR_GROUP* previous = region.groups.back()) result_set_end(*previous->starting_results.front(), group);
    region.groups.append_at_end(group);
    group_add_result(group, nullptr);
    CHAR_RESULT& result = *group->starting_results.front();
    result.box = box;
    result.least_context_cost = 0;
    return result;
  }

  int left_ = 0;
};

}  // namespace tevk
