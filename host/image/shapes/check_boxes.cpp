/*
 * Looks for square frames in a 1-bit image and tells whether each is empty, crossed or ticked. The
 * search first gathers ink parts with the size and outline of a frame, then drops those with a
 * close neighbour in the same row, and only then reads the mark. Reading finds the paper within
 * the frame, turns its ink into a list of columns from left to right, and tries the cross before
 * the tick. Ink that fits neither gives no result, which differs from an empty box.
 */
#include "host/image/shapes/check_boxes.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "host/image/shapes/ink_parts.h"
#include "host/image/shapes/runs.h"

namespace tevk {
namespace {

constexpr int kSmallest = 16, kLargest = 120;  // pixels

bool is_square(const tagRECT& box) {
  const auto [shorter, longer] = std::minmax({box.width(), box.height()});
  // Sides may differ by a quarter: 16 by 20 passes, as 80 <= 80, but 16 by 21 doesn't.
  return shorter >= kSmallest && longer <= kLargest && 4 * longer <= 5 * shorter;
}

bool has_ink(const CImage& ink, const tagRECT& area) {
  const tagRECT part = ink.clip(area);
  for (int y = part.top; y < part.bottom; ++y) {
    if (find_pixel(ink.row(y), part.left, part.right, true) < part.right) return true;
  }
  return false;
}

/// Round letters leave them out.
bool has_corners(const CImage& ink, const tagRECT& box) {
  // Looks inwards along the diagonal, so that a slightly rounded or worn corner still counts: 4
  // pixels deep in a box of 40.
  const int reach = std::max(std::min(box.width(), box.height()) / 10, 2);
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

/// Whether lines run along all four sides.
bool has_frame(const CImage& ink, const tagRECT& box) {
  if (!has_corners(ink, box)) return false;
  const int reach = std::max(2, std::min(box.width(), box.height()) / 5);  // that a side may bend
  int breaks = 0;
  for (int y = box.top; y < box.bottom; ++y) {
    breaks += !has_ink(ink, {box.left, y, box.left + reach, y + 1});
    breaks += !has_ink(ink, {box.right - reach, y, box.right, y + 1});
  }
  for (int x = box.left; x < box.right; ++x) {
    breaks += !has_ink(ink, {x, box.top, x + 1, box.top + reach});
    breaks += !has_ink(ink, {x, box.bottom - reach, x + 1, box.bottom});
  }
  // Each row and column is tested at both of its ends, so this allows gaps in a twentieth of the
  // tests: 8 of 160 in a box of 40 by 40.
  return 10 * breaks <= box.width() + box.height();
}

/// The paper inside, as far in as the frame is thick; nothing when that leaves no room.
std::optional<tagRECT> inside_of(const CImage& ink, const tagRECT& box) {
  const int side = std::min(box.width(), box.height());
  const auto is_white_ring = [&](int in) {
    int black = 0;
    for (int i = in; i < side - in; ++i) {
      black += ink.GetPixel(box.left + i, box.top + in) != 0;
      black += ink.GetPixel(box.left + in, box.top + i) != 0;
      black += ink.GetPixel(box.right - 1 - in, box.top + i) != 0;
      black += ink.GetPixel(box.left + i, box.bottom - 1 - in) != 0;
    }
    // A ring counts as paper while less than three fifths of it is ink. In a box of 40 the ring at
    // depth 1 has 4 * 38 = 152 places, of which 91 may be black.
    return 5 * black < 3 * 4 * (side - 2 * in);  // marks may reach the frame
  };
  for (int in = 1; in <= side / 5; ++in) {
    // Goes one pixel further in than the first white ring, to leave out the ragged edge of the
    // frame.
    if (is_white_ring(in)) return tagRECT{box.left + in + 1, box.top + in + 1, box.right - in - 1, box.bottom - in - 1};
  }
  return {};
}

/// Where a mark has ink in a column.
struct Column {
  int x;
  int top;
  int bottom;
};

std::vector<Column> columns_of(const CImage& ink, const tagRECT& inside) {
  std::vector<Column> columns;
  for (int x = inside.left; x < inside.right; ++x) {
    // Starts crossed over, so that a column without ink keeps top above bottom and is left out.
    int top = inside.bottom, bottom = inside.top;
    for (int y = inside.top; y < inside.bottom; ++y) {
      if (ink.GetPixel(x, y)) top = std::min(top, y), bottom = y + 1;
    }
    if (top < bottom) columns.push_back({x, top, bottom});
  }
  return columns;
}

/// Two strokes from corner to corner, with paper between their ends.
bool is_cross(const CImage& ink, const tagRECT& inside, const std::vector<Column>& columns) {
  // Needs at least one column, as is_tick does; the caller deals with an empty list before.
  tagRECT mark = {columns.front().x, std::ranges::min(columns, {}, &Column::top).top, columns.back().x + 1,
                  std::ranges::max(columns, {}, &Column::bottom).bottom};
  const int width = mark.width(), height = mark.height();
  if (2 * std::min(width, height) < std::min(inside.width(), inside.height())) return false;
  const int near = std::max(1, std::min(width, height) / 10);
  int on_strokes = 0;
  constexpr int kSteps = 20;
  for (int i = 0; i < kSteps; ++i) {
    // Takes the middles of 20 equal steps along one diagonal; for a width of 40 these are 1, 3, 5
    // and so on to 39.
    const int x = mark.left + (2 * i + 1) * width / (2 * kSteps), y = mark.top + (2 * i + 1) * height / (2 * kSteps);
    const int opposite = mark.top + mark.bottom - 1 - y;
    on_strokes += has_ink(ink, {x - near, y - near, x + near + 1, y + near + 1});
    on_strokes += has_ink(ink, {x - near, opposite - near, x + near + 1, opposite + near + 1});
  }
  const auto is_paper = [&](int x, int y) {
    return !has_ink(ink, {x - near / 2, y - near / 2, x + near / 2 + 1, y + near / 2 + 1});
  };
  const int x = (mark.left + mark.right) / 2, y = (mark.top + mark.bottom) / 2;
  // 36 of the 40 places must have ink. A blot would pass that too, but fails for want of paper at
  // the middle of each side.
  return 10 * on_strokes >= 9 * 2 * kSteps && is_paper(x, mark.top + height / 8) &&
         is_paper(x, mark.bottom - 1 - height / 8) && is_paper(mark.left + width / 8, y) &&
         is_paper(mark.right - 1 - width / 8, y);
}

/// A short stroke down and a longer one up to the right.
bool is_tick(const tagRECT& inside, const std::vector<Column>& columns) {
  const int side = std::min(inside.width(), inside.height());
  if (2 * std::ssize(columns) < side) return false;
  const auto lowest = std::ranges::max_element(columns, {}, &Column::bottom);
  // Counts columns with ink, not pixels, so gaps in the mark don't shift the place.
  const double place = static_cast<double>(lowest - columns.begin()) / columns.size();
  // y grows downwards, so both are heights of the mark's ends above its lowest point. With a side
  // of 30, the left end must be at least 3 pixels up and the right one 11.
  const double fall = lowest->bottom - columns.front().bottom, rise = lowest->bottom - columns.back().bottom;
  // Slim columns tell strokes from a filled patch with a slanting lower edge.
  const auto is_stroke = [&](const Column& column) { return 2 * (column.bottom - column.top) <= side; };
  return place >= 0.1 && place <= 0.6 && fall >= 0.08 * side && rise >= 0.35 * side && fall <= 0.7 * rise &&
         10 * std::ranges::count_if(columns, is_stroke) >= 9 * std::ssize(columns);
}

/// Squares side by side take a letter each.
bool are_to_be_written_in(const tagRECT& a, const tagRECT& b) {
  // Negative where the two overlap sideways, which also counts as near. Squares 30 wide may be up
  // to 9 apart.
  const int gap = std::max(a.left, b.left) - std::min(a.right, b.right);
  return std::abs(a.top - b.top) < a.height() / 4 && 3 * gap < a.width();
}

}  // namespace

std::optional<CheckMark> check_mark_in(const CImage& ink, const tagRECT& box) {
  if (!is_square(box) || !has_frame(ink, box)) return {};
  const std::optional<tagRECT> inside = inside_of(ink, box);
  if (!inside) return {};
  const std::vector<Column> columns = columns_of(ink, *inside);
  if (columns.empty()) return CheckMark::none;
  if (is_cross(ink, *inside, columns)) return CheckMark::cross;
  if (is_tick(*inside, columns)) return CheckMark::tick;
  return {};
}

std::vector<CheckBox> find_check_boxes(const CImage& ink) {
  std::vector<tagRECT> squares;
  for (const InkPart& part : find_ink_parts(ink)) {
    if (is_square(part.box) && has_frame(ink, part.box)) squares.push_back(part.box);
  }
  std::vector<CheckBox> boxes;
  for (const tagRECT& square : squares) {
    // Compares with all framed squares, even those that hold letters, so an empty square in such a
    // row is left out as well. Addresses tell a square from itself, which is why the loop must go
    // by reference.
    const bool is_in_row = std::ranges::any_of(
        squares, [&](const tagRECT& other) { return &other != &square && are_to_be_written_in(square, other); });
    if (is_in_row) continue;
    if (const std::optional<CheckMark> mark = check_mark_in(ink, square)) boxes.push_back({square, *mark});
  }
  return boxes;
}

}  // namespace tevk
