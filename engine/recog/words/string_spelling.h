#pragma once
// Whether the results of a span can be read as a given text.
#include <memory>
#include <string_view>
#include <vector>

#include "engine/model/words/word.h"
#include "engine/recog/search/word_span.h"

namespace tevk {

/// From the same characters to none that fit.
enum class SpellingGrade {
  exact,
  exact_by_one_source,
  stroke_or_round,  // with 'I' for '1' or 'O' for '0'
  other_case,
  ambiguity,
  wildcard,
  skipped_space,
  skipped_mark,
  skipped_character,
  none,
};
SpellingGrade enumerate_choice_combinations(const WordSpan& span, std::u16string_view text);

/// The results and choices that spell the text; empty when none do.
std::vector<WORD_ENTRY> find_string_path(const WordSpan& span, std::u16string_view text);
/// The same as a reading; null when none do.
std::unique_ptr<WORD_CHOICE> word_choice_from_string(const WordSpan& span, std::u16string_view text);

}  // namespace tevk
