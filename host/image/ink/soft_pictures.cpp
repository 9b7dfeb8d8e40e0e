#include "host/image/ink/soft_pictures.h"

#include <algorithm>
#include <bit>
#include <cstddef>
#include <numeric>
#include <vector>

#include "host/base/lanes.h"
#include "host/image/cell_values.h"
#include "host/image/scale.h"
#include "host/image/shapes/print_direction.h"

namespace tevk {
namespace {

/// Side of the squares that are looked at as a whole, in pixels.
constexpr int kBlock = kByteLaneCount;
constexpr int kLeastSide = 8;  // of a picture, in blocks

struct Blocks {
  explicit Blocks(const CImage& grey)
      : mean(grey.x_size() / kBlock, grey.y_size() / kBlock),
        darkest(mean.columns, mean.rows),
        range(mean.columns, mean.rows) {
    constexpr int kStep = 2;  // every other row will do
    using Sums = uint16_t __attribute__((vector_size(2 * kBlock)));
    for (int row = 0; row < mean.rows; ++row) {
      for (int column = 0; column < mean.columns; ++column) {
        ByteLanes least = load_lanes(grey.row(row * kBlock) + column * kBlock), most = least;
        Sums sums{};
        for (int y = 0; y < kBlock; y += kStep) {
          const ByteLanes pixels = load_lanes(grey.row(row * kBlock + y) + column * kBlock);
          least = least_of(least, pixels);
          most = most_of(most, pixels);
          sums += __builtin_convertvector(pixels, Sums);
        }
        int sum = 0;
        for (int i = 0; i < kBlock; ++i) sum += sums[i];
        mean.row(row)[column] = static_cast<uint8_t>(sum * kStep / (kBlock * kBlock));
        darkest.row(row)[column] = least_lane(least);
        range.row(row)[column] = 255 - least_lane(~most) - least_lane(least);
      }
    }
  }

  /// Print, or something else that is sharp.
  bool has_edge(int x, int y) const {
    constexpr int kEdge = 60;
    return range.row(y)[x] > kEdge;
  }

  CellValues mean;
  CellValues darkest;
  CellValues range;  // from the darkest pixel to the lightest
};

/// The value that so many percent lie below.
int percentile(std::vector<uint8_t> values, int percent) {
  const auto place = values.begin() + std::ssize(values) * percent / 100;
  std::ranges::nth_element(values, place);
  return *place;
}

/// Blocks that hang together, and the box around them.
struct Area {
  tagRECT box;
  int blocks = 0;
};

std::vector<Area> areas_below(int limit, const CellValues& mean) {
  std::vector<Area> areas;
  std::vector<bool> seen(mean.values.size());
  std::vector<I2COORD> open;
  const auto visit = [&](int x, int y) {
    if (x < 0 || y < 0 || x >= mean.columns || y >= mean.rows || mean.row(y)[x] >= limit) return;
    std::vector<bool>::reference was_seen = seen[static_cast<std::size_t>(y) * mean.columns + x];
    if (!was_seen) open.emplace_back(x, y);
    was_seen = true;
  };
  for (int row = 0; row < mean.rows; ++row) {
    for (int column = 0; column < mean.columns; ++column) {
      visit(column, row);
      if (open.empty()) continue;
      Area area{{column, row, column, row}};
      while (!open.empty()) {
        const auto [x, y] = open.back();
        open.pop_back();
        ++area.blocks;
        area.box = {std::min<int>(area.box.left, x), std::min<int>(area.box.top, y),
                    std::max<int>(area.box.right, x + 1), std::max<int>(area.box.bottom, y + 1)};
        visit(x - 1, y), visit(x + 1, y), visit(x, y - 1), visit(x, y + 1);
      }
      areas.push_back(area);
    }
  }
  return areas;
}

/// A picture ends at straight sides, a shadow on the page fades. The outermost blocks are only partly covered.
bool has_sharp_sides(const tagRECT& box, const CellValues& mean) {
  constexpr int kStep = 25;  // levels
  int sharp = 0;
  const auto is_step = [](int inside, int outside) { return outside - inside > kStep; };
  for (int y = box.top + 1; y < box.bottom - 1; ++y) {
    const uint8_t* row = mean.row(y);
    sharp += is_step(row[box.left + 1], row[box.left - 1]) + is_step(row[box.right - 2], row[box.right]);
  }
  for (int x = box.left + 1; x < box.right - 1; ++x) {
    sharp += is_step(mean.row(box.top + 1)[x], mean.row(box.top - 1)[x]);
    sharp += is_step(mean.row(box.bottom - 2)[x], mean.row(box.bottom)[x]);
  }
  return sharp >= box.width() + box.height() - 4;  // half of them
}

/// Whether an area fills a box with straight sides, away from the page's edges.
bool is_framed(const Area& area, const Blocks& blocks) {
  constexpr int kLeastBar = 4;  // blocks
  constexpr double kLeastFill = 0.5;
  const tagRECT& box = area.box;
  if (std::min(box.width(), box.height()) < kLeastBar) return false;
  if (area.blocks < kLeastFill * box.width() * box.height()) return false;
  const bool is_at_edge =
      box.left == 0 || box.top == 0 || box.right == blocks.mean.columns || box.bottom == blocks.mean.rows;
  return !is_at_edge && has_sharp_sides(box, blocks.mean);
}

/// What stands in a framed area.
enum class Content {
  other,    // print on paper, or on a ground of one colour
  soft,     // a soft photograph, or a black bar: print on it shows
  detailed  // a photograph that print on it doesn't stand out from
};

Content content_of(const tagRECT& box, const Blocks& blocks, int paper) {
  constexpr double kMostEdges = 0.12, kMostPaper = 0.2;
  constexpr int kLeastRange = 40;          // levels, of a photograph
  constexpr int kBlack = 30, kPaper = 92;  // percent of the paper's light
  int edges = 0, with_paper = 0;
  std::vector<uint8_t> mean, lightest;
  for (int y = box.top + 1; y < box.bottom - 1; ++y) {
    for (int x = box.left + 1; x < box.right - 1; ++x) {
      edges += blocks.has_edge(x, y);
      mean.push_back(blocks.mean.row(y)[x]);
      lightest.push_back(blocks.darkest.row(y)[x] + blocks.range.row(y)[x]);
      with_paper += 100 * lightest.back() > kPaper * paper;
    }
  }
  const auto range = [](const std::vector<uint8_t>& values) { return percentile(values, 90) - percentile(values, 10); };
  if (edges == 0 && 100 * percentile(mean, 90) < kBlack * paper) return Content::soft;
  if (std::min(box.width(), box.height()) < kLeastSide) return Content::other;
  if (edges <= kMostEdges * mean.size()) return range(mean) > kLeastRange ? Content::soft : Content::other;
  const bool is_photograph = with_paper <= kMostPaper * mean.size() && range(lightest) > kLeastRange;
  return is_photograph ? Content::detailed : Content::other;
}

/// Whether most of a box is black already, so that it is seen without help.
bool is_mostly_ink(const CImage& ink, const tagRECT& box) {
  int black = 0;
  for (int row = box.top * kBlock; row < box.bottom * kBlock; ++row) {
    for (int byte = 2 * box.left; byte < 2 * box.right; ++byte) black += std::popcount(ink.row(row)[byte]);
  }
  return 2 * black > box.width() * box.height() * kBlock * kBlock;
}

/// Whether strokes cross the block or what lies just beside it: many rows or columns turn from light to dark and back.
/// The edge of a thing in the picture makes them turn only once.
bool has_strokes(const CImage& grey, int column, int row, const Blocks& blocks) {
  constexpr int kBeside = kBlock / 2, kStep = 2, kLeastLines = kBlock / 4;
  const int middle = blocks.darkest.row(row)[column] + blocks.range.row(row)[column] / 2;
  const tagRECT area = grey.clip({column * kBlock - kBeside, row * kBlock - kBeside, (column + 1) * kBlock + kBeside,
                                  (row + 1) * kBlock + kBeside});
  const auto turns_back = [middle](const uint8_t* pixel, int count, std::ptrdiff_t step) {
    int turns = 0;
    for (int i = 1; i < count; ++i, pixel += step) turns += (pixel[0] < middle) != (pixel[step] < middle);
    return turns > 1;
  };
  int rows = 0, columns = 0;
  for (int y = area.top; y < area.bottom; y += kStep) rows += turns_back(grey.row(y) + area.left, area.width(), 1);
  for (int x = area.left; x < area.right; x += kStep) {
    columns += turns_back(grey.row(area.top) + x, area.height(), grey.bytes_per_line());
  }
  return std::max(rows, columns) >= kLeastLines;
}

/// Marks the blocks of a picture that have print on them, and those around. Even a short word fills several in a row.
CellValues find_print(const tagRECT& box, const Blocks& blocks, const CImage& grey) {
  constexpr int kBeside = 3, kFewestBlocks = 6;
  CellValues strokes(blocks.mean.columns, blocks.mean.rows), print = strokes;
  for (int y = box.top + 1; y < box.bottom - 1; ++y) {
    for (int x = box.left + 1; x < box.right - 1; ++x) {
      strokes.row(y)[x] = blocks.has_edge(x, y) && has_strokes(grey, x, y, blocks);
    }
  }
  for (int y = box.top + 1; y < box.bottom - 1; ++y) {
    for (int x = box.left + 1; x < box.right - 1; ++x) {
      if (!strokes.row(y)[x]) continue;
      const int first = std::max(x - kBeside, box.left), end = std::min(x + kBeside + 1, box.right);
      int count = 0;
      for (int j = y - 1; j <= y + 1; ++j) count = std::accumulate(strokes.row(j) + first, strokes.row(j) + end, count);
      print.row(y)[x] = count >= kFewestBlocks;
    }
  }
  return greatest_around(print, 1);
}

void blacken(const tagRECT& box, const CellValues& has_print, CImage& ink) {
  for (int y = box.top; y < box.bottom; ++y) {
    for (int x = box.left; x < box.right; ++x) {
      if (!has_print.row(y)[x]) ink.SetRect(tagRECT{x * kBlock, y * kBlock, (x + 1) * kBlock, (y + 1) * kBlock});
    }
  }
}

}  // namespace

void blacken_soft_pictures(CImage& ink, const CImage& grey) {
  constexpr int kDarker = 82;  // percent of the paper's light
  if (std::min(grey.x_size(), grey.y_size()) < kLeastSide * kBlock) return;
  const Blocks blocks(grey);
  const int paper = percentile(blocks.mean.values, 90);
  for (const Area& area : areas_below(paper * kDarker / 100, blocks.mean)) {
    const tagRECT& box = area.box;
    if (!is_framed(area, blocks) || is_mostly_ink(ink, box)) continue;
    const Content content = content_of(box, blocks, paper);
    const tagRECT pixels{box.left * kBlock, box.top * kBlock, box.right * kBlock, box.bottom * kBlock};
    if (content == Content::soft) blacken(box, find_print(box, blocks, grey), ink);
    if (content == Content::detailed && !has_lines_of_print(GetImageArea(ink, pixels))) ink.SetRect(pixels);
  }
}

}  // namespace tevk
