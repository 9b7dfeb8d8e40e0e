#pragma once
// Points and boxes of a page. Coordinates are lattice points: x grows to the right, y downwards,
// and the right and bottom side of a box lie one past its last pixel.
#include <algorithm>
#include <cassert>
#include <cstdint>

namespace tevk {

/// Brings a computed coordinate into the 16 bits that points and boxes keep.
constexpr int16_t clamp_coordinate(int value) { return static_cast<int16_t>(std::clamp(value, -32767, 32767)); }

/// A coordinate that is known to fit; the sanitized build checks it.
constexpr int16_t to_coordinate(int value) {
  assert(value == static_cast<int16_t>(value) && "a coordinate of more than 16 bits");
  return static_cast<int16_t>(value);
}

struct I2COORD {
  int16_t x = 0;
  int16_t y = 0;

  constexpr I2COORD() = default;
  constexpr I2COORD(int x_value, int y_value) : x(to_coordinate(x_value)), y(to_coordinate(y_value)) {}

  constexpr I2COORD& operator+=(I2COORD b) { return *this = I2COORD(x + b.x, y + b.y); }
  constexpr I2COORD& operator-=(I2COORD b) { return *this = I2COORD(x - b.x, y - b.y); }
  constexpr I2COORD& operator*=(int factor) { return *this = I2COORD(x * factor, y * factor); }
  constexpr I2COORD operator-() const { return {-x, -y}; }
  constexpr bool operator==(const I2COORD&) const = default;

  /// Where the point lies after a quarter turn of a page that measured `frame` before the turn.
  constexpr I2COORD rotate_right(I2COORD frame) const { return {frame.y - y, x}; }
  constexpr I2COORD rotate_left(I2COORD frame) const { return {y, frame.x - x}; }
};

constexpr I2COORD operator+(I2COORD a, I2COORD b) { return a += b; }
constexpr I2COORD operator-(I2COORD a, I2COORD b) { return a -= b; }
constexpr I2COORD operator*(I2COORD a, int factor) { return a *= factor; }

/// The way from one point to another along rows and columns.
constexpr int distance_manhattan(I2COORD p, I2COORD q) {
  return std::max(p.x - q.x, q.x - p.x) + std::max(p.y - q.y, q.y - p.y);
}

struct F4COORD {
  float x = 0;
  float y = 0;

  constexpr F4COORD() = default;
  constexpr F4COORD(float x_value, float y_value) : x(x_value), y(y_value) {}
  constexpr F4COORD(I2COORD p) : x(p.x), y(p.y) {}

  constexpr F4COORD& operator+=(F4COORD b) { return *this = F4COORD(x + b.x, y + b.y); }
  constexpr F4COORD& operator-=(F4COORD b) { return *this = F4COORD(x - b.x, y - b.y); }
  constexpr F4COORD& operator*=(float factor) { return *this = F4COORD(x * factor, y * factor); }
  constexpr F4COORD& operator/=(float divisor) { return *this = F4COORD(x / divisor, y / divisor); }
  constexpr bool operator==(const F4COORD&) const = default;

  static constexpr float dot(F4COORD a, F4COORD b) { return a.x * b.x + a.y * b.y; }
  /// The negative of the textbook's cross product.
  static constexpr float cross(F4COORD a, F4COORD b) { return a.y * b.x - a.x * b.y; }

  constexpr F4COORD rotate_right(I2COORD frame) const { return {static_cast<float>(frame.y) - y, x}; }
  constexpr F4COORD rotate_left(I2COORD frame) const { return {y, static_cast<float>(frame.x) - x}; }
};

constexpr F4COORD operator+(F4COORD a, F4COORD b) { return a += b; }
constexpr F4COORD operator-(F4COORD a, F4COORD b) { return a -= b; }
constexpr F4COORD operator*(F4COORD a, float factor) { return a *= factor; }
constexpr F4COORD operator/(F4COORD a, float divisor) { return a /= divisor; }

struct I2BOX {
  // A new box is empty and neutral when boxes or points are joined to it.
  int16_t left = 32767;
  int16_t top = 32767;
  int16_t right = -32767;
  int16_t bottom = -32767;

  constexpr I2BOX() = default;
  constexpr I2BOX(int l, int t, int r, int b)
      : left(to_coordinate(l)), top(to_coordinate(t)), right(to_coordinate(r)), bottom(to_coordinate(b)) {}
  /// The box of two opposite corners, given in any order.
  constexpr I2BOX(I2COORD a, I2COORD b)
      : I2BOX(std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)) {}

  constexpr bool is_empty() const { return left > right || top > bottom; }
  constexpr int width() const { return right - left; }
  constexpr int height() const { return bottom - top; }
  constexpr int64_t area() const { return int64_t{width()} * height(); }
  constexpr I2COORD top_left() const { return {left, top}; }
  constexpr I2COORD bottom_right() const { return {right, bottom}; }
  /// Halves truncate toward zero.
  constexpr I2COORD centre() const { return {(left + right) / 2, (top + bottom) / 2}; }

  constexpr I2BOX& operator|=(const I2BOX& b) {
    left = std::min(left, b.left);
    top = std::min(top, b.top);
    right = std::max(right, b.right);
    bottom = std::max(bottom, b.bottom);
    return *this;
  }
  constexpr I2BOX& operator|=(I2COORD p) { return *this |= I2BOX(p.x, p.y, p.x, p.y); }
  constexpr bool operator==(const I2BOX&) const = default;

  /// Points and boxes on the sides count as inside.
  constexpr bool contains(I2COORD p) const { return left <= p.x && p.x <= right && top <= p.y && p.y <= bottom; }
  constexpr bool contains(const I2BOX& b) const {
    return left <= b.left && b.right <= right && top <= b.top && b.bottom <= bottom;
  }

  /// Common width of two boxes; negative: the gap between them.
  constexpr int h_overlap(const I2BOX& b) const { return std::min(right, b.right) - std::max(left, b.left); }
  /// Common height of two boxes; negative: the gap between them.
  constexpr int v_overlap(const I2BOX& b) const { return std::min(bottom, b.bottom) - std::max(top, b.top); }

  /// Boxes that share a side or a corner touch.
  constexpr bool touches(const I2BOX& b) const { return h_overlap(b) >= 0 && v_overlap(b) >= 0; }
  /// Boxes that share an area; a box without width or height also overlaps what it lies in or touches.
  constexpr bool overlaps(const I2BOX& b) const {
    if (is_flat() || b.is_flat()) return touches(b);
    return h_overlap(b) > 0 && v_overlap(b) > 0;
  }

  /// Grows each side outwards; negative distances shrink.
  constexpr void outset(int dx, int dy) {
    left = clamp_coordinate(left - dx);
    right = clamp_coordinate(right + dx);
    top = clamp_coordinate(top - dy);
    bottom = clamp_coordinate(bottom + dy);
  }

  // An empty box stays where it is, and so empty.
  constexpr void translate(I2COORD by) {
    if (!is_empty()) *this = I2BOX(left + by.x, top + by.y, right + by.x, bottom + by.y);
  }
  constexpr I2BOX rotate_right(I2COORD frame) const {
    return is_empty() ? *this : I2BOX(frame.y - bottom, left, frame.y - top, right);
  }
  constexpr I2BOX rotate_left(I2COORD frame) const {
    return is_empty() ? *this : I2BOX(top, frame.x - right, bottom, frame.x - left);
  }

 private:
  constexpr bool is_flat() const { return left == right || top == bottom; }
};

/// What two boxes have in common; 0 when they lie apart.
constexpr int64_t rect_box_overlap_area(const I2BOX& a, const I2BOX& b) {
  return a.overlaps(b) ? int64_t{a.h_overlap(b)} * a.v_overlap(b) : 0;
}

/// A rectangle as hosts exchange it: 32-bit sides, right and bottom exclusive.
struct tagRECT {
  int32_t left = 0;
  int32_t top = 0;
  int32_t right = 0;
  int32_t bottom = 0;

  constexpr int width() const { return right - left; }
  constexpr int height() const { return bottom - top; }
  constexpr bool is_empty() const { return right <= left || bottom <= top; }
  constexpr int64_t area() const { return int64_t{width()} * height(); }
  constexpr bool operator==(const tagRECT&) const = default;

  /// Rectangles on the sides count as inside.
  constexpr bool contains(const tagRECT& r) const {
    return left <= r.left && top <= r.top && r.right <= right && r.bottom <= bottom;
  }
  /// Common sides don't count.
  constexpr bool overlaps(const tagRECT& r) const {
    return left < r.right && r.left < right && top < r.bottom && r.top < bottom;
  }
  /// The smallest one around both.
  constexpr tagRECT& operator|=(const tagRECT& r) {
    return *this = {std::min(left, r.left), std::min(top, r.top), std::max(right, r.right), std::max(bottom, r.bottom)};
  }
};

constexpr tagRECT to_rect(const I2BOX& b) { return {b.left, b.top, b.right, b.bottom}; }
constexpr I2BOX to_box(const tagRECT& r) {
  return {clamp_coordinate(r.left), clamp_coordinate(r.top), clamp_coordinate(r.right), clamp_coordinate(r.bottom)};
}

}  // namespace tevk
