/*
 * Links the accent flags to character codes, the languages and the candidate list. A set of
 * possible accents is looked up per language, csel_choose_accent narrows it by finding, measuring
 * and judging the zone of the mark, and the result is turned back into a code and written to the
 * list. Flags and codes are matched by position, so the code table must keep the order of the flag
 * bits.
 */
#include "engine/csel/accents/accent_analysis.h"

#include <algorithm>
#include <array>
#include <bit>
#include <span>

#include "engine/csel/accents/accent_decision.h"
#include "engine/csel/character_codes.h"
#include "engine/model/codes/engine_codes.h"
#include "engine/model/groups/choice.h"

namespace tevk {
namespace {

/// The codes of the accents, in the order of their flags.
constexpr std::array accent_codes{kAcuteCode, kGraveCode, kCircumflexCode, kDiaeresisCode,
                                  kRingCode,  kTildeCode, kDotCode,        kBreveCode};

// The bit's position is the index: kRing is 16, bit 4, and so gives kRingCode. No bit or several
// bits give 0.
uint16_t code_of_accent(uint8_t accent) {
  return std::has_single_bit(accent) ? accent_codes[std::countr_zero(accent)] : 0;
}

uint8_t flag_of_accent(uint16_t code) {
  const auto found = std::ranges::find(accent_codes, code);
  return found == accent_codes.end() ? 0 : static_cast<uint8_t>(1 << (found - accent_codes.begin()));
}

bool has_code(const CSEL_LIST& list, uint16_t code) {
  const auto entries = std::span(list.entries).first(list.count);
  return std::ranges::find(entries, code, &CSEL_ENTRY::code) != entries.end();
}

void drop_entry(CSEL_LIST& list, int index) {
  std::copy(list.entries.begin() + index + 1, list.entries.begin() + list.count, list.entries.begin() + index);
  --list.count;
}

/// The accents that a language has on each letter without one.
using LetterAccents = std::array<uint8_t, kEngineCodeCount>;
// Every code of the language adds its accent to the entry of its base letter. Plain i and j are
// entered with '.', so that the dot competes with the other accents over them.
LetterAccents letter_accents(int language) {
  LetterAccents accents{};
  for (uint16_t code = 0; code < kEngineCodeCount; ++code) {
    if (!code_in_language(code, language)) continue;
    const EngineCodeParts parts = engine_code_parts(code);
    accents[parts.base] |= flag_of_accent(code == 'i' || code == 'j' ? '.' : parts.accent);
  }
  return accents;
}

}  // namespace

uint8_t csel_accents_of(uint16_t code, int language) {
  // The tables of all languages are built once, on the first call; later calls only index them.
  static const auto of_languages = [] {
    std::array<LetterAccents, kEngineLanguageCount> table;
    for (int i = 0; i < kEngineLanguageCount; ++i) table[i] = letter_accents(i);
    return table;
  }();
  return of_languages[language][engine_code_parts(code).base];
}

uint8_t csel_mark_accents(int language) {
  uint8_t accents = kDot;
  for (const uint16_t accent : language_accents(language)) accents |= flag_of_accent(accent);
  return accents;
}

uint8_t csel_choose_accent(const CSEL_GLYPH& glyph, uint8_t possible, bool alone) {
  // With fewer than two candidates besides the breve, the set goes back without a look at the
  // glyph: kAcute alone gives kAcute.
  if (std::popcount(static_cast<uint8_t>(possible & ~kBreve)) < 2) return possible;
  if (std::max(glyph.width, glyph.height) >= kAccentGlyphLimit) return 0;
  const AccentZone zone = find_accent_zone(glyph, alone, possible == (kDiaeresis | kRing));
  // An empty zone must stop here, since the measuring after it needs a mark with some width.
  if (zone.width == 0) return 0;
  return decide_accent(zone, measure_accent(glyph, zone), possible);
}

void csel_apply_accent(CSEL_LIST& list, int index, uint16_t base, uint8_t accent) {
  const uint16_t mark = code_of_accent(accent);
  const uint16_t composed = mark == 0 ? 0 : compose_accent(base, mark);
  const uint16_t code = composed == 0 ? base : composed;
  uint16_t& entry = list.entries[index].code;
  // This has to come before the search for duplicates, or an unchanged entry would find itself in
  // the list and be dropped.
  if (code == entry) return;
  if (has_code(list, code))
    drop_entry(list, index);
  else
    entry = code;
}

void csel_add_mark(CSEL_LIST& list, uint8_t accent) {
  constexpr int most_entries = 9;
  const uint16_t code = code_of_accent(accent);
  // A mark needs an entry to copy its other values from, so an empty list stays empty. At 8
  // entries one more still fits; at 9 the list is left alone.
  if (list.count >= most_entries || list.count == 0 || code == 0 || (code == '.' && has_code(list, code))) return;
  CSEL_ENTRY& last = list.entries[list.count - 1];
  CSEL_ENTRY mark = last;  // no nearer than what was found
  mark.code = code;
  list.entries[list.count++] = mark;
  // A closing proposal to join changes places with the new mark and so stays last.
  if (last.code == kJoinCode) std::swap(last, list.entries[list.count - 1]);
}

}  // namespace tevk
