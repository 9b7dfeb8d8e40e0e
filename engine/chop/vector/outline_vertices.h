#pragma once
// The steps and vertices of outlines, unpacked for stages that look at them again and again.
#include <cstdint>
#include <span>
#include <vector>

#include "engine/model/outlines/chain_outline.h"

namespace tevk {

class OutlineVertices {
 public:
  /// Goes `margin` steps beyond the start, either way.
  OutlineVertices(POLY_STEP& outline, int margin);

  POLY_STEP& outline() const { return *outline_; }
  /// Where the steps start.
  std::span<const I2COORD> points() const { return std::span(points_).subspan(margin_, outline_->step_count); }
  // Of a step; within the margin, those of its neighbours stand beside it.
  const I2COORD* point(int step) const { return points_.data() + margin_ + step; }
  const uint8_t* code(int step) const { return codes_.data() + margin_ + step; }

 private:
  POLY_STEP* outline_;
  int margin_;
  std::vector<uint8_t> codes_;
  std::vector<I2COORD> points_;
};

/// An outline and those directly inside it.
class NestedVertices {
 public:
  NestedVertices(POLY_STEP& outline, int margin);

  std::span<const OutlineVertices> all() const { return outlines_; }
  const OutlineVertices& outer() const { return outlines_.front(); }
  std::span<const OutlineVertices> inner() const { return std::span(outlines_).subspan(1); }
  /// Those of one of the outlines.
  const OutlineVertices& of(const POLY_STEP& outline) const;

 private:
  std::vector<OutlineVertices> outlines_;
};

}  // namespace tevk
