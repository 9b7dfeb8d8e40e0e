/*
 * Gathers the letters of a word that were read, with their area and perimeter, so that later tests
 * needn't measure them again. The constructor walks the groups of the word, keeps those with a
 * best choice, and then settles the slant vote, which needs the letters to be complete. Letters
 * refer to groups, results and choices that live elsewhere and must outlive the word.
 */
#include "engine/recog/fonts/font_word.h"

#include <algorithm>
#include <cstdlib>

#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/regions/region.h"
#include "engine/recog/choices/agreement.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

bool is_text(const FontLetter& letter) { return ChrUIsAlNum(letter.code()); }

/// Leaning letters are often measured as upright, but hardly ever the other way round.
bool half_of_letters_lean(const std::vector<FontLetter>& letters) {
  int leaning = 0;
  int upright = 0;
  for (const FontLetter& letter : letters) {
    if (is_text(letter)) ++(group_slant(letter.group).x != 0 ? leaning : upright);
  }
  // Two leaning and two upright letters are enough, but a word without letters or digits doesn't
  // lean.
  return leaning > 0 && leaning >= upright;
}

}  // namespace

int FontLetter::reading_cost(const POLY_REGN& region) const {
  const int mode = group.flags.has(GroupFlag::pitch_cell) ? 0 : 1;
  return check_char_sources(result, choice, mode, region);
}

FONT_WORD::FONT_WORD(WORD_GRAPH_NODE& word_node, POLY_REGN& word_region) : node(word_node), region(word_region) {
  letters.reserve(node.group_count);
  for (CHAR_GROUP* group : GroupRun(node.first_group, node.end_group, region.groups)) {
    // Groups that stand for a break between words are not letters.
    if (group->space_kind != BreakKind::none) continue;
    CHAR_RESULT* result = result_list_find_single(group->starting_results);
    CHOICE* choice = result ? result_best_choice(*result) : nullptr;
    if (choice) letters.push_back({*group, *result, *choice, std::abs(group_area(*group)), group_perimeter(*group)});
  }
  if (arc()) slant_vote = word_italic_vote(*arc(), region, false);
  // Asked only when the word's arc gives no vote or there is no arc. It can only add a vote for
  // italic: many upright letters prove little, so 0 stays.
  if (slant_vote == 0 && half_of_letters_lean(letters)) slant_vote = 1;
}

bool FONT_WORD::has_text() const { return std::ranges::any_of(letters, is_text); }

float FONT_WORD::mean_stroke() const {
  float sum = 0;
  int count = 0;
  for (const FontLetter& letter : letters) {
    if (!is_text(letter)) continue;
    sum += letter.stroke();
    ++count;
  }
  return count > 0 ? sum / static_cast<float>(count) : 0;
}

}  // namespace tevk
