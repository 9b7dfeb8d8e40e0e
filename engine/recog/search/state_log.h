#pragma once
// What a word search does, step by step, in the log. The debug channel "dictionary" says for which words.
#include <string_view>

#include "engine/recog/search/state_expansion.h"

namespace tevk {

/// Whether the log wants the search of this word. All else here is for searches that it wants.
bool is_search_logged(const WordSpan& span);

void log_search_step(std::string_view step);
/// The state's way, what it was read as, and its cost.
void log_state(std::string_view step, const SEG_STATE& state);
void log_queue(const StateQueue& queue);
/// A text that the machine doesn't go on with.
void log_rejected(const SEG_STATE& state, std::u16string_view codes);
void log_hint(const PFSM& machine);
/// What the best choices of the classifiers make of a span that is read as the machine expects.
void log_greedy_reading(const WordSpan& span);

}  // namespace tevk
