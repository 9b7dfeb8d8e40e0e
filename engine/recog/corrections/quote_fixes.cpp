/*
 * Settles the words of the regions, then repairs their quotation marks in two passes over the word
 * positions. The first joins marks that lie in two pieces, and clears the choices of the entries
 * it used up. The second turns straight marks into curly ones by the orientation of their group.
 * Each pass that changed a region rebuilds its words, so that the next one works on the new
 * reading.
 */
#include "engine/recog/corrections/quote_fixes.h"

#include <string_view>
#include <vector>

#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/choice.h"
#include "engine/model/groups/group_measures.h"
#include "engine/recog/corrections/quote_pair.h"
#include "engine/recog/words/choice_marks.h"
#include "engine/recog/words/reranking.h"
#include "engine/recog/words/word_walks.h"
#include "host/base/host_settings.h"

namespace tevk {
namespace {

/// The two single groups that a cell consists of; without choices when it isn't made of two.
MarkPair halves_of(const CHAR_RESULT& cell) {
  CHAR_RESULT* left = result_list_find_single(cell.first_group->starting_results);
  CHAR_RESULT* right = left && left->end_group ? result_list_find_single(left->end_group->starting_results) : nullptr;
  // The halves must meet and fill the cell exactly, so a cell of three groups gives an empty pair.
  if (!right || right->end_group != cell.end_group) return {};
  return {{left, left->choices.front()}, {right, right->choices.front()}};
}

/// A mark that was read from two groups, as long as these read as its parts.
bool join_halves(WORD_ENTRY& entry, POLY_REGN& region) {
  if (!entry.choice || entry.result->group_count < 2 || !is_one_of(*entry.choice, u"\"«»„")) return false;
  const MarkPair halves = halves_of(*entry.result);
  if (!halves.left.choice || !halves.right.choice || !quote_pair_test(halves, region)) return false;
  // The groups behind this entry have been joined, and without a choice the pair loop in
  // `join_quotes` passes over it.
  entry.choice = nullptr;
  return true;
}

bool join_quotes(std::vector<WORD_ENTRY>& entries, POLY_REGN& region) {
  bool changed = false;
  for (WORD_ENTRY& entry : entries) changed |= join_halves(entry, region);
  for (std::size_t i = 0; i + 1 < entries.size(); ++i) {
    const CHOICE* behind = i + 2 < entries.size() ? entries[i + 2].choice : nullptr;
    const MarkPair pair{entries[i], entries[i + 1], behind};
    if (!pair.left.choice || !pair.right.choice || !quote_pair_test(pair, region)) continue;
    // Clearing both keeps a mark from being used twice: when the first two of three marks join,
    // the second can't pair with the third.
    entries[i].choice = entries[i + 1].choice = nullptr;
    changed = true;
  }
  return changed;
}

bool set_directional_quote(const WORD_ENTRY& entry) {
  if (!entry.choice || !is_one_of(*entry.choice, u"\"'`") || entry.choice->flags.has(ChoiceFlag::misfit)) return false;
  const int orientation = group_quote_orientation(*entry.result->first_group);
  if (orientation == 0) return false;
  // Negative opens, positive closes, and 0 has left the mark straight: '"' becomes '“' at -1 and
  // '”' at 1.
  const bool opens = orientation < 0;
  const bool is_double = entry.choice->codes[0] == u'"';
  choice_set_code(*entry.choice, is_double ? (opens ? u'“' : u'”') : (opens ? u'‘' : u'’'));
  return true;
}

template <class Fix>
void fix_words(POLY_REGN& region, Fix fix) {
  bool changed = false;
  // `|=` doesn't short-circuit, so the fix still runs on the words after the first change.
  for (const WORD_POSITION& position : region.word_positions) changed |= fix(position);
  if (changed) rebuild_region_words(region);
}

}  // namespace

void fix_quotes_stage(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) choose_best_words(*region);
  clear_choice_marks(regions);
  mark_chosen_choices(regions);
  for (POLY_REGN* region : regions) {
    fix_words(*region, [region](const WORD_POSITION& position) {
      return !position.word->flags.has(ArcFlag::fixed) && join_quotes(position.choice->entries, *region);
    });
    if (!sts_quoteInVorna && !special_language_enabled()) continue;  // CSEL tells the others
    fix_words(*region, [](const WORD_POSITION& position) {
      bool changed = false;
      for (const WORD_ENTRY& entry : position.choice->entries) changed |= set_directional_quote(entry);
      return changed;
    });
  }
}

}  // namespace tevk
