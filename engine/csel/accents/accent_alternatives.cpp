/*
 * Goes once through the candidate list, swapping the accents of letters for what the glyph shows,
 * and at the first sign may add an accent mark as a candidate of its own.
 */
#include "engine/csel/accents/accent_alternatives.h"

#include "engine/csel/accents/accent_analysis.h"
#include "engine/csel/character_codes.h"
#include "engine/model/codes/engine_codes.h"

namespace tevk {

void csel_accent_alternatives(const CSEL_GLYPH& glyph, CSEL_LIST& list, int language) {
  // A language without accents starts as already measured, so no mark is added for it.
  bool mark_measured = language_accents(language).empty();
  for (int i = 0; i < list.count;) {
    const int count = list.count;
    const uint16_t code = list.entries[i].code;
    const uint16_t kind = engine_code_kind(code);
    const EngineCodeParts parts = engine_code_parts(code);
    if (kind & (kLowerCode | kUpperCode) && (code == 'i' || is_accent_mark(parts.accent, language))) {
      csel_apply_accent(list, i, parts.base, csel_choose_accent(glyph, csel_accents_of(code, language), false));
    } else if (kind & kSignCode && !mark_measured) {
      mark_measured = true;
      // This may lengthen the list while the loop runs; the flag set above keeps a second mark
      // from being added.
      csel_add_mark(list, csel_choose_accent(glyph, csel_mark_accents(language), true));
    }
    if (list.count >= count) ++i;  // else the entry went: it became one that the list has already
  }
}

}  // namespace tevk
