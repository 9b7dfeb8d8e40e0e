/*
 * Tells an empty, nearly square frame from a letter by a chain of tests in which the first failure
 * ends the check: size and shape, a clear middle, sides with few gaps, and ink near all four
 * corners. Right and bottom edges are exclusive throughout.
 */
#include "engine/recog/corrections/empty_boxes.h"

#include <algorithm>

#include "host/base/numbers.h"

namespace tevk {
namespace {

bool has_ink(const CImage& ink, int left, int top, int right, int bottom) {
  for (int y = top; y < bottom; ++y) {
    for (int x = left; x < right; ++x) {
      if (ink.GetPixel(x, y)) return true;
    }
  }
  return false;
}

/// Round letters leave them out.
bool has_corners(const CImage& ink, const I2BOX& box, int reach) {
  // Walks the diagonal inward from a corner pixel, so that a slightly rounded or worn corner still
  // counts.
  const auto has_corner = [&](int x, int y, int x_step, int y_step) {
    for (int i = 0; i < reach; ++i) {
      if (ink.GetPixel(x + i * x_step, y + i * y_step)) return true;
    }
    return false;
  };
  const int right = box.right - 1, bottom = box.bottom - 1;
  return has_corner(box.left, box.top, 1, 1) && has_corner(right, box.top, -1, 1) &&
         has_corner(box.left, bottom, 1, -1) && has_corner(right, bottom, -1, -1);
}

}  // namespace

bool is_empty_box(const CImage& ink, const I2BOX& box) {
  constexpr int kLeastSide = 16;  // pixels
  const int width = box.width(), height = box.height();
  if (std::min(width, height) < kLeastSide || !approximately_equal_int(width, height, 1.25)) return false;

  // At 40 by 40 pixels this gives 8, so the middle from 8 to 32 must hold no ink. Then 80 / 10 = 8
  // breaks are allowed, and the corners are searched 4 pixels deep.
  const int frame = std::min(width, height) / 5;  // the thickest
  const int left = box.left + frame, top = box.top + frame, right = box.right - frame, bottom = box.bottom - frame;
  if (has_ink(ink, left, top, right, bottom)) return false;
  int breaks = 0;  // rows and columns that miss a side
  for (int y = box.top; y < box.bottom; ++y)
    breaks += !has_ink(ink, box.left, y, left, y + 1) + !has_ink(ink, right, y, box.right, y + 1);
  for (int x = box.left; x < box.right; ++x)
    breaks += !has_ink(ink, x, box.top, x + 1, top) + !has_ink(ink, x, bottom, x + 1, box.bottom);
  return breaks <= (width + height) / 10 && has_corners(ink, box, std::max(frame / 2, 2));
}

}  // namespace tevk
