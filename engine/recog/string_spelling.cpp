/*
 * Finds no reading for a string: the grade is none, the path is empty, and the choice is null, so
 * callers must test it.
 */
#include "engine/recog/string_spelling.h"

namespace tevk {

SpellingGrade enumerate_choice_combinations(const WordSpan&, std::u16string_view) { return SpellingGrade::none; }
std::vector<WORD_ENTRY> find_string_path(const WordSpan&, std::u16string_view) { return {}; }
std::unique_ptr<WORD_CHOICE> word_choice_from_string(const WordSpan&, std::u16string_view) { return nullptr; }

}  // namespace tevk
