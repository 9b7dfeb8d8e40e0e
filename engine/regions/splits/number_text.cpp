/*
 * Sorts the groups of a region by the first code of their first choice into digits, marks and
 * others, and weighs the counts; groups without a choice are left out.
 */
#include "engine/regions/splits/number_text.h"

#include <string_view>

#include "engine/blocking/block_records.h"
#include "engine/blocking/member_letter.h"
#include "engine/model/groups/choice.h"
#include "engine/model/regions/region.h"

namespace tevk {

bool reads_as_numbers(const POLY_REGN& region) {
  constexpr std::u16string_view kDigits = u"0123456789lio";  // and what is taken for them
  constexpr std::u16string_view kMarks = u".,/%-";
  int digits = 0, bars = 0, marks = 0, others = 0;
  for (const TEXT_LINE* line : region.text_lines) {
    for (const CHAR_GROUP* group : bk_line_of(*line)->members) {
      const CHOICE* choice = first_choice(*group);
      if (!choice) continue;
      const char16_t code = choice_code_at(*choice, 0);
      if (code == kEmptyCode || kDigits.find(code) != kDigits.npos) {
        // An empty code counts as a digit too.
        ++digits;
        bars += code == u'l' || code == u'1';
      } else if (kMarks.find(code) != kMarks.npos) {
        ++marks;
      } else {
        ++others;
      }
    }
  }
  // Four digits and two marks bear up to five others, as 2 * 5 <= 2 + 2 * 4. At least one digit
  // must be no bar, so a region of nothing but l and 1 fails.
  return digits > 0 && 2 * others <= marks + 2 * digits && bars < digits;
}

}  // namespace tevk
