/*
 * Turns the states of a word search into lines of text and hands them to the process's log. A
 * state holds just its own step, so the text of a way is gathered by following the parents back to
 * the start. run_state_search() asks is_search_logged() once per word and keeps the answer, since
 * the other functions write without asking.
 */
#include "engine/recog/search/state_log.h"

#include <string>

#include "engine/debug/channel.h"
#include "engine/recog/search/word_paths.h"
#include "host/base/log.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

/// What the state's way reads.
std::string path_text(const SEG_STATE& last) {
  std::u16string text;
  // Going backwards, each step's text goes in front of what is there; the start has depth 0 and
  // adds nothing. Steps "a" and "b" give "|ab|".
  for (const SEG_STATE* state = &last; state->depth > 0; state = state->parent) {
    const std::u16string_view codes = state->choice ? choice_codes(*state->choice) : state->hint_text();
    text.insert(0, codes);
  }
  return utf8_from_utf16(text.insert(0, 1, u'|') + u'|');
}

void log_line(const std::string& line) { global_log.logger("%s\n", line.c_str()); }

}  // namespace

bool is_search_logged(const WordSpan& span) {
  return debug_channel_shows_box(debug_channel(ChannelId::dictionary), &span.first->box) && log_is_on();
}

void log_search_step(std::string_view step) { log_line(std::string(step)); }

void log_state(std::string_view step, const SEG_STATE& state) {
  std::string line(step);
  // A guess is shown as pieces:characters, so 2:1 is two pieces read as one character.
  if (state.guess) {
    line += "deferred " + std::to_string(state.guess_pieces) + ":" + std::to_string(state.guess_characters) + " ";
  }
  log_line(line + path_text(state) + " @ " + std::to_string(state.cost));
}

void log_queue(const StateQueue& queue) {
  queue.for_each([](const SEG_STATE& state) { log_state("  ", state); });
}

void log_rejected(const SEG_STATE& state, std::u16string_view codes) {
  log_line("rejected " + path_text(state) + utf8_from_utf16(codes));
}

void log_hint(const PFSM& machine) { log_line("advance hint " + utf8_from_utf16(machine.hint())); }

void log_greedy_reading(const WordSpan& span) {
  if (const auto reading = build_greedy_word_choice(span)) log_line("greedy " + utf8_from_utf16(reading->text));
}

}  // namespace tevk
