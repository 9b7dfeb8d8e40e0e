#pragma once
// Where a bitmap of touching characters is to be cut.
#include <cstdint>
#include <optional>

#include "host/base/geometry.h"

namespace tevk {

/// A bitmap and the window of it that holds the characters, as hosts hand it over.
struct VP_BITMAP {
  uint16_t x = 0;  // of the window
  uint16_t y = 0;
  uint16_t width = 0;
  uint16_t height = 0;
  uint32_t reserved_8 = 0;
  // Pixels and rows around the window.
  uint8_t left_skip = 0;
  uint8_t top_skip = 0;
  uint8_t right_skip = 0;
  uint8_t bottom_skip = 0;
  uint32_t data_size = 0;  // bytes
  uint16_t baseline[2] = {};
  uint16_t x_line[2] = {};
  uint32_t reserved_28 = 0;
  uint8_t has_lines = 0;  // 0xFF when baseline and x-line differ
  uint8_t reserved_33[2] = {};
  uint8_t part_marks = 0;
  uint8_t touch_code = 0;  // thirds of the height in which a cut went through ink: 1, 2, 4; 8 for none
  uint8_t reserved_37[11] = {};
  uint32_t* data = nullptr;  // rows of words; the highest bit is the leftmost pixel, set for ink
};
static_assert(sizeof(VP_BITMAP) == 56);

struct CutPath {
  I2COORD start;
  I2COORD direction;
};
/// Modes 0 to 4 are different ways to look for the cut. `characters` is how many are expected, 2 or more.
std::optional<CutPath> find_cut_path(VP_BITMAP& bitmap, uint32_t characters, int mode);

}  // namespace tevk
