/*
 * Turns engine codes into the text of choices and reads codes back out of that text, one position
 * at a time.
 */
#include "engine/model/codes/choice_codes.h"

#include <algorithm>

#include "data/code_lists.h"

namespace tevk {
namespace {

/// Letters of two images are read as "ij" far more often than the ligature is meant.
bool is_folded(const engine_code_list::Ligature& ligature) {
  return ligature.letters != u"ij" && ligature.letters != u"IJ";
}

}  // namespace

void code_to_choice_text(uint16_t code, CHOICE& choice) { choice_set_codes(choice, engine_code_text(code)); }

// Only a ligature that ends the text counts: with "fi" in the list, the text "fi" gives its code
// and 0 units left, but "fig" gives the code of 'f' and 2 left.
EngineCodeInText choice_text_to_code(const CHOICE& choice, int position, bool ligatures) {
  const int left = choice.code_count - position;
  if (ligatures && position >= 0 && left > 1) {
    const std::u16string_view rest = choice_codes(choice).substr(position);
    for (const auto& ligature : engine_code_list::ligatures)
      if (ligature.letters == rest && is_folded(ligature)) return {ligature.code, 0};
  }
  return {engine_code_of(choice_code_at(choice, position)), left - 1};
}

void add_choice_for_code(SLIST<CHOICE>& list, uint16_t code, int confidence, CHOICE_SOURCE source) {
  // The reject code only holds the place until the next line sets the real text.
  CHOICE choice = choice_init_single(source, std::min<int>(confidence, kNoScore), kRejectCode);
  code_to_choice_text(code, choice);
  choice_list_insert(choice_new(choice), list);
}

}  // namespace tevk
