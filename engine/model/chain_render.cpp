// Chains drawn into images.
#include "engine/model/chain_outline.h"
#include "engine/model/nested_chains.h"
#include "host/image/bit_rows.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constexpr int kWordPixels = 32;

/// Turns over the pixels of a row from word `first` up to column `end`.
void turn_over(uint8_t* row, int first, int end) {
  const int last = end / kWordPixels;
  for (int i = first; i < last; ++i) set_row_word(row, i, ~row_word(row, i));
  if (const int rest = end % kWordPixels) set_row_word(row, last, row_word(row, last) ^ ~(~0u >> rest));
}

/// Fills a chain and those in it; the page's point (0, 0) lands at `origin`, and x and y grow by `kWay` from there.
template <int kWay>
void fill(const POLY_STEP& outline, int origin_x, int origin_y, const PIXELS& image) {
  for_nested_chains(outline, kDeepestNesting, [&](const POLY_STEP& chain) {
    const int left = origin_x + kWay * (kWay > 0 ? chain.box.left : chain.box.right);
    const int top = origin_y + kWay * (kWay > 0 ? chain.box.top : chain.box.bottom);
    if (left < 0 || top < 0 || left + chain.box.width() > image.x_size() || top + chain.box.height() > image.y_size())
      return;
    // Each row is crossed an even number of times: what lies left of the chain would be turned over and back.
    const int first = left / kWordPixels;
    for (ChainStep step : chain.steps()) {
      if (!step.is_vertical()) continue;
      const int row = kWay > 0 ? step.row() : step.row() + 1;
      turn_over(image.image_data(0, origin_y + kWay * row), first, origin_x + kWay * step.x);
    }
  });
}

}  // namespace

void POLY_STEP::render_xor(int dx, int dy, const PIXELS& image) const {
  for (ChainStep step : steps()) {
    const int x = step.x - box.left + dx;
    if (step.is_vertical() && x < image.x_size()) {
      *image.image_data(x, step.row() - box.top + dy) ^= static_cast<uint8_t>(0x80 >> x % 8);
    }
  }
}

void POLY_STEP::render_filled(int dx, int dy, const PIXELS& image) const {
  fill<1>(*this, dx - box.left, dy - box.top, image);
}

void POLY_STEP::render_filled_rotated(int dx, int dy, const PIXELS& image) const {
  fill<-1>(*this, dx + box.right, dy + box.bottom, image);
}

}  // namespace tevk
