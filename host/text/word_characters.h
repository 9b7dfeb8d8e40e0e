#pragma once
#include <array>
#include <cstdint>
#include <string_view>

namespace tevk {

/// What a character is to a word: a bit, so that one look tells whether any of several kinds may follow. Each letter
/// from a to z has its own, whatever its case.
enum CodeKind : uint32_t {
  kLatinLetters = 0x3FFFFFF,
  kOtherLetters = 1U << 26,
  kDigits = 1U << 27,
  kJoints = 1U << 28,  // hyphen and slash
  kClosingMarks = 1U << 29,
  kOtherSigns = 1U << 30,
  kNoCharacters = 1U << 31,  // line ends, and marks of the engine
};

/// Marks that stand behind a word; some stand in front of one as well.
constexpr std::u16string_view closing_marks = u"\"')]}>”’“»›.,;:!?…";

uint32_t find_code_kind(char16_t code);
extern const std::array<uint32_t, 128> ascii_kinds;

inline uint32_t code_kind(char16_t code) {
  return code < ascii_kinds.size() ? ascii_kinds[code] : find_code_kind(code);
}

}  // namespace tevk
