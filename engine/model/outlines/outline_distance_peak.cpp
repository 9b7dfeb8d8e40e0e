// By two passes over the runs of ink: down the rows and up again.
#include "engine/model/outlines/outline_distance_peak.h"

#include <algorithm>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/scan_tables.h"

namespace tevk {
namespace {

constexpr int kDeepest = 255;

struct InkRun {
  uint8_t* pixels;
  int length;

  /// How far the pixel is from the nearer end of the run.
  int from_end(int i) const { return std::min(i, length - 1 - i); }
};

/// The depth of a pixel as far as the row that starts at `beside`, above or below it, tells.
int depth_from(const uint8_t* beside, int from_end) {
  return std::min(1 + std::min({from_end, int{beside[-1]}, int{beside[0]}, int{beside[1]}}), kDeepest);
}

}  // namespace

int outline_distance_peak(const POLY_STEP& outline, std::vector<uint8_t>& buffer) {
  return distance_peak(scanline_table_from_outline(outline), outline.box, buffer);
}

int distance_peak(const SCANLINE_TABLE& table, const I2BOX& box, std::vector<uint8_t>& buffer) {
  // One pixel of paper all round.
  const std::ptrdiff_t stride = box.width() + 2;
  const std::size_t needed = static_cast<std::size_t>(stride) * (box.height() + 2);
  if (buffer.size() < needed) buffer.resize(needed);

  auto for_runs = [&](int y, auto visit) {
    const std::span<const int16_t> crossings = table.row(y);
    uint8_t* row = buffer.data() + stride * (y - box.top + 1) + 1;
    for (std::size_t i = 0; i + 1 < crossings.size(); i += 2) {
      const int first = std::clamp(crossings[i], box.left, box.right) - box.left;
      const int end = std::clamp(crossings[i + 1], box.left, box.right) - box.left;
      visit(InkRun{row + first, end - first});
    }
  };

  for (int y = box.top; y < box.bottom; ++y) {
    for_runs(y, [=](const InkRun& run) {
      for (int i = 0; i < run.length; ++i) {
        run.pixels[i] = static_cast<uint8_t>(depth_from(run.pixels + i - stride, run.from_end(i)));
      }
    });
  }
  int peak = 0;
  for (int y = box.bottom - 1; y >= box.top; --y) {
    for_runs(y, [&](const InkRun& run) {
      for (int i = 0; i < run.length; ++i) {
        const int depth = std::min<int>(run.pixels[i], depth_from(run.pixels + i + stride, run.from_end(i)));
        run.pixels[i] = static_cast<uint8_t>(depth);
        if (i >= run.length / 2) peak = std::max(peak, depth);  // the other half mirrors it, or nearly so
      }
    });
  }
  for (int y = box.top; y < box.bottom; ++y) {
    for_runs(y, [](const InkRun& run) { std::fill_n(run.pixels, run.length, uint8_t{0}); });
  }
  return peak;
}

}  // namespace tevk
