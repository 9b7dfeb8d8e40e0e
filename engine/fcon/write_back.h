#pragma once
#include "engine/fcon/records.h"
#include "host/page/page.h"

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

/// Writes what was found for the batch to the page's letters, from the one with number `next` on. Answers the number of
/// the first one behind the batch.
int write_back_batch(const FCON_STATE& state, CPage& page, Flags<FontAttribute> attributes, int next);

}  // namespace tevk
