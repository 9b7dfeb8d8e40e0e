#pragma once
#include <cstdint>

#include "host/base/list.h"

namespace tevk {

class CLUMP;
class PIXELS;
class POLY_BASE;

/// Bits of the removal mode that a host gives.
namespace removal_option {
constexpr uint32_t short_lines = 0x1;
constexpr uint32_t long_lines = 0x2;  // and nothing of the size of characters
constexpr uint32_t horizontal = 0x4;  // alone: no other lines
constexpr uint32_t vertical = 0x8;
}  // namespace removal_option

struct LineRemoval {
  uint32_t mode = 0;                 // removal_option bits
  int min_length = 0;                // of a line, in pixels; 0: by the mode
  DLIST<CLUMP>* searched = nullptr;  // remove no other lines than these
};

/// Traces a 1-bit image and separates rule lines from what touches them; nothing else is decomposed.
void trace_and_separate_lines(const PIXELS& image, DLIST<POLY_BASE>& tree, const LineRemoval& removal);

}  // namespace tevk
