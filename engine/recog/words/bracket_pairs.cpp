/*
 * Two separate passes deal with the brackets of word readings. match_brackets works inside one
 * reading: it walks the entries with a stack of open brackets and swaps the choices of both ends
 * for others of the same results, so that they become one kind. rate_brackets leaves characters as
 * they are and only trades priorities between readings, lifting one without lone brackets over one
 * that has some. Both end by having the costs or totals of what they changed computed anew.
 */
#include "engine/recog/words/bracket_pairs.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

#include "engine/model/words/word.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/words/word_costs.h"

namespace tevk {
namespace {

/// With what a pair costs for being rarer in text than round ones.
struct BracketKind {
  char16_t opening;
  char16_t closing;
  int rarity;
};
// Added to the costs of both characters, where higher is better. Square brackets whose costs sum
// to -10000 come to -60000, and so only tie with round ones at -60000.
constexpr BracketKind kBracketKinds[] = {{u'(', u')', 0}, {u'[', u']', -50000}, {u'{', u'}', -145000}};

bool is_bracket(char16_t code, char16_t BracketKind::*side) {
  return std::ranges::find(kBracketKinds, code, side) != std::end(kBracketKinds);
}

CHOICE* choice_of_code(const CHAR_RESULT& result, char16_t code) {
  for (CHOICE* choice : result.choices) {
    // Ends the search, so a bracket behind the first unscored choice is not found.
    if (!choice->flags.has(ChoiceFlag::scored)) break;
    if (choice->flags.has_any(Flags(ChoiceFlag::duplicate) | ChoiceFlag::verified)) continue;
    if (choice->code_count == 1 && choice->codes[0] == code) return choice;
  }
  return nullptr;
}

struct BracketPair {
  CHOICE* opening = nullptr;
  CHOICE* closing = nullptr;
};

/// The likeliest kind that both can be read as; nothing when there is none.
BracketPair likeliest_pair(const CHAR_RESULT& opening, const CHAR_RESULT& closing) {
  BracketPair best;
  int best_cost = 0;
  for (const BracketKind& kind : kBracketKinds) {
    const BracketPair pair{choice_of_code(opening, kind.opening), choice_of_code(closing, kind.closing)};
    if (!pair.opening || !pair.closing) continue;
    const int cost = choice_cost(*pair.opening) + choice_cost(*pair.closing) + kind.rarity;
    // A best_cost of 0 means nothing until a pair is found, hence the look at best.opening. On a
    // tie the earlier kind in the table stays.
    if (best.opening && cost <= best_cost) continue;
    best = pair;
    best_cost = cost;
  }
  return best;
}

/// Reads a doubtful '1' at one end of a number as the round bracket that the other end lacks. Whether that was
/// possible.
bool complete_number(WORD_CHOICE& reading) {
  const std::u16string_view text = reading.text;
  constexpr std::u16string_view kInNumbers = u"0123456789.,$%";
  constexpr std::size_t kShortest = 4;
  constexpr int kDoubtful = -10000;  // right in three of four cases
  // The length is tested first, so that the subtraction cannot wrap. "(1251" passes with "125" in
  // the middle and becomes "(125)".
  if (text.size() < kShortest || text.substr(1, text.size() - 2).find_first_not_of(kInNumbers) != text.npos)
    return false;
  const bool lacks_closing = text.starts_with(u'(') && text.ends_with(u'1');
  const bool lacks_opening = text.starts_with(u'1') && text.ends_with(u')');
  if (!lacks_closing && !lacks_opening) return false;
  WORD_ENTRY& end = lacks_closing ? reading.entries.back() : reading.entries.front();
  if (!end.result || choice_cost(*end.choice) > kDoubtful) return false;
  CHOICE* bracket = choice_of_code(*end.result, lacks_closing ? u')' : u'(');
  if (!bracket) return false;
  end.choice = bracket;
  return true;
}

/// Brackets that are opened here and not closed, or closed and not opened.
int lone_brackets(const WORD_CHOICE& reading) {
  // Kinds are not told apart, so "(a]" has no lone bracket, while ")a(" has two.
  int open = 0, lone = 0;
  for (const char16_t code : reading.text) {
    if (is_bracket(code, &BracketKind::opening)) {
      ++open;
    } else if (is_bracket(code, &BracketKind::closing)) {
      open > 0 ? --open : ++lone;
    }
  }
  return open + lone;
}

}  // namespace

void rate_brackets(const SC_WORD& readings) {
  for (WORD_CHOICE* paired : readings) {
    if (!paired || paired->text.find_first_of(u"([{") == paired->text.npos || lone_brackets(*paired) > 0) continue;
    for (WORD_CHOICE* other : readings) {
      // Only a reading that is rated higher and has no higher cls gives way.
      if (!other || other->pri <= paired->pri || other->cls > paired->cls || lone_brackets(*other) == 0) continue;
      // The paired reading takes the other's place. With 10 against 30 it gets 30, and the other
      // drops to 30 less kOutOfTheRace; later readings are then compared with 30.
      paired->pri = std::exchange(other->pri, other->pri - kOutOfTheRace);
      word_choice_total(*paired);
      word_choice_total(*other);
    }
  }
}

void match_brackets(WORD_CHOICE& reading) {
  if (reading.text.find_first_of(u"([{)]}") == reading.text.npos) return;
  std::vector<WORD_ENTRY*> open;
  // Comes before the walk, so that a bracket put in here is matched like the others.
  bool changed = complete_number(reading);
  for (WORD_ENTRY& entry : reading.entries) {
    if (!entry.result || entry.choice->code_count != 1) continue;
    const char16_t code = entry.choice->codes[0];
    if (is_bracket(code, &BracketKind::opening)) {
      open.push_back(&entry);
    } else if (!open.empty() && is_bracket(code, &BracketKind::closing)) {
      WORD_ENTRY& opening = *open.back();
      // Taken off even if no common kind is found below; both brackets then stay as they were
      // read.
      open.pop_back();
      const BracketPair pair = likeliest_pair(*opening.result, *entry.result);
      if (!pair.opening || (pair.opening == opening.choice && pair.closing == entry.choice)) continue;
      opening.choice = pair.opening;
      entry.choice = pair.closing;
      changed = true;
    }
  }
  if (!changed) return;
  // Swapping choices leaves the text as it was, so it is written anew from the entries.
  word_rebuild_text(reading);
  word_choice_cost(reading);
}

}  // namespace tevk
