/*
 * Turns a span of groups into a graph whose nodes are places, with results leading from one place
 * to a later one. The constructor goes through the places in order and fills flat arrays, where a
 * place's pieces and a piece's choices are stretches found by offset. Searches link their steps
 * backwards, and word_of_path turns such a chain into a word with its text and cost.
 */
#include "engine/recog/search/word_lattice.h"

#include <algorithm>

#include "engine/model/regions/region.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/words/word_costs.h"
#include "host/text/characters.h"
#include "host/text/word_list.h"

namespace tevk {
namespace {

constexpr std::size_t kLongestWord = 1024;

/// Marks that stand for no text, and guesses of another search, which stand for nothing in particular.
uint32_t first_kind(const CHOICE& choice) {
  const char16_t code = choice.codes[0];
  const bool is_text = code != kJoinCode && code != kRejectCode && choice.source != CHOICE_SOURCE::WILDCARD;
  return is_text ? code_kind(code) : 0;
}

bool is_of_other_script(char16_t code, WordLetters letters) {
  if (letters == WordLetters::all || !ChrUIsAlpha(code)) return false;
  return letters == WordLetters::latin ? code >= kFirstNonLatin : code < kFirstNonLatin && ChrUIsLower(code);
}

}  // namespace

// share() divides by the perimeter, hence at least 1.
WordLattice::WordLattice(const WordSpan& span)
    : span_(span), perimeter_(std::max(result_path_perimeter(span.first, span.end), 1)) {
  constexpr std::size_t kUsualWord = 16, kUsualPieces = 3, kUsualChoices = 4;  // to a group, to a piece
  groups_.reserve(kUsualWord);
  for (CHAR_GROUP* group : GroupRun(span.first, span.end, span.region.groups)) groups_.push_back(group);
  // Closes the list, so that results ending with the span find their place; an empty span has this
  // entry alone.
  groups_.push_back(span.end);
  first_piece_.reserve(groups_.size());
  pieces_.reserve(kUsualPieces * groups_.size());
  choices_.reserve(kUsualChoices * pieces_.capacity());
  for (int place = 0; place < end(); ++place) add_pieces(place);
  first_piece_.push_back(pieces_.size());
}

void WordLattice::add_pieces(int place) {
  first_piece_.push_back(pieces_.size());
  for (CHAR_RESULT* result : groups_[place]->starting_results) {
    // Looking only behind the place makes each piece lead forward, which searches from left to
    // right rely on. A result that reaches past the span isn't found and drops out.
    const auto end = std::find(groups_.begin() + place + 1, groups_.end(), result->end_group);
    if (end == groups_.end()) continue;
    const auto first_choice = static_cast<int>(choices_.size());
    add_choices(*result);
    pieces_.push_back({result, static_cast<int>(end - groups_.begin()), first_choice,
                       static_cast<int>(choices_.size()) - first_choice});
  }
}

void WordLattice::add_choices(const CHAR_RESULT& result) {
  const std::size_t before = choices_.size();
  add_choices(result, span_.letters);
  // Where the limit to one script leaves nothing, the piece gets its scored choices of any script.
  if (choices_.size() == before && span_.letters != WordLetters::all) add_choices(result, WordLetters::all);
}

void WordLattice::add_choices(const CHAR_RESULT& result, WordLetters letters) {
  for (CHOICE* choice : result.choices) {
    // Ends the list: no choice behind the first unscored one is looked at.
    if (!choice->flags.has(ChoiceFlag::scored)) return;
    if (choice->flags.has(ChoiceFlag::duplicate) || is_of_other_script(choice->codes[0], letters)) continue;
    choices_.push_back({choice, choice_word_cost(*choice, result), first_kind(*choice)});
  }
}

std::unique_ptr<WORD_CHOICE> word_of_path(WordKind kind, const PathStep* last) {
  constexpr std::size_t kUsualWord = 16;
  std::vector<WORD_ENTRY> entries;
  entries.reserve(kUsualWord);
  // The start of all paths has no result and ends the walk, which runs from the last character to
  // the first; hence the reversal below.
  for (const PathStep* step = last; step && step->read.result && entries.size() < kLongestWord; step = step->previous)
    entries.push_back(step->read);
  std::ranges::reverse(entries);
  auto word = std::make_unique<WORD_CHOICE>();
  word->kind = kind;
  word->entries = std::move(entries);
  if (word->entries.empty() || !word_rebuild_text(*word)) return nullptr;
  word_choice_cost(*word);
  return word;
}

}  // namespace tevk
