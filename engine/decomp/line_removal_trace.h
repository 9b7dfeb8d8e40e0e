#pragma once
#include <cstdint>

#include "host/base/list.h"

namespace tevk {

class CLUMP;
class PIXELS;
class POLY_BASE;

struct LineRemoval {
  uint32_t mode = 0;                 // the host's removal options
  int min_length = 0;                // of a line, in pixels; 0: by the mode
  DLIST<CLUMP>* searched = nullptr;  // remove no other lines than these
};

/// Traces a 1-bit image and separates rule lines from what touches them; nothing else is decomposed.
void trace_and_separate_lines(const PIXELS& image, DLIST<POLY_BASE>& tree, const LineRemoval& removal);

}  // namespace tevk
