#include "engine/face/locate/turned/letter_turns.h"

#include <algorithm>

#include "engine/model/codes/page_languages.h"
#include "host/image/rotate.h"

namespace tevk {

LetterTurns::LetterTurns(int resolution) {
  constexpr int kGreatestResolution = 1200;  // that the tables know
  // The letters of the Latin script, whatever the page's language, but for Greek and Cyrillic ones.
  const int known =
      special_language_enabled() ? language_script_class(static_cast<uint32_t>(special_language_code())) : 0;
  csel_zone_setup(known_, known, std::min(resolution, kGreatestResolution));
}

TurnCosts LetterTurns::costs_of(const CImage& letter, int step) {
  TurnCosts costs;
  costs.fill(kUnknown);
  for (int turns = 0; turns < 4; turns += step) {
    CImage shape = rotated(letter, turns);
    CSEL_GLYPH glyph{glyph_sample_mask(PIXELS(&shape), {})};
    const CSEL_FEATURES features = csel_extract_features(glyph, *known_.tables);
    const CSEL_LIST list = csel_recognise_glyph(glyph, features, nullptr, known_);
    if (list.count > 0) costs[turns] = std::min<int>(list.entries[0].distance, kUnknown);
  }
  return costs;
}

}  // namespace tevk
