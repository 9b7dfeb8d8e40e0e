#pragma once
// Sets of pixels, kept as disjoint rectangles.
#include <span>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

class TRGV_Shape {
 public:
  TRGV_Shape() = default;
  explicit TRGV_Shape(const tagRECT& rect) { Insert(rect); }
  /// What a closed polygon of horizontal and vertical sides encloses; the last corner is joined to the first.
  static TRGV_Shape FromCorners(std::span<const I2COORD> corners);

  bool IsEmpty() const { return rects_.empty(); }
  void SetEmpty() { rects_.clear(); }

  void Insert(const tagRECT& rect);
  void Union(const TRGV_Shape& other);
  void Remove(const tagRECT& rect);
  void Remove(const TRGV_Shape& other);
  void InterSection(const tagRECT& rect);

  /// Whether they have a pixel in common.
  bool IsIntersect(const tagRECT& rect) const;
  bool IsIntersect(const TRGV_Shape& other) const;
  /// Whether every pixel of the other lies in this shape.
  bool IsContain(const tagRECT& rect) const;
  bool IsContain(const TRGV_Shape& other) const;

  /// From top to bottom, then from left to right. Rectangles side by side have equal tops and bottoms.
  std::span<const tagRECT> GetRectArray() const { return rects_; }
  int GetRectCount() const { return static_cast<int>(rects_.size()); }
  /// All zeros for an empty shape.
  tagRECT GetBoundRectangle() const;

  /// One piece without holes. Pixels that meet only at a corner aren't one piece.
  bool IsPizzaBox() const;
  /// The pieces of the shape, from top to bottom.
  std::vector<TRGV_Shape> ExtractShapes() const;

  /// The corners of the first piece's outer edge: from its top left corner to the right and round.
  std::vector<I2COORD> GetNodeArray() const;

  bool operator==(const TRGV_Shape&) const = default;

 private:
  std::vector<tagRECT> rects_;
};

}  // namespace tevk
