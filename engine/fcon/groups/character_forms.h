#pragma once
// What each character tells about its font, by its engine code.
#include <cstdint>
#include <optional>

#include "host/base/flags.h"

namespace tevk {

/// Only of letters and digits.
enum class CharacterForm : uint8_t {
  capital_height = 0x1,  // its top is that of capitals, its foot on the baseline
  ascender = 0x2,        // about as high, as b and d
  above_x_height = 0x4,  // surely higher than x, with no height of its own
  x_height = 0x8,
  both_cases = 0x10,  // the capital looks like the small letter
  bare_stroke = 0x20,
};
Flags<CharacterForm> character_form(uint16_t code);

/// A number for each character that fonts are compared by, 0 to 126; none for others.
std::optional<int> fcon_char_slot(uint16_t code);
constexpr int kCharSlots = 127;

}  // namespace tevk
