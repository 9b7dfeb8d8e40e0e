#pragma once
// What bullets look like and are read as.
#include <optional>
#include <span>

#include "host/base/geometry.h"

namespace tevk {

// Shape classes with a meaning of their own; the others are only told apart.
constexpr int kRoundShape = 0;     // a disc, a ring or a square
constexpr int kTriangleShape = 6;  // twice as high as wide
constexpr int kFlatShape = 7;      // a dash

/// The first class whose proportions a box has, within a hundredth of an inch.
std::optional<int> bullet_shape_class(const I2BOX& box, int x_tolerance, int y_tolerance);

/// Letters that begin numbered lists and plain text.
bool is_not_bullet_code(char16_t code);
bool is_digit_or_stroke_code(char16_t code);
/// Signs that are bullets wherever a line begins with them.
bool is_bullet_sign(char16_t code);

/// A letter that is a bullet when lines begin with it often enough.
struct FrequentBullet {
  char16_t code;
  int least_count = 1;
  bool is_word = false;  // counts only where it stands alone
};
std::span<const FrequentBullet> frequent_bullets();

/// What a letter that passes for a bullet was meant to be.
char16_t bullet_code_for(char16_t code);

}  // namespace tevk
