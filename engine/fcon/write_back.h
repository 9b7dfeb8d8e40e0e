#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// What is written to letters; the bits of the parameter `fcon_attrib_flag`.
enum class FontAttribute : uint8_t {
  small_capitals = 0x1,  // with the size of their font
  pitch = 0x2,
  corrected_pitch = 0x4,
  face = 0x8,
  missing_face = 0x10,
  weight = 0x20,
  slant = 0x40,
  size = 0x80,
};

/// Writes what was found for the batch to the page's letters, but for those whose style is locked.
void write_back_batch(const FCON_STATE& state, std::span<LETTER> letters, Flags<FontAttribute> attributes);

/// Lets spaces look as the letters before them do, and marks the letters of inverse zones.
void write_spaces_and_zones(CPage& page);
/// Lets spaces at the beginning of a line look as its first letter does.
void write_leading_spaces(std::span<LETTER> letters);

}  // namespace tevk
