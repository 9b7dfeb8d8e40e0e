#pragma once
// Which accent a letter carries, by the ink above it.
#include "engine/csel/csel_types.h"

namespace tevk {

enum AccentFlag : uint8_t {
  kAcute = 1,
  kGrave = 2,
  kCircumflex = 4,
  kDiaeresis = 8,
  kRing = 16,
  kTilde = 32,
  kDot = 64,
  kBreve = 128,
};

/// A sum of AccentFlag bits: the accents that the code's base letter takes in the language.
uint8_t csel_accents_of(uint16_t code, int language);
/// The accents that the language prints on their own.
uint8_t csel_mark_accents(int language);
/// One of the possible accents; 0 for none. `alone` looks at the whole glyph as a mark.
uint8_t csel_choose_accent(const CSEL_GLYPH& glyph, uint8_t possible, bool alone);

/// Gives an entry of the list its base letter with the accent.
void csel_apply_accent(CSEL_LIST& list, int index, uint16_t base, uint8_t accent);
/// Adds the mark itself, after all characters and before the proposal to join.
void csel_add_mark(CSEL_LIST& list, uint8_t accent);

}  // namespace tevk
