/*
 * Finds face form, slant and shape word for rings of letters by measuring the first letter of
 * each. Its pixels are cut out of the page, made into a glyph and a transposed glyph, and handed
 * to the rule for its character. When that gives neither serif nor sans serif, the letter's style
 * flags decide. One ShapeContext serves all rings, so the rule's results are reset before each
 * measurement.
 */
#include "engine/fcon/shapes/letter_shapes.h"

#include <algorithm>
#include <cstdlib>
#include <memory>

#include "engine/fcon/shapes/character_rules.h"
#include "engine/sisits/glyph_loader.h"
#include "engine/sisits/glyph_transforms.h"

namespace tevk {
namespace {

/// Smaller ones show no form.
constexpr int kLeastWidth = 5;  // pixels
constexpr int kLeastHeight = 8;

/// 0 for none or one to the left, else in steps of 2 degrees from 1 on.
uint8_t slant_step(int degrees) {
  // 12 degrees give step 6, and 30 or more give 15. From -3 to 3 the step is 1, since 0 is kept
  // for a lean to the left or no measurement.
  return degrees < -3 ? 0 : static_cast<uint8_t>(std::clamp(std::abs(degrees) / 2, 1, 15));
}

void measure_letter(FCON_LETTER& letter, const CImage& image, ShapeContext& shape) {
  // Cleared first, so that a letter without a rule, too small or turned down keeps no old values.
  letter.face_form = FaceForm::none;
  letter.slant = 0;
  letter.shape_word = 0;
  const FconRule rule = fcon_rule_of(letter.code);
  if (rule && letter.width >= kLeastWidth && letter.height >= kLeastHeight &&
      sisits_glyph_from_pixels(letter_pixels(letter, image), shape.source_glyph)) {
    shape.glyph = &shape.source_glyph;
    shape.glyph_t = &shape.source_glyph_t;
    glyph_transpose(shape.source_glyph_t, shape.source_glyph);
    sisits_feature_setup(shape);
    shape.rule_slant = ShapeContext::kNoSlant;
    shape.rule_variant = shape.rule_extra = 0;
    // A rule may have written a slant before it answers no, so its results are taken over after a
    // yes only.
    if (rule(shape)) {
      letter.face_form = static_cast<FaceForm>(shape.rule_variant);
      letter.slant = slant_step(shape.rule_slant);
      letter.shape_word = static_cast<uint16_t>(shape.rule_extra);
    }
  }
  // An italic form goes on to the style flags, and either of the two replaces it.
  if (letter.face_form == FaceForm::serif || letter.face_form == FaceForm::sans_serif) return;
  if (letter.style.has(LetterStyle::Serif)) {
    letter.face_form = FaceForm::serif;
  } else if (letter.style.has(LetterStyle::SansSerif)) {
    letter.face_form = FaceForm::sans_serif;
  }
}

}  // namespace

PIXELS letter_pixels(const FCON_LETTER& letter, const CImage& image) {
  PIXELS pixels;
  pixels.allocate(letter.width, letter.height, 1);
  const int rows = std::min(letter.height, image.y_size() - letter.top);
  const int columns = std::min(letter.width, image.x_size() - letter.left);
  // A box with left -3 and width 10 starts at its own column 3, which is the image's column 0.
  for (int y = std::max(0, -letter.top); y < rows; ++y) {
    const uint8_t* from = image.row(letter.top + y);
    uint8_t* to = pixels.image_data(0, y);
    for (int x = std::max(0, -letter.left); x < columns; ++x) {
      const int column = letter.left + x;
      // The leftmost pixel is the highest bit: column 10 is mask 0x20 of byte 1. Box and image
      // seldom share a byte boundary, hence bit by bit.
      if ((from[column / 8] & 0x80 >> column % 8) != 0) to[x / 8] |= static_cast<uint8_t>(0x80 >> x % 8);
    }
  }
  return pixels;
}

void measure_letter_shapes(FCON_STATE& state, std::span<const LetterRing> rings) {
  const auto shape = std::make_unique<ShapeContext>();
  for (const LetterRing& ring : rings) {
    if (ring.empty()) continue;
    const std::span<FCON_LETTER> letters = state.galley.batch();
    FCON_LETTER& first = letters[ring[0]];
    measure_letter(first, state.image, *shape);
    // The ring holds its first letter too, which just gets its own values back.
    for (const int other : ring) {
      letters[other].face_form = first.face_form;
      letters[other].slant = first.slant;
      letters[other].shape_word = first.shape_word;
    }
  }
}

}  // namespace tevk
