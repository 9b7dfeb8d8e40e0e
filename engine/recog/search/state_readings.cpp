/*
 * Turns the last state of an accepted way into a word. reading_of_state() follows the parents back
 * to the start and collects the entries; a step that was guessed first has its pieces cut and read
 * as the characters that the machine hinted at. A second walk, in count_parts(), counts what the
 * machine types of the steps belong to, and class_of() makes the word's dictionary class of these
 * counts. A step that can't be read ends the work with null.
 */
#include "engine/recog/search/state_readings.h"

#include <optional>
#include <vector>

#include "engine/model/regions/region.h"
#include "engine/recog/search/chop_search.h"
#include "engine/recog/search/state_log.h"
#include "engine/recog/words/string_spelling.h"
#include "engine/recog/words/word_costs.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

INT_THRESHOLD segsearch_compare_greedy{0};  // logs what guesses replace

constexpr int kEnglish = 0;
constexpr std::u16string_view kJoiningSigns = u"-/:";

/// What the steps of a way belong to.
struct WordParts {
  int words = 0;
  int numbers = 0;
  int units = 0;  // beside numbers
  int mixed = 0;
  int joints = 0;
  DictionaryClass vouched_by = DictionaryClass::internal;
  int dictionary = kLanguageUnset;
};

/// Signs in the words of own lists belong to them.
bool is_joint(const SEG_STATE& state, PFSM_BASE_TYPE type) {
  // The machine's own joints count for guesses too. By its sign, a state is a joint only if it has
  // a choice whose first character is listed.
  if (type == kJoint) return true;
  return type != kUserWord && type != kDocumentWord && state.choice &&
         kJoiningSigns.find(state.choice->codes[0]) != kJoiningSigns.npos;
}

/// What vouches for a word that no language's own list has.
std::optional<DictionaryClass> special_class(PFSM_BASE_TYPE type) {
  switch (type) {
    case kPostI:
      return DictionaryClass::post_i;
    case kUserWord:
      return DictionaryClass::user;
    case kDocumentWord:
      return DictionaryClass::document;
    default:
      return {};
  }
}

/// From the last step to the first: the end of a word tells which dictionary has it.
WordParts count_parts(const SEG_STATE& last) {
  // The walk meets the end of the text first. `words` stays 0 until a word has been counted, and
  // that is how the conditions below tell the last word from those before it.
  WordParts parts;
  for (const SEG_STATE* state = &last; state->depth > 0; state = state->parent) {
    const PFSM_BASE_TYPE type = state->machine.get_type();
    if (type == kNumberPart || type == kMixedPart || is_unit(type)) {
      ++(type == kNumberPart ? parts.numbers : type == kMixedPart ? parts.mixed : parts.units);
      continue;
    }
    if (is_joint(*state, type)) {
      ++parts.joints;
      continue;
    }
    if (const std::optional<DictionaryClass> special = special_class(type)) {
      // A special class is taken only while nothing else has vouched, so the one nearest the end
      // stays, and a last word from a language's dictionary keeps `system`.
      if (parts.vouched_by == DictionaryClass::internal) parts.vouched_by = *special;
      if (type == kPostI && parts.words == 0) parts.dictionary = kEnglish;
    } else if (parts.words == 0 && type != kNoDictionary) {
      parts.vouched_by = DictionaryClass::system;
      parts.dictionary = type;
    }
    ++parts.words;
  }
  return parts;
}

/// A sign between two letters or digits, other than the hyphen at a line's end.
bool has_inner_sign(const WORD_CHOICE& reading) {
  // The first and the last entry are left out, so both neighbours exist. In "a-b" the hyphen at 1
  // is tested; the one in "-ab" isn't.
  for (std::size_t i = 1; i + 1 < reading.entries.size(); ++i) {
    const auto& [result, choice] = reading.entries[i];
    const bool is_line_hyphen =
        choice->codes[0] == u'-' && result->end_group && result->end_group->flags.has(GroupFlag::line_end);
    if (ChrUIsPunct(choice->codes[0]) && !is_line_hyphen && ChrUIsAlNum(reading.entries[i - 1].choice->codes[0]) &&
        ChrUIsAlNum(reading.entries[i + 1].choice->codes[0])) {
      return true;
    }
  }
  return false;
}

DictionaryClass class_of(const WordParts& parts, const WORD_CHOICE& reading) {
  // The order decides: a word beside a number is mixed, whatever units or joints there are. One
  // number and one unit give number_with_unit, the number alone pure_number. Joints are looked at
  // only when there are no numbers.
  if (parts.mixed > 0 || (parts.words > 0 && parts.numbers > 0)) return DictionaryClass::mixed;
  if (parts.numbers > 0) return parts.units > 0 ? DictionaryClass::number_with_unit : DictionaryClass::pure_number;
  if (!reading.display_text.empty() || (parts.joints > 0 && has_inner_sign(reading))) return DictionaryClass::compound;
  return parts.vouched_by;
}

/// A choice that lets the piece stand for nothing.
CHOICE* add_null_choice(CHAR_RESULT& piece) {
  CHOICE* choice = choice_new(choice_init_from_score(kEmptyCode, CHOICE_SOURCE::WILDCARD, CHAR_RESULT::kNotScored));
  choice_list_insert(choice, piece.choices);
  return choice;
}

/// The characters of a guess; none when the image can't be cut as it was guessed.
std::vector<WORD_ENTRY> entries_of_guess(const SEG_STATE& state, const WordSpan& span, int font_id) {
  // Without a last piece, the guess is that a single piece stands for no character, so nothing is
  // cut.
  if (!state.last_piece) return {{state.result, add_null_choice(*state.result)}};
  const WordSpan pieces{span.region, state.result->first_group, state.last_piece->end_group};
  if (segsearch_compare_greedy) log_greedy_reading(pieces);
  // Cutting comes first: the path that spells the hinted text is then looked up in the same span.
  if (!search_chops_in_span(pieces, state.hint_text(), font_id)) return {};
  return find_string_path(pieces, state.hint_text());
}

bool is_gone(const SEG_STATE& state) {
  return (state.result && state.result->retired) || (state.last_piece && state.last_piece->retired);
}

}  // namespace

std::unique_ptr<WORD_CHOICE> reading_of_state(const SEG_STATE& last, const WordSpan& span, int font_id) {
  std::vector<WORD_ENTRY> entries;
  entries.reserve(last.depth);
  for (const SEG_STATE* state = &last; state->depth > 0; state = state->parent) {
    // A state points at results that were there before the cutting for guesses began. Once one of
    // them is retired, the way has lost its piece, and the whole reading is given up.
    if (is_gone(*state)) return nullptr;
    if (state->choice) {
      entries.push_back({state->result, state->choice});
      continue;
    }
    const std::vector<WORD_ENTRY> step = entries_of_guess(*state, span, font_id);
    if (step.empty()) return nullptr;
    // The list is turned round as a whole at the end, so the entries of a guess go in backwards:
    // "rn" is put in as n, r and comes out as "rn".
    entries.insert(entries.end(), step.rbegin(), step.rend());
  }
  std::ranges::reverse(entries);
  auto reading = std::make_unique<WORD_CHOICE>();
  reading->kind = WordKind::system_dictionary;
  reading->entries = std::move(entries);
  if (!word_rebuild_text(*reading)) return nullptr;
  const WordParts parts = count_parts(last);
  reading->dictionary_class = class_of(parts, *reading);
  reading->language = parts.dictionary;
  // The cost of the way is kept here, and insert_reading() uses it to order readings with equal
  // scores.
  reading->n = last.cost;
  word_choice_cost(*reading);
  return reading;
}

}  // namespace tevk
