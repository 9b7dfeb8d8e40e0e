/*
 * Prints every wanted code in every font and reduces each glyph to the features that the
 * classifier looks up. For each font, clean prints and worn copies come first, then letters cut
 * from scanned pages. All of them pass through measure, which turns a glyph into zones, an aspect,
 * tuple values and places on the line. Fonts are handled in parallel. Each one fills a list of its
 * own, and the lists are joined in font order, so the result doesn't depend on which font is done
 * first.
 */
#include "tools/models/csel/letter_samples.h"

#include <algorithm>

#include "engine/csel/sublines.h"
#include "engine/csel/tuple_candidates.h"
#include "engine/csel/zone_features.h"
#include "engine/model/codes/engine_codes.h"
#include "host/base/task.h"
#include "tools/models/csel/learned_classes.h"
#include "tools/models/printing/printed_letter.h"
#include "tools/models/printing/scanned_letters.h"

namespace tevk {
namespace {

constexpr int kPrintsOfLetter = 48;  // in each font
constexpr int kNarrowEvery = 5;
constexpr int kCopiesOfLetter = 8;  // besides those
constexpr int kScannedPages = 2;    // of text in each font
constexpr int kResolution = kDefaultResolution;
// One point in 64ths of a pixel, with 72 points to the inch.
constexpr int kPoint = 64 * kResolution / 72;

/// Text of 5 to 12 points, now and then set narrow.
Printing random_printing(bool narrow, Random& random) {
  Printing printing;
  printing.em = random.between(5 * kPoint, 12 * kPoint);
  printing.x_shift = random.between(0, 63);
  printing.y_shift = random.between(0, 63);
  printing.spread = random.between(-19, 51);
  printing.threshold = random.between(64, 200);
  printing.noise = 17;
  printing.slant = random.between(-8, 8);
  // The two ranges don't meet: a narrow letter is at most 243 wide, an ordinary one at least 246.
  printing.width = narrow ? random.between(154, 243) : random.between(246, 266);
  return printing;
}

/// What is left of a letter of 7 to 12 points that was copied again and again: thin strokes break or are gone. None
/// when that is too little.
std::optional<PrintedLetter> print_copy(PrintFont& font, char32_t character, Random& random) {
  Printing printing;
  printing.em = random.between(7 * kPoint, 12 * kPoint);
  printing.x_shift = random.between(0, 63);
  printing.y_shift = random.between(0, 63);
  printing.blur = random.between(50, 64);
  printing.threshold = random.between(100, 150);
  printing.noise = 25;
  printing.slant = random.between(-8, 8);
  printing.smallest_part = 5;
  const auto original = font.print(character, printing, random);
  // Set only after the first print, so that the original has the same size, blur and slant but
  // none of these copies. It is the measure of how much of the letter the copying left.
  printing.copies = random.between(1, 5);
  auto copy = font.print(character, printing, random);
  if (!original || !copy) return {};
  const CImage &left = copy->image, &whole = original->image;
  if (!is_mostly_there(left.x_size(), whole.x_size()) || !is_mostly_there(left.y_size(), whole.y_size())) return {};
  return copy;
}

// The zones fill the front of the shape and the aspect its last place. One step of the aspect is
// half a unit, so it adds a quarter of what a zone step adds to a squared distance.
Shape shape_of_glyph(const GlyphZones& zones, int aspect) {
  Shape shape;
  std::ranges::transform(zones, shape.begin(), [](uint8_t zone) { return kShapeUnit * csel_zone_step(zone); });
  shape.back() = kShapeUnit / 2 * aspect;
  return shape;
}

// The glyph must have a width, as the aspect is divided by it: 30 high and 20 wide gives 150
// percent.
LetterSample measure(uint16_t code, const GlyphSample& glyph, const CSEL_NORM_TABLES& norm_tables) {
  const GlyphZones zones = csel_norm_features(csel_zone_features(glyph), norm_tables);
  const GlyphPlace place = csel_sublines(glyph, 1200 / kResolution);
  const auto list_set = [&](bool strict) { return static_cast<uint8_t>(choose_libset(place, strict)); };
  return {.code = code,
          .aspect_percent = static_cast<uint16_t>(glyph.height * 100 / glyph.width),
          .shape = shape_of_glyph(zones, csel_aspect_value(glyph.width, glyph.height)),
          .tuple_values = csel_tuple_values(zones),
          .list_sets = {list_set(false), list_set(true)}};
}

}  // namespace

// The codes must be in ascending order, because the scanned letters are looked up among them by
// binary search.
std::vector<LetterSample> print_samples(std::span<const uint16_t> codes, std::span<const std::string> fonts,
                                        const CSEL_NORM_TABLES& norm_tables) {
  std::u16string characters;
  for (const uint16_t code : codes) characters += static_cast<char16_t>(printed_character(code));
  std::vector<std::vector<LetterSample>> samples_of_font(fonts.size());
  run_parallel(static_cast<int>(fonts.size()), [&](int i) {
    PrintFont font(fonts[i]);
    for (const uint16_t code : codes)
      for (int n = 0; n < kPrintsOfLetter + kCopiesOfLetter; ++n) {
        // Font, code and n together give each print a seed of its own, so a letter comes out the
        // same whatever was printed before it or on another thread.
        Random random((static_cast<uint64_t>(i) * kEngineCodeCount + code) * (kPrintsOfLetter + kCopiesOfLetter) + n);
        // True for n = 4, 9, 14 and so on, which makes 9 of the 48 prints narrow. Worn copies
        // don't use it.
        const bool is_narrow = n % kNarrowEvery == kNarrowEvery - 1;
        const char32_t character = printed_character(code);
        auto letter = n < kPrintsOfLetter ? font.print(character, random_printing(is_narrow, random), random)
                                          : print_copy(font, character, random);
        if (letter) samples_of_font[i].push_back(measure(code, letter->sample(), norm_tables));
      }
    // A scanned character may map to a code that wasn't asked for; such letters are dropped.
    for (ScannedLetter& letter : scanned_letters(fonts[i], kScannedPages, PoorScans::soft, i, characters))
      if (const uint16_t code = engine_code_of(letter.character); std::ranges::binary_search(codes, code))
        samples_of_font[i].push_back(measure(code, letter.print.sample(), norm_tables));
  });
  std::vector<LetterSample> samples;
  for (const auto& part : samples_of_font) samples.insert(samples.end(), part.begin(), part.end());
  return samples;
}

}  // namespace tevk
