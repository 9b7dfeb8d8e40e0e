/*
 * Condenses what the searches for readings look at, and what they found, into numbers that can be
 * compared later to see whether anything changed. Cells go into one running print, while each
 * reading has its own and these are summed. Pointers to the objects go in as well, so the numbers
 * mean something only while those objects live.
 */
#include "engine/recog/words/word_fingerprint.h"

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/recog_context.h"
#include "host/base/fingerprint.h"

namespace tevk {
namespace {

/// Of what the searches read: votes and marks of later steps don't change what they find.
void add_choice(const CHOICE& choice, Fingerprint& print) {
  constexpr auto kSearched = Flags(ChoiceFlag::scored) | ChoiceFlag::duplicate | ChoiceFlag::verified;
  const int kind = static_cast<int>(choice.source) << 8 | (choice.flags & kSearched).word();
  const bool is_scored = choice.flags.has(ChoiceFlag::scored);
  print.add(&choice);
  // The code fills the low 16 bits, with flags and source above it. Scored choices count by their
  // CLP, others by D.
  print.add_pair(is_scored ? choice.CLP : choice.D, kind << 16 | choice.codes[0]);
  for (int i = 1; i < choice.code_count; ++i) print.add(choice.codes[i]);
}

/// The classifiers' own choices count where none that is scored names a character, and for the hyphen at a line's end.
void add_result(const CHAR_RESULT& result, Fingerprint& print) {
  print.add(&result);
  print.add(result.end_group);
  print.add(result.group_count);
  print.add_pair(result.context_cost, result.second_context_cost);
  const bool ends_line = result.end_group && result.end_group->flags.has(GroupFlag::line_end);
  bool is_read = false;
  for (const CHOICE* choice : result.choices) {
    // Ends the walk at the first choice without a score once a character was read, so later
    // changes behind it go unnoticed.
    if (is_read && !ends_line && !choice->flags.has(ChoiceFlag::scored)) break;
    add_choice(*choice, print);
    // Rejects and marks for parts don't count as read, so the walk goes on past them.
    is_read |= choice_code_at(*choice, 0) > kRejectCode;
  }
}

}  // namespace

uint64_t readings_fingerprint(const WORD_ARC& word) {
  uint64_t sum = 0;
  for (const WORD_CHOICE* reading : word.words) {
    Fingerprint print;
    print.add(reading);
    print.add(static_cast<int>(reading->kind), reading->rank, reading->cls, reading->entries.size());
    for (const char16_t code : reading->text) print.add(code);
    // A sum is the same in whatever order the readings stand.
    sum += print.value();
  }
  return sum;
}

uint64_t cells_fingerprint(const WORD_ARC& word, const POLY_REGN& region) {
  Fingerprint print;
  const RECOG_CONTEXT& context = recog_context();
  print.add(context.current_language, context.primary_language, region.bar_mode, word.start->font);
  for (const CHAR_GROUP* group : word_groups(word, region)) {
    print.add(static_cast<int>(group->space_kind), group->flags.has(GroupFlag::line_end));
    for (const CHAR_RESULT* result : group->starting_results) add_result(*result, print);
  }
  return print.value();
}

}  // namespace tevk
