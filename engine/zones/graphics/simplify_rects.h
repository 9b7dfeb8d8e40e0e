#pragma once
#include <span>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

/// Where rectangles of pictures lie, and what they must keep clear of.
struct GraphicGround {
  std::span<const tagRECT> obstacles;
  int x_resolution;
  int y_resolution;
  bool is_textual;  // a PDF page with its text: its lines are known
};

/// Joins, cuts and bridges rectangles until none overlap and few are left.
std::vector<tagRECT> simplify_rects(std::vector<tagRECT> rects, const GraphicGround& ground);

}  // namespace tevk
