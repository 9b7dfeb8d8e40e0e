/*
 * Unpacks the two-bit steps of an outline into a byte each and adds them up into vertices, with
 * margins that repeat the closed outline beyond its start. Stages can thus look past either end
 * without wrapping an index. The nested form holds the outer outline first, then the inner ones.
 */
#include "engine/chop/vector/outline_vertices.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "engine/chop/vector/inner_outlines.h"

namespace tevk {
namespace {

/// The four codes of a packed byte, one to a byte.
using Quad = std::array<uint8_t, 4>;
// The lowest two bits come first: 0xE4 gives 0, 1, 2, 3.
constexpr std::array<Quad, 256> kQuads = [] {
  std::array<Quad, 256> quads{};
  for (int byte = 0; byte < 256; ++byte) {
    for (int i = 0; i < 4; ++i) quads[byte][i] = byte >> 2 * i & 3;
  }
  return quads;
}();

}  // namespace

OutlineVertices::OutlineVertices(POLY_STEP& outline, int margin) : outline_(&outline), margin_(margin) {
  const std::span<const uint8_t> packed = outline.packed_codes();
  const auto count = static_cast<std::size_t>(outline.step_count);
  // Whole bytes are unpacked, which can run past the margin: 5 steps with a margin of 1 need 7
  // places, but their 2 bytes fill up to 9.
  codes_.resize(std::max(count + 2 * margin, margin + 4 * packed.size()));
  uint8_t* const codes = codes_.data() + margin;
  for (std::size_t i = 0; i < packed.size(); ++i) std::memcpy(codes + 4 * i, kQuads[packed[i]].data(), sizeof(Quad));

  points_.resize(count + 2 * margin);
  I2COORD* const points = points_.data() + margin;
  int x = outline.start.x, y = outline.start.y;
  for (std::size_t i = 0; i < count; ++i) {
    points[i] = I2COORD(x, y);
    x += kStepX[codes[i]];
    y += kStepY[codes[i]];
  }
  for (int i = 0; i < margin; ++i) {
    // The remainder lets a margin be longer than the outline, which must have at least one step:
    // with 4 steps, i = 5 takes steps 2 and 1.
    const std::size_t before = count - 1 - i % count, behind = i % count;
    codes[-1 - i] = codes[before];
    points[-1 - i] = points[before];
    codes[count + i] = codes[behind];
    points[count + i] = points[behind];
  }
}

NestedVertices::NestedVertices(POLY_STEP& outline, int margin) {
  outlines_.emplace_back(outline, margin);
  for_inner_outlines(outline, [&](POLY_STEP& inner) {
    if (inner.step_count > 0) outlines_.emplace_back(inner, margin);
  });
}

const OutlineVertices& NestedVertices::of(const POLY_STEP& outline) const {
  // The outline must be one of those collected.
  return *std::ranges::find(outlines_, &outline, [](const OutlineVertices& member) { return &member.outline(); });
}

}  // namespace tevk
