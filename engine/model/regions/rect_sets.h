#pragma once
// Areas kept as sets of rectangles: cutting one set out of another, and giving what is left a plain shape.
#include <cstdint>
#include <span>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

/// As the top of a rectangle: it goes on from the one before it in the set, whose bottom is its top.
constexpr int32_t kGoesOn = INT32_MIN;

struct CutRects {
  std::vector<tagRECT> rects;
  bool is_cut;  // otherwise they are as they were
};

/// Cuts the obstacles, grown by the margins, out of the rectangles. What is left runs downwards in chains.
CutRects rects_combine(std::span<const tagRECT> rects, std::span<const tagRECT> obstacles, int margin_x, int margin_y);

struct RebuildLimits {
  int width;
  int height;
  int slimness;  // how many times longer one side may be than the other; 0 for any
};

/// Drops narrow rectangles, and narrows low ones to what lies above and below them.
std::vector<tagRECT> rects_rebuild(std::span<const tagRECT> rects, const RebuildLimits& limits);

}  // namespace tevk
