/*
 * Thins heavy strokes by keeping a pixel only where a small disc around it lies wholly on ink.
 * Size and density are tested first, as the disc's diameters come from both. The eroded copy is
 * dropped if less than a third of the ink is left; otherwise its nearly blank rim is cut off. An
 * empty result stands for a refusal, and the input isn't changed.
 */
#include "engine/fwx/templates/bold_erosion.h"

#include <algorithm>
#include <array>
#include <utility>

namespace tevk {
namespace {

constexpr int kLeastSide = 12;
constexpr int kMostSide = 100;
constexpr double kBold = 0.6;  // share of ink
constexpr double kLeastLeft = 0.333;
constexpr int kSpecks = 2;  // rows and columns at the rim with no more ink are cut off

struct Offset {
  int x;
  int y;
};

bool has_common_size(const FwxInkRows& ink) {
  const auto [shorter, longer] = std::minmax({ink.width(), ink.height()});
  return shorter >= kLeastSide && longer <= kMostSide && longer <= 4 * shorter;
}

/// Of the middle rows: serifs don't count.
double ink_density(const FwxInkRows& ink) {
  // Of 30 rows, 4 at the top and 4 at the bottom are left out and 22 count. The size test before
  // this keeps the divisor above 0.
  const int margin = ink.height() / 7;
  const int pixels = ink.ink_in_rows(margin, ink.height() - margin);
  return static_cast<double>(pixels) / (ink.width() * (ink.height() - 2 * margin));
}

/// The disc that must fit into the ink around a pixel that stays.
std::vector<Offset> eroding_disc(const FwxInkRows& ink, double density) {
  // Sides below 24 start at 2, a side of 40 at 4; a density of 0.75 adds one, 0.85 two.
  const auto diameter = [density](int side) {
    return (side / 6 < 4 ? 2 : side / 6 / 2 + 1) + (density > 0.7) + (density > 0.8);
  };
  const int width = diameter(ink.width()), height = diameter(ink.height());
  // The larger diameter sets the radius, so a disc for unequal sides is clipped by its box, not
  // oval. Both are at least 2, so it is never empty, which eroded() relies on.
  const double radius = std::max(width, height) / 2.0;
  std::vector<Offset> disc;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const double across = x + 0.5 - width / 2.0, down = y + 0.5 - height / 2.0;
      if (across * across + down * down <= radius * radius) disc.push_back({x - width / 2, y - height / 2});
    }
  }
  return disc;
}

/// A word of a row that is moved to the left, or to the right by a number below 0.
uint64_t moved_word(const FwxInkRows& ink, int y, int word, int left) {
  const uint64_t* row = ink.row(y);
  // A shift by 64 would be undefined, so an unmoved word leaves here. Past the row's ends zeros
  // move in, which count as white.
  if (left == 0) return row[word];
  if (left > 0) return row[word] >> left | (word + 1 < ink.words_per_row() ? row[word + 1] << (64 - left) : 0);
  return row[word] << -left | (word > 0 ? row[word - 1] >> (64 + left) : 0);
}

FwxInkRows eroded(const FwxInkRows& ink, const std::vector<Offset>& disc) {
  const int first = std::ranges::min(disc, {}, &Offset::y).y, last = std::ranges::max(disc, {}, &Offset::y).y;
  FwxInkRows thinner(ink.width(), ink.height());
  for (int y = -first; y + last < ink.height(); ++y) {
    for (int word = 0; word < ink.words_per_row(); ++word) {
      uint64_t left = ~uint64_t{0};
      for (const Offset offset : disc) left &= moved_word(ink, y + offset.y, word, offset.x);
      thinner.row(y)[word] = left;
    }
  }
  return thinner;
}

struct Range {
  int first;
  int end;
};

Range rows_without_specks(const FwxInkRows& ink) {
  Range range{0, ink.height()};
  const auto is_speck = [&ink](int y) { return ink.ink_in_rows(y, y + 1) <= kSpecks; };
  while (range.first < range.end && is_speck(range.first)) ++range.first;
  while (range.first < range.end && is_speck(range.end - 1)) --range.end;
  return range;
}

Range columns_without_specks(const FwxInkRows& ink) {
  Range range{ink.width(), 0};
  for (int word = 0; word < ink.words_per_row(); ++word) {
    std::array<uint64_t, kSpecks + 1> more_than{};  // none, one ...
    for (int y = 0; y < ink.height(); ++y) {
      uint64_t column = ink.row(y)[word];
      // Each counter passes on only columns that it had already: ink in rows 3, 5 and 9 marks a
      // column in the first, second and third in turn.
      for (uint64_t& columns : more_than) column &= std::exchange(columns, columns | column);
    }
    const uint64_t kept = more_than.back();
    if (kept == 0) continue;
    // Pixel x is bit x + 1: lowest bit 5 gives the first column 4, highest bit 9 the end 9, just
    // behind column 8.
    range.first = std::min(range.first, 64 * word + std::countr_zero(kept) - 1);
    range.end = 64 * word + 63 - std::countl_zero(kept);
  }
  return range;
}

FwxInkRows cut_specks(const FwxInkRows& ink) {
  const Range rows = rows_without_specks(ink), columns = columns_without_specks(ink);
  if (rows.first == rows.end || columns.first >= columns.end) return {};
  FwxInkRows cut(columns.end - columns.first, rows.end - rows.first);
  for (int y = 0; y < cut.height(); ++y) {
    for (int x = 0; x < cut.width(); x += 64) {
      const int rest = cut.width() - x;
      const uint64_t pixels = ink.pixels(columns.first + x, rows.first + y);
      // A width of 70 takes 64 pixels, then 6 under the mask 0x3F; for a full word the mask's
      // shift would be undefined.
      cut.add(x, y, rest < 64 ? pixels & ((uint64_t{1} << rest) - 1) : pixels);
    }
  }
  return cut;
}

}  // namespace

FwxInkRows fwx_erode_bold(const FwxInkRows& ink) {
  if (!has_common_size(ink)) return {};
  const double density = ink_density(ink);
  if (density <= kBold) return {};
  const FwxInkRows thinner = eroded(ink, eroding_disc(ink, density));
  if (thinner.ink_in_rows(0, thinner.height()) < kLeastLeft * ink.ink_in_rows(0, ink.height())) return {};
  return cut_specks(thinner);
}

}  // namespace tevk
