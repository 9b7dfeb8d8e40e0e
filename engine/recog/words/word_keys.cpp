#include "engine/recog/words/word_keys.h"

#include <algorithm>

#include "engine/model/regions/region.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/recog_context.h"

namespace tevk {
namespace {

/// The least value over the reading's characters, at most 0.
template <class Value>
int least(const WORD_CHOICE& reading, Value value) {
  int least = 0;
  for (const WORD_ENTRY& entry : reading.entries) least = std::min(least, value(entry));
  return least;
}
int least_choice_cost(const WORD_CHOICE& reading) {
  return least(reading, [](const WORD_ENTRY& entry) { return entry.choice->CLP * 10; });
}
int least_width_cost(const WORD_CHOICE& reading) {
  return least(reading, [](const WORD_ENTRY& entry) { return entry.choice->SLP * 10; });
}
/// Spaces have no costs.
int least_context_cost(const WORD_CHOICE& reading) {
  return least(reading, [](const WORD_ENTRY& entry) {
    const bool is_space = entry.result->first_group->space_kind != BreakKind::none;
    return is_space ? 0 : entry.result->least_context_cost;
  });
}

bool same_text(const WORD_CHOICE& reading, const WORD_CHOICE* other) {
  return other && word_text_equal(reading, *other);
}

/// Which of two slots has the reading's text: 0 for none.
int agreeing_slot(const WORD_CHOICE& reading, const SC_WORD& readings, WordSource first) {
  if (same_text(reading, readings[first])) return 1;
  return same_text(reading, readings[first + 1]) ? 2 : 0;
}
/// 0 when the search found nothing, 1 when it found the same text.
int agreement(const WORD_CHOICE& reading, const WORD_CHOICE* other) {
  return !other ? 0 : same_text(reading, other) ? 1 : 2;
}

/// Compounds and numbers with something else in them.
bool is_composed(const WORD_CHOICE& word) {
  return word.dictionary_class >= DictionaryClass::compound && word.dictionary_class != DictionaryClass::pure_number;
}

/// What dictionaries say of the reading, 0 to 15.
int word_source_case(const WORD_CHOICE& reading, const SC_WORD& readings) {
  const WORD_CHOICE* first = readings[kDictionary1];
  const WORD_CHOICE* second = readings[kDictionary2];
  if (!first) return 0;
  const bool is_first = same_text(reading, first);
  if (!second) {
    int kind = static_cast<int>(first->dictionary_class) - 4;
    if (kind > 2) kind -= 3;
    return std::max(kind, 0) + (is_first ? 1 : 4);
  }
  const bool a = is_composed(*first);
  const bool b = is_composed(*second);
  if (is_first) return 7 + 2 * a + b;
  if (same_text(reading, second)) return a == b ? 11 : 12 + b;
  return 14 + a;
}

int entry_cost(const WORD_ENTRY& entry) { return choice_word_cost(*entry.choice, *entry.result); }

/// How much better the other reading is at the place where it is better most: for one character, or from one common
/// character to the next.
int word_entry_cost_gap(const WORD_CHOICE& reading, const WORD_CHOICE* other) {
  if (!other) return 0;
  int largest = 0;
  int own_cost = 0;  // since the last common result
  auto from = other->entries.begin();
  const auto end = other->entries.end();
  const auto compare_up_to = [&](auto at) {
    int other_cost = 0;
    for (; from != at; ++from) other_cost += entry_cost(*from);
    largest = std::max(largest, other_cost - own_cost);
    own_cost = 0;
  };
  for (const WORD_ENTRY& entry : reading.entries) {
    const auto common = std::find_if(from, end, [&](const WORD_ENTRY& e) { return e.result == entry.result; });
    if (common == end) {
      own_cost += entry_cost(entry);
      continue;
    }
    compare_up_to(common);
    largest = std::max(largest, (common->choice->CLP - entry.choice->CLP) * 10);
    ++from;
  }
  compare_up_to(end);
  return largest;
}

/// What speaks against a whole word is far more than against a character: up to one in ten thousand.
TREE_KEY::Digit word_band(int cost) {
  constexpr int kWordBands = 9;
  return {cost_band(cost, kWordBands), kWordBands};
}

/// How much better the characters of another reading are, all together.
int lead_of_others(const WORD_CHOICE& reading, const SC_WORD& readings) {
  int best = reading.cls;
  for (const WORD_CHOICE* other : readings)
    if (other) best = std::max(best, other->cls);
  int groups = 0;
  for (const WORD_ENTRY& entry : reading.entries) groups += entry.result->group_count;
  return (best - reading.cls) * groups;
}

/// How far the dictionaries had to leave the best characters, 0 when they didn't.
int dictionary_distance(const SC_WORD& readings) {
  const WORD_CHOICE* first = readings[kDictionary1];
  const WORD_CHOICE* second = readings[kDictionary2];
  if (!first) return 0;
  return std::min({first->n, second ? second->n : first->n, 7}) - 1;
}

bool has_misfit(const WORD_CHOICE& reading) {
  return std::ranges::any_of(reading.entries,
                             [](const WORD_ENTRY& entry) { return entry.choice->flags.has(ChoiceFlag::misfit); });
}

/// The least cost of the characters; a lone dash at the start of a line may look like nothing.
TREE_KEY::Digit choice_cost_band(const WORD_POSITION& position) {
  const WORD_CHOICE& reading = *position.choice;
  const WORD_GRAPH_NODE& start = *position.word->start;
  const I2BOX& box = position.word->box;
  const bool is_dash = reading.text == u"-" && start.text_line && start.text_line->first_group == start.first_group &&
                       box.width() > 2 * box.height();
  return {is_dash ? 0 : cost_band(least_choice_cost(reading)), kCostBands};
}

/// The fifths of the characters that aren't among the most usual ones.
int rare_fifths(const WORD_CHOICE& reading) {
  const auto& frequent = recog_context().model.frequent_classes;
  int rare = 0, all = 0;
  for (const WORD_ENTRY& entry : reading.entries) {
    if (entry.choice->codes[0] == kNoSpaceChoice) continue;
    ++all;
    rare += std::ranges::find(frequent, class_index_of_choice(*entry.choice)) == frequent.end();
  }
  return all > 0 ? rare * 5 / all : 0;
}

/// The better one of the words beside a word in its line; null without any.
const WORD_POSITION* neighbour_in_line(const WORD_POS_ARRAY& words, std::size_t place) {
  const auto in_line = [&](std::size_t other) {
    return other < words.size() && words[other].word->start->text_line == words[place].word->start->text_line;
  };
  const WORD_POSITION* before = place > 0 && in_line(place - 1) ? &words[place - 1] : nullptr;
  if (!in_line(place + 1)) return before;
  const WORD_POSITION& next = words[place + 1];
  return !before || least_choice_cost(*next.choice) > least_choice_cost(*before->choice) ? &next : before;
}

}  // namespace

TREE_KEY word_junk_key(const WORD_POS_ARRAY& words, std::size_t place) {
  const WORD_CHOICE& reading = *words[place].choice;
  const WORD_POSITION* neighbour = neighbour_in_line(words, place);
  const auto is_word = [](const WORD_CHOICE& word) { return word.kind == WordKind::system_dictionary; };
  const auto is_unrivalled = [](const WORD_CHOICE& word) { return word.flags.has(WordFlag::unrivalled); };
  return {choice_cost_band(words[place]),
          {cost_band(least_context_cost(reading)), kCostBands},
          {rare_fifths(reading), 5},
          {static_cast<int>(std::min<std::size_t>(reading.text.size(), 7)) - 1, 7},
          {neighbour ? cost_band(least_choice_cost(*neighbour->choice)) : 0, kCostBands},
          TREE_KEY::bit(is_word(reading)),
          TREE_KEY::bit(!neighbour),
          TREE_KEY::bit(neighbour && is_word(*neighbour->choice)),
          TREE_KEY::bit(is_unrivalled(reading)),
          TREE_KEY::bit(neighbour && is_unrivalled(*neighbour->choice))};
}

TREE_KEY word_model_key(const WORD_CHOICE& reading, const SC_WORD& readings) {
  return {{word_source_case(reading, readings), 16},
          {agreeing_slot(reading, readings, kViterbi1), 3},
          {agreement(reading, readings[kTopAlpha]), 3},
          {agreement(reading, readings[kAllCapitals]), 3},
          {agreeing_slot(reading, readings, kTopChoice1), 3},
          {dictionary_distance(readings), 7},
          word_band(-word_entry_cost_gap(reading, readings[kTopChoice1])),
          word_band(least_choice_cost(reading)),
          {cost_band(least_width_cost(reading)), kCostBands},
          {cost_band(least_context_cost(reading)), kCostBands},
          {has_misfit(reading), 2},
          word_band(-lead_of_others(reading, readings))};
}

}  // namespace tevk
