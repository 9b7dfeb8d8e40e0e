/*
 * Measures depth in the ink by eroding it, counting the steps from each pixel left to the nearest
 * one eroded away, and then filling in edge, halo and paper. A stroke five pixels wide gives 1, 2,
 * 3, 2, 1 across.
 */
#include "engine/colour/layers/stroke_depths.h"

#include <algorithm>

#include "host/image/depth.h"
#include "host/image/morphology.h"

namespace tevk {
namespace {

// The largest depth inside a stroke is this plus 1, 127, which stays below kPaperDepth. It also
// keeps `near + 1` within a byte.
constexpr uint8_t kFarthest = 126;

/// Counts the steps from each pixel to the nearest one that is 0.
void count_steps(CImage& image) {
  const int width = image.x_size(), height = image.y_size();
  const auto lower = [](uint8_t& value, uint8_t near) { value = std::min<uint8_t>(value, near + 1); };
  for (int y = 0; y < height; ++y) {
    uint8_t* row = image.row(y);
    for (int x = 0; x < width; ++x) {
      if (x > 0) lower(row[x], row[x - 1]);
      if (y > 0) lower(row[x], image.row(y - 1)[x]);
    }
  }
  // The first pass only carries steps rightwards and downwards; this one brings those from the
  // right and from below. Diagonal neighbours count as two steps.
  for (int y = height - 1; y >= 0; --y) {
    uint8_t* row = image.row(y);
    for (int x = width - 1; x >= 0; --x) {
      if (x + 1 < width) lower(row[x], row[x + 1]);
      if (y + 1 < height) lower(row[x], image.row(y + 1)[x]);
    }
  }
}

}  // namespace

CImage stroke_depths(const CImage& ink) {
  CImage inner = ink, grown = ink;
  ImgErosion8(inner);
  ImgDilatation8(grown);
  CImage depths = ImgConvert1to8LUT(inner, 0, kFarthest);
  count_steps(depths);
  const CImage beside = ImgConvert1to8LUT(grown, kPaperDepth, kHaloDepth), edge = ImgConvert1to8LUT(ink, 0, kEdgeDepth);
  for (std::size_t i = 0; i < depths.data().size(); ++i) {
    uint8_t& depth = depths.data()[i];
    // Depths counted from the eroded ink move up by 1 to leave 1 for the edge. Elsewhere one
    // operand is 0: edge ink gives 0 | 1, halo 0 | 0, paper 128 | 0.
    depth = static_cast<uint8_t>(depth > 0 ? depth + 1 : beside.data()[i] | edge.data()[i]);
  }
  return depths;
}

}  // namespace tevk
