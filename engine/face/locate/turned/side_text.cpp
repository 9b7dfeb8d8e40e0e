#include "engine/face/locate/turned/side_text.h"

#include <algorithm>
#include <cstdlib>
#include <functional>

#include "engine/face/locate/turned/letter_turns.h"
#include "host/image/scale.h"
#include "host/image/shapes/side_print.h"

namespace tevk {
namespace {

/// How many neighbours stand on one foot and differ in their tops, less those that it is the other way round with, for
/// letters whose foot is on the right: as "n" beside "d", and "n" beside "p".
int common_feet(std::span<const tagRECT> letters) {
  int feet = 0;
  for (std::size_t i = 1; i < letters.size(); ++i) {
    const tagRECT &a = letters[i - 1], &b = letters[i];
    const int higher = std::max(a.width(), b.width()), same = std::max(higher / 12, 1), apart = std::max(higher / 6, 3);
    const int left = std::abs(a.left - b.left), right = std::abs(a.right - b.right);
    feet += (right <= same && left >= apart) - (left <= same && right >= apart);
  }
  return feet;
}

struct Block {
  ZONETYPE type;
  std::vector<tagRECT> lines = {};  // from left to right
};

/// Covers the lines and the white between them.
CZone zone_of(const Block& block) {
  CZone zone;
  zone.type = block.type;
  zone.was_located = true;
  std::vector<tagRECT> rects = block.lines;
  for (std::size_t i = 1; i < rects.size(); ++i) rects[i].left = std::min(rects[i].left, rects[i - 1].right);
  zone.SetRects(rects);
  return zone;
}

/// Whether the second of two lines from left to right stands close beside the first, as in a paragraph.
bool goes_on_in(const tagRECT& line, const tagRECT& next) {
  const int gap = next.left - line.right, height = std::min(line.width(), next.width());
  const int common = std::min(line.bottom, next.bottom) - std::max(line.top, next.top);
  return 3 * gap >= -height && 5 * gap <= 4 * height && 2 * common >= std::min(line.height(), next.height());
}

/// Row by row, as heads of columns are read.
void sort_labels(std::vector<CZone>& zones) {
  const auto left_of = [](const CZone& zone) { return zone.bounding_rect().left; };
  std::ranges::sort(zones, {}, [](const CZone& zone) { return zone.bounding_rect().top; });
  for (auto first = zones.begin(); first != zones.end();) {
    const int bottom = first->bounding_rect().bottom;
    const auto end =
        std::find_if(first, zones.end(), [bottom](const CZone& zone) { return zone.bounding_rect().top >= bottom; });
    std::ranges::sort(first, end, {}, left_of);
    first = end;
  }
}

}  // namespace

ZONETYPE side_text_type(const CImage& ink, std::span<const tagRECT> letters) {
  constexpr int kFoot = LetterTurns::kUnknown / 2;
  constexpr std::size_t kEnough = 40;  // letters
  LetterTurns known(ink.x_resolution());
  TurnCosts costs{};
  const std::size_t step = letters.size() / kEnough + 1;
  for (std::size_t i = 0; i < letters.size(); i += step) {
    const TurnCosts of_letter = known.costs_of(GetImageArea(ink, letters[i]), 1);
    std::ranges::transform(costs, of_letter, costs.begin(), std::plus());
  }
  const int feet = common_feet(letters) / static_cast<int>(step);
  const int up = costs[1] - kFoot * feet, down = costs[3] + kFoot * feet;
  if (3 * std::min(up, down) >= 2 * std::min(costs[0], costs[2])) return WT_GRAPHIC;
  return up <= down ? WT_LEFTTEXT : WT_RIGHTTEXT;
}

std::vector<CZone> take_side_text(CImage& ink) {
  std::vector<SideLine> lines = find_side_lines(ink);
  std::ranges::sort(lines, {}, [](const SideLine& line) { return line.box.left; });
  std::vector<Block> blocks;
  for (const SideLine& line : lines) {
    const ZONETYPE type = side_text_type(ink, line.letters);
    if (type == WT_GRAPHIC) continue;
    const auto block = std::ranges::find_if(
        blocks, [&](const Block& other) { return other.type == type && goes_on_in(other.lines.back(), line.box); });
    (block != blocks.end() ? *block : blocks.emplace_back(type)).lines.push_back(line.box);
  }
  std::vector<CZone> zones;
  for (const Block& block : blocks) {
    for (const tagRECT& line : block.lines) ink.ClearRect(line);
    zones.push_back(zone_of(block));
  }
  sort_labels(zones);
  return zones;
}

}  // namespace tevk
