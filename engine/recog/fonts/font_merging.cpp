#include "engine/recog/fonts/font_merging.h"

#include "engine/model/fonts/font_statistics.h"
#include "engine/recog/fonts/font_comparison.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

// Ink for box area, above which wider strokes may make a font bold, and below which narrower ones may make it light.
constexpr float kBoldFill = 0.35F;
constexpr float kLightFill = 0.65F;
constexpr int kFewestLetters = 20;

/// How much wider the strokes of one weight come out at most.
constexpr double kOneWeight = 1.25;

int letter_count(const FONT_RECORD& font) { return font.serif_count + font.sans_count + font.other_count; }
bool mostly_serif(const FONT_RECORD& font) { return font.serif_count > letter_count(font) / 2; }
bool mostly_sans(const FONT_RECORD& font) { return font.sans_count > letter_count(font) / 2; }

bool serifs_clash(const FONT_RECORD& font, const FONT_RECORD& other) {
  if (!opposed(font.serif_balance, other.serif_balance)) return false;
  return (mostly_serif(font) && (mostly_sans(other) || (other.sans_count > 0 && other.serif_count == 0))) ||
         (mostly_sans(font) && (mostly_serif(other) || (other.serif_count > 0 && other.sans_count == 0)));
}

bool may_be_one(const FONT_RECORD& font, const FONT_RECORD& other) {
  return !opposed(font.italic_balance, other.italic_balance) && fonts_heights_agree(font, other) &&
         font_heights_compatible(font, other) && !serifs_clash(font, other);
}

/// A bold font and a normal one may share too few characters for their ink to tell them apart.
bool strokes_clash(const FONT_RECORD& font, const FONT_RECORD& other) {
  return !approximately_equal_double(font.stroke_width.mean, other.stroke_width.mean, kOneWeight) &&
         fonts_stroke_compare(font, other, false) == Sameness::different;
}

void vote_bold(FONT_RECORD& heavier, FONT_RECORD& lighter) {
  if (heavier.filledness.mean > kBoldFill) ++heavier.rel_boldness;
  if (lighter.filledness.mean < kLightFill) --lighter.rel_boldness;
}

/// Fonts of one size whose strokes differ tell which is the bold one.
void compare_weight(FONT_RECORD& font, FONT_RECORD& other, bool use_outlines) {
  if (letter_count(font) <= kFewestLetters || letter_count(other) <= kFewestLetters ||
      fonts_stroke_compare(font, other, use_outlines) != Sameness::different) {
    return;
  }
  if (font.stroke_width.mean > other.stroke_width.mean) {
    vote_bold(font, other);
  } else {
    vote_bold(other, font);
  }
}

}  // namespace

bool merge_font_into_earlier(FONT_RECORD& font, bool use_outlines, const DLIST<FONT_RECORD>& fonts) {
  FONT_RECORD* best = nullptr;
  int best_match = -1;
  for (FONT_RECORD* other = fonts.previous_of(&font); other; other = fonts.previous_of(other)) {
    if (other->parent != other || !may_be_one(font, *other)) continue;
    const int match = strokes_clash(font, *other) ? -1 : font_class_distance(font, *other, use_outlines);
    if (match < 0) {
      compare_weight(font, *other, use_outlines);
    } else if (match > best_match) {
      best_match = match;
      best = other;
    }
  }
  if (best) font_merge_stats(*best, font);
  return best != nullptr;
}

}  // namespace tevk
