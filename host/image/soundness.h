#pragma once
// How well the letters of print hang together: tells which of several ways to find the ink suits a page.
#include "host/image/image.h"

namespace tevk {

struct Soundness {
  int rating = 0;              // the more whole letters, the higher
  bool is_good = false;        // no other ink can be much sounder
  bool runs_together = false;  // many letters touch their neighbours
};

Soundness soundness(const CImage& ink);

}  // namespace tevk
