/*
 * Sorts boxes into shape classes by their proportions and holds the tables of codes that tell
 * bullets from plain text. All functions are pure lookups without shared state.
 */
#include "engine/zones/bullets/bullet_shapes.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace tevk {
namespace {

bool holds(std::u16string_view codes, char16_t code) { return codes.find(code) != codes.npos; }

}  // namespace

std::optional<int> bullet_shape_class(const I2BOX& box, int x_tolerance, int y_tolerance) {
  struct Proportions {
    int width;
    int height;
  };
  // The order matters: the first fitting entry wins, and the positions 0, 6 and 7 are the named
  // classes of the header.
  static constexpr Proportions kShapes[] = {{60, 60}, {24, 31}, {29, 28}, {30, 36}, {37, 18},
                                            {59, 53}, {13, 26}, {41, 8},  {22, 8},  {15, 4}};
  // Very long dashes are flat whatever the table says. A height of 1 is left to the table.
  if (box.height() > 1 && box.width() > 5 * box.height()) return kFlatShape;
  const auto fits = [&](const Proportions& shape) {
    // Multiplying crosswise avoids rounding. For 20 by 18 against 60 by 60 the difference is 120,
    // below 60 * 3 = 180, so a tolerance of 3 accepts it.
    const int difference = std::abs(box.width() * shape.height - box.height() * shape.width);
    return difference < shape.height * x_tolerance && difference < shape.width * y_tolerance;
  };
  const auto* shape = std::ranges::find_if(kShapes, fits);
  return shape == std::end(kShapes) ? std::nullopt : std::optional(static_cast<int>(shape - kShapes));
}

bool is_not_bullet_code(char16_t code) {
  return holds(u"123456789[]{}!|%\"=ilI_yYabA\u00C1\u00C0kxXZzcCmMTRFspBDEGHJK", code);
}

bool is_digit_or_stroke_code(char16_t code) { return holds(u"123456789!|lIi", code); }

bool is_bullet_sign(char16_t code) { return holds(u"\u25CA\u25BA\u2022\u220E", code); }

std::span<const FrequentBullet> frequent_bullets() {
  // A plain o must stand alone as a word and occur twice, since it is also an ordinary letter.
  static constexpr FrequentBullet kBullets[] = {{u'\u2756'}, {u'\u2713'}, {u'\u2666'}, {u'\u21D2'},     {u'\u25CA'},
                                                {u'\u25BA'}, {u'\u2022'}, {u'\u2751'}, {u'o', 2, true}, {u'\u00B7'},
                                                {u'\u30FB'}, {u'\u25CF'}, {u'\u25CB'}, {u'\u220E'},     {u'\u25A0'},
                                                {u'\u25AA'}, {u'\u27A2'}};
  return kBullets;
}

char16_t bullet_code_for(char16_t code) {
  switch (code) {
    case u'0':
      return u'O';
    case u'V':
    case u'r':
    case u'v':
      return u'\u2713';
    case u'_':
      return u'-';
    case u'\u00B0':
      return u'o';
    case u'\u00B7':
    case u'.':
      return u'\u2022';
    default:
      return code;
  }
}

}  // namespace tevk
