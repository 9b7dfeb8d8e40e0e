/*
 * Sorts characters into kinds by the first test that fits, so a letter from a to z gets its own
 * bit before the wider tests for letters can claim it.
 */
#include "host/text/word_characters.h"

#include "host/text/characters.h"

namespace tevk {

uint32_t find_code_kind(char16_t code) {
  const char16_t small = ChrUConv2Lower(code);
  if (small >= u'a' && small <= u'z') return 1U << (small - u'a');
  if (code < u' ') return kNoCharacters;
  if (ChrUIsDigit(code)) return kDigits;
  if (ChrUIsAlpha(code)) return kOtherLetters;
  if (code == u'-' || code == u'/') return kJoints;
  return closing_marks.find(code) != closing_marks.npos ? kClosingMarks : kOtherSigns;
}

// Filled during static initialisation; before that, `code_kind` reads zeros for ASCII.
const std::array<uint32_t, 128> ascii_kinds = [] {
  std::array<uint32_t, 128> kinds{};
  for (std::size_t code = 0; code < kinds.size(); ++code) kinds[code] = find_code_kind(static_cast<char16_t>(code));
  return kinds;
}();

}  // namespace tevk
