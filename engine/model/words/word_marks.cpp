// Marks on the words of a page and on the readings taken for them.
#include <algorithm>
#include <string_view>

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"

namespace tevk {
namespace {

// Used as a level, it lets words reach over every weaker break and stop at a real space.
constexpr int kRealSpace = static_cast<int>(BreakKind::real);

CHOICE* find_choice(const CHAR_RESULT& result, char16_t code) {
  for (CHOICE* choice : result.choices) {
    if (choice->codes[0] == code) return choice;
  }
  return nullptr;
}

void mark_chosen(CHOICE* choice) {
  if (choice) choice->flags.set(ChoiceFlag::chosen);
}

// Marks the first result of a group inside a word. A space there was not taken as one, so its
// no-space choice is marked, or the last choice when it has none.
void mark_group(const CHAR_GROUP& group) {
  CHAR_RESULT* result = group.starting_results.front();
  if (!result) return;
  result->flags.set(ResultFlag::chosen);
  if (group.space_kind == BreakKind::none) {
    mark_chosen(result->choices.front());
  } else {
    CHOICE* no_space = find_choice(*result, kNoSpaceChoice);
    mark_chosen(no_space ? no_space : result->choices.back());
  }
}

// Counterpart of mark_group for the space that ends a word: here the space choice is the one
// taken. The result is marked even if it has no such choice.
void mark_space(const CHAR_GROUP& group) {
  CHAR_RESULT* result = group.starting_results.front();
  if (group.space_kind == BreakKind::none || !result) return;
  result->flags.set(ResultFlag::chosen);
  mark_chosen(find_choice(*result, kSpaceChoice));
}

/// Calls `visit` for the arc that `choose` gives for a node, and goes on where it ends.
template <class Choose, class Visit>
void walk_words(const POLY_REGN& region, Choose choose, Visit visit) {
  // A word over A and B leads straight to C, so B is never asked for a word of its own. Where
  // `choose` gives none, the walk moves on by one node; it ends at a node without groups.
  WORD_GRAPH_NODE* node = region.graph_nodes.front();
  while (node && node->first_group) {
    const WORD_ARC* word = choose(*node);
    if (word) visit(*word);
    node = word ? word->target : region.graph_nodes.next_of(node);
  }
}

// A missing word votes 0, like one that tells nothing.
int vote_of(const WORD_ARC* word, const POLY_REGN& region) { return word ? word_italic_vote(*word, region, false) : 0; }

/// A word that tells nothing itself is as italic as its neighbours.
bool is_among_italics(const WORD_ARC& word, const POLY_REGN& region) {
  // Votes of 3 and 0 are enough, 3 and -1 or 0 and 0 are not.
  const int before = vote_of(word.start->incoming.front(), region);
  const int after = vote_of(word.target ? word.target->outgoing.front() : nullptr, region);
  return std::min(before, after) >= 0 && std::max(before, after) > 0;
}

/// More numbers than letters, where signs that occur in both don't count.
bool is_numeric(const WORD_ARC& word, const POLY_REGN& region) {
  constexpr std::u16string_view kNumberSigns = u"23456789$¢£¤¥º€";
  constexpr std::u16string_view kInBoth = u"1Il0Oo.,:;-/+";
  int numbers = 0;
  int others = 0;
  for (const CHAR_GROUP* group : word_groups(word, region)) {
    const CHAR_RESULT* result = group->starting_results.front();
    const CHOICE* choice = result ? result_best_choice(*result) : nullptr;
    const char16_t code = choice ? choice->codes[0] : kEmptyCode;
    // A group without a readable choice counts as a number.
    if (code == kEmptyCode || kNumberSigns.find(code) != kNumberSigns.npos) {
      ++numbers;
    } else if (kInBoth.find(code) == kInBoth.npos) {
      ++others;
    }
  }
  // Each number weighs as much as two others: "25abc" has 2 against 3 and passes as 4 > 3, while
  // "5bc" fails as 2 > 2. Digits 0 and 1 count for neither side.
  return 2 * numbers > others;
}

}  // namespace

// The visitor is empty because choosing does the work: wordgraph_find_span_arc adds the arc where
// it doesn't exist yet.
void regions_walk_words(const ISLIST<POLY_REGN>& regions) {
  for (const POLY_REGN* region : regions) {
    walk_words(
        *region, [](WORD_GRAPH_NODE& node) { return wordgraph_find_span_arc(node, kRealSpace); },
        [](const WORD_ARC&) {});
  }
}

void regions_mark_words(int level, const ISLIST<POLY_REGN>& regions) {
  auto choose = [level](WORD_GRAPH_NODE& node) {
    // At level 1 no break is crossed, so the node's first arc is taken as it stands and nothing is
    // added to the graph.
    return level > 1 ? wordgraph_find_span_arc(node, std::min(level, kRealSpace)) : node.outgoing.front();
  };
  for (const POLY_REGN* region : regions) {
    walk_words(*region, choose, [region](const WORD_ARC& word) {
      for (const CHAR_GROUP* group : word_groups(word, *region)) mark_group(*group);
      if (word.last->end_group) mark_space(*word.last->end_group);
    });
  }
}

void words_mark_italic(const ISLIST<POLY_REGN>& regions) {
  for (const POLY_REGN* region : regions) {
    // Starts anew in each region, so italics don't carry over from one to the next.
    bool after_italic = false;
    for (const WORD_GRAPH_NODE* node : region->graph_nodes) {
      for (WORD_ARC* word : node->outgoing) {
        const int vote = vote_of(word, *region);
        // Only a word with a vote changes the state. Votes of 4, 0, -3 make the first two words
        // italic and the third not.
        if (vote != 0) after_italic = vote > 0;
        word->flags.set(ArcFlag::italic, after_italic || (vote == 0 && is_among_italics(*word, *region)));
      }
    }
  }
}

void words_mark_numeric(const ISLIST<POLY_REGN>& regions) {
  for (const POLY_REGN* region : regions) {
    for (const WORD_GRAPH_NODE* node : region->graph_nodes) {
      for (WORD_ARC* word : node->outgoing) word->flags.set(ArcFlag::numeric, is_numeric(*word, *region));
    }
  }
}

}  // namespace tevk
