/*
 * Each search answers null without reading the span, so callers have to manage without a word
 * choice.
 */
#include "engine/chop/word_paths.h"

namespace tevk {

std::unique_ptr<WORD_CHOICE> run_word_path_search(const WordSpan&) { return nullptr; }
std::unique_ptr<WORD_CHOICE> run_word_path_search_alpha(const WordSpan&) { return nullptr; }
std::unique_ptr<WORD_CHOICE> build_greedy_word_choice(const WordSpan&) { return nullptr; }

}  // namespace tevk
