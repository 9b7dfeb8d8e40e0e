#include "engine/face/zones/page_direction.h"

#include <algorithm>
#include <vector>

#include "engine/csel/csel_engine.h"
#include "host/image/print_direction.h"
#include "host/image/rotate.h"
#include "host/image/scale.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Knows the letters of the Latin script, whatever the page's language.
CSEL_ENGINE_STATE latin_letters(int resolution) {
  CSEL_ENGINE_STATE state;
  csel_zone_setup(state, 0, resolution, CselContent::general);
  return state;
}

/// How little a shape looks like any letter.
int strangeness(CImage shape, CSEL_ENGINE_STATE& letters) {
  constexpr int kUnknown = 64;
  CSEL_GLYPH glyph{glyph_sample_mask(PIXELS(&shape), {})};
  const CSEL_FEATURES features = csel_extract_features(glyph, *letters.tables);
  const CSEL_LIST list = csel_recognise_glyph(glyph, features, nullptr, letters);
  return list.count > 0 ? std::min<int>(list.entries[0].distance, kUnknown) : kUnknown;
}

/// Looks at letters one by one, both ways up, until it is clear which way they are better known. Half of them look like
/// some letter either way.
bool is_upside_down(const CImage& ink) {
  constexpr int kMostLetters = 300;
  constexpr int kClearly = 8;                  // closer to a known letter
  constexpr int kLead = 10, kMostDissent = 3;  // letters; one in so many may tell otherwise
  const std::vector<tagRECT> letters = letters_in_rows(ink);
  CSEL_ENGINE_STATE known = latin_letters(ink.x_resolution());
  int upright = 0, upside_down = 0;
  constexpr int kRounds = 16;  // each goes over the whole page
  int seen = 0;
  for (int round = 0; round < kRounds; ++round) {
    for (int i = round; i < std::ssize(letters) && seen < kMostLetters; i += kRounds, ++seen) {
      const CImage letter = GetImageArea(ink, letters[i]);
      const int better = strangeness(rotated(letter, 2), known) - strangeness(letter, known);
      upright += better > kClearly;
      upside_down += better < -kClearly;
      if (upright >= kLead + kMostDissent * upside_down) return false;
      if (upside_down >= kLead + kMostDissent * upright) return true;
    }
  }
  return false;
}

bool is_bare(CPage& page) {
  const bool has_zones = page.UserZoneCount() > 0 || page.OCRZoneCount() > 0;
  const bool has_lines = page.LineCount() > 0 || !page.UserLines().empty();
  const bool has_frames = page.FrameCount() > 0 || !page.UserFrames().empty();
  return !has_zones && !has_lines && !has_frames && page.GetLetters().empty() && !page.GetPdfInfo();
}

}  // namespace

void settle_page_direction(CPage& page) {
  const CImage* ink = page.GetImage(kOcrImage);
  if (ink && page.may_be_upside_down() && is_bare(page)) page.settle_direction(is_upside_down(*ink));
}

}  // namespace tevk
