/*
 * Adds choices for strings that are often misread, such as "rn" for "m". A table of misreadings is
 * put into one shared trie, filtered by language. A walk then follows the choices of neighbouring
 * results through that trie, and wherever an entry ends, its alternatives go to the result that
 * spans all the groups read so far. It can start from the entries of one reading or from every
 * result of a line. The trie must not be rebuilt or cleared during a walk, which keeps pointers to
 * its nodes.
 */
#include "engine/recog/words/ambiguity_search.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <string_view>

#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/choices/choice_costs.h"
#include "host/base/log.h"
#include "host/text/trie.h"

namespace tevk {
namespace {

// An alternative with this code is added only to a result that the walk has just made, not to one
// that was there before.
constexpr char16_t kAnyCharacter = u'\u03E7';  // in alternatives

constexpr int32_t kPortuguese = 9;
constexpr int32_t kItalian = 13;

enum class Languages { all, with_accented_i, not_italian };

// Goes from what was read to what may have been printed; the reverse needs an entry of its own.
struct Misreading {
  std::u16string_view read;
  std::u16string_view alternative;
  Languages languages = Languages::all;
};
// Entries with the same read string share one trie node: "U" offers "ll", "li" and "il".
constexpr auto kMisreadings = std::to_array<Misreading>({
    {u"U", u"ll"},
    {u"U", u"li"},
    {u"U", u"il"},
    {u"a", u"o", Languages::not_italian},
    {u"b", u"h"},
    {u"c", u"e"},
    {u"cl", u"d"},
    {u"d", u"cl"},
    {u"e", u"c"},
    {u"f", u"t"},
    {u"ffi", u"th"},
    {u"iii", u"m"},
    {u"ii", u"n"},
    {u"ii", u"u"},
    {u"i", u"l"},
    {u"i", u"\u00EC", Languages::with_accented_i},
    {u"i", u"\u00ED", Languages::with_accented_i},
    {u"\u00EC", u"i", Languages::with_accented_i},
    {u"\u00ED", u"i", Languages::with_accented_i},
    {u"li", u"h"},
    {u"ll", u"n"},
    {u"m", u"rn"},
    {u"nn", u"rm"},
    {u"o,", u"a", Languages::not_italian},
    {u"rn", u"m"},
    {u"r", u"T"},
    {u"m", u"ra"},
    {u"t", u"f"},
});

// For Italian, 13, the accented pairs are added and "a" for "o" is dropped; language 0 gets the
// reverse.
bool applies(Languages languages, int32_t language) {
  switch (languages) {
    case Languages::with_accented_i:
      return language == kPortuguese || language == kItalian;
    case Languages::not_italian:
      return language != kItalian;
    default:
      return true;
  }
}

bool has_codes(const SLIST<CHOICE>& choices, std::u16string_view codes) {
  for (const CHOICE* choice : choices) {
    if (choice_codes(*choice) == codes) return true;
  }
  return false;
}

/// The strings that are misread, with what they may be.
class AMBISRCH {
 public:
  // Language 0 fills the trie at first use, so lookups work before ambisrch_build is called.
  AMBISRCH() { build(0); }

  void build(int32_t language) {
    // Without this the entries of the former language would remain.
    clear();
    for (const auto& [read, alternative, languages] : kMisreadings) {
      if (applies(languages, language)) trie_.add_word(read).add_sublist(alternative);
    }
  }
  void clear() { trie_.clear(); }

  const TRIE_NODE* head() const { return trie_.get_head(); }
  std::span<const std::u16string> alternatives(std::u16string_view read) const {
    const TRIE_NODE* node = head();
    for (std::size_t i = 0; node && i < read.size(); ++i) node = node->try_find_it(read[i]);
    // A mere prefix isn't enough: "ff" leads to a node because of "ffi", but has no alternatives.
    // The span points into the trie and lasts until the next build or clear.
    return node && node->ends_word() ? std::span<const std::u16string>(node->sublists())
                                     : std::span<const std::u16string>();
  }

 private:
  TRIE trie_;
};

AMBISRCH& ambiguity_search() {
  static AMBISRCH search;
  return search;
}

/// Follows misread strings from result to result, up to the end group.
class MisreadWalk {
 public:
  MisreadWalk(const DLIST<CHAR_GROUP>& groups, const CHAR_GROUP* end) : groups_(groups), end_(end) {
    stack_[0] = {ambiguity_search().head(), nullptr};
  }

  /// Begins at the choices of a result.
  void match_choices(CHAR_RESULT& result, char16_t passed_over = kEmptyCode) {
    // Tries each choice as a continuation of the path so far, and calls itself through match_from
    // for the results that follow. After "r" the entry for "T" is found; an "n" in the next result
    // leads on to "rn" and so to "m" over both.
    for (const CHOICE* choice : result.choices) {
      // Keeps the walk from building on alternatives that it added itself.
      if (choice->source == CHOICE_SOURCE::AMBI) continue;
      const std::size_t start = depth_;
      // A choice with several codes takes several steps on the same result. The passed over code
      // matches without a step.
      const bool matches = std::ranges::all_of(
          choice_codes(*choice), [&](char16_t code) { return code == passed_over || step(result, code); });
      // A choice of passed over codes alone made no step and must not go on to the next group.
      if (matches && depth_ > start) {
        if (stack_[depth_].node->ends_word()) add_alternatives(*stack_[depth_].node);
        // Goes on even after a hit, since a longer entry may follow: "ii" gives "n" and "u", "iii"
        // gives "m".
        if (result.end_group && result.end_group != end_) match_from(*result.end_group);
      }
      // Also undoes the steps of a choice that matched only in part, so that the next one starts
      // from the same node.
      depth_ = start;
    }
  }

 private:
  struct Step {
    const TRIE_NODE* node;
    CHAR_RESULT* result;  // whose code led here
  };

  bool step(CHAR_RESULT& result, char16_t code) {
    const TRIE_NODE* node = stack_[depth_].node->try_find_it(code);
    if (!node) return false;
    // The root takes one place, which leaves 99 for codes; beyond that the choice counts as not
    // matching.
    if (depth_ + 1 == stack_.size()) {
      global_log.logger("Stack in AMBISRCH full!\n");
      return false;
    }
    stack_[++depth_] = {node, &result};
    return true;
  }

  void match_from(const CHAR_GROUP& group) {
    for (CHAR_RESULT* result : group.starting_results) match_choices(*result);
  }

  /// To the result over all that was misread, which may be a new one.
  void add_alternatives(const TRIE_NODE& misread) {
    // Place 0 is the root and has no result, so the first code's result is at 1. At least one step
    // has been made when this is called.
    CHAR_GROUP* first = stack_[1].result->first_group;
    CHAR_GROUP* end = stack_[depth_].result->end_group;
    CHAR_RESULT* target = result_over(*first, end);
    const bool existed = target != nullptr;
    if (!existed) target = result_make_span(first, end, groups_, false);
    // There may be no result to add to even after trying to make one.
    if (!target) return;
    for (const std::u16string& codes : misread.sublists()) {
      const bool known = has_codes(target->choices, codes) || codes.find(kAnyCharacter) != codes.npos;
      // A new result takes all alternatives, an old one only those it lacks: if "m" already stands
      // over "r" and "n", it isn't added again.
      if (existed && known) continue;
      add_unseen_choice(*target, codes);
    }
  }

  std::array<Step, 100> stack_;
  std::size_t depth_ = 0;
  const DLIST<CHAR_GROUP>& groups_;
  const CHAR_GROUP* end_;
};

}  // namespace

void ambisrch_build(int32_t language) { ambiguity_search().build(language); }
void ambisrch_clear() { ambiguity_search().clear(); }

std::span<const std::u16string> usual_originals(std::u16string_view read) {
  return ambiguity_search().alternatives(read);
}

CHOICE* add_unseen_choice(CHAR_RESULT& result, std::u16string_view codes) {
  CHOICE choice = choice_init_codes(CHOICE_SOURCE::AMBI, 124, codes);
  // Counts as scored from the start, so that score_choices doesn't propose it to the classifiers.
  choice.flags.set(ChoiceFlag::scored);
  choice.CLP = stored_cost(kNoCost);
  CHOICE* const added = choice_new(choice);
  choice_list_insert(added, result.choices);
  return added;
}

void ambisrch_word(POLY_REGN& region, const WORD_CHOICE& reading) {
  // The last entry's result sets where the walk ends, so it must be there.
  if (reading.entries.empty() || !reading.entries.back().result) return;
  MisreadWalk walk(region.groups, reading.entries.back().result->end_group);
  // Only the result of each entry is used: all its choices are tried, not just the one in the
  // reading.
  for (const auto& [result, choice] : reading.entries) {
    if (!result || result->first_group->space_kind != BreakKind::none) continue;
    walk.match_choices(*result, kNoSpaceChoice);
  }
}

void ambisrch_line(const WordSpan& span) {
  MisreadWalk walk(span.region.groups, span.end);
  // Starts at every group, as a misread string may begin anywhere in the line; matches don't go on
  // past the span's end.
  for (const CHAR_GROUP* group : GroupRun(span.first, span.end, span.region.groups)) {
    for (CHAR_RESULT* result : group->starting_results) walk.match_choices(*result);
  }
}

}  // namespace tevk
