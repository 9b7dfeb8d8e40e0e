#include "host/image/ink/coloured_print.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "host/base/lanes.h"
#include "host/image/cell_values.h"

namespace tevk {
namespace {

constexpr int kBlock = 16;  // pixels a side
constexpr int kRowStep = 4;
constexpr int kChannels = 3;

/// Grey that spans more in a block shows its letters already; a colour that spans less shows none.
constexpr int kWidestGrey = 30;
constexpr int kLeastColour = 60;
/// Blocks apart by less belong to one area,
constexpr int kReach = 3;
constexpr int kReachBack = 2;
/// which has at least so many blocks with letters.
constexpr int kFewestBlocks = 6;
/// A channel's values are counted in bins of so many levels; the ground may differ by as much from its middle.
constexpr int kBin = 8;

struct Span {
  int least = 255, greatest = 0;
  void take(int value) { least = std::min(least, value), greatest = std::max(greatest, value); }
  int width() const { return std::max(greatest - least, 0); }
};

/// Whether all colours of a block together span too little for letters, as on most paper.
bool is_plain(const CImage& colour, const tagRECT& block) {
  static_assert(kBlock == kByteLaneCount);
  if (block.width() < kBlock) return false;
  ByteLanes least = load_lanes(colour.row(block.top) + block.left * kChannels), most = least;
  for (int y = block.top; y < block.bottom; y += kRowStep) {
    const uint8_t* const rgb = colour.row(y) + block.left * kChannels;
    for (int i = 0; i < kChannels; ++i) {
      const ByteLanes values = load_lanes(rgb + i * kBlock);
      least = least_of(least, values), most = most_of(most, values);
    }
  }
  return 255 - least_lane(~most) - least_lane(least) < kLeastColour;
}

/// The channel in which a block has letters, counted from 1; 0 when grey shows them, or there are none.
uint8_t channel_of_letters(const CImage& grey, const CImage& colour, const tagRECT& block) {
  if (is_plain(colour, block)) return 0;
  Span light;
  std::array<Span, kChannels> channels;
  for (int y = block.top; y < block.bottom; y += kRowStep) {
    const uint8_t* level = grey.row(y);
    for (int x = block.left; x < block.right; ++x) light.take(level[x]);
    if (light.width() > kWidestGrey) return 0;
  }
  for (int y = block.top; y < block.bottom; y += kRowStep) {
    const uint8_t* rgb = colour.row(y) + block.left * kChannels;
    for (int x = block.left; x < block.right; ++x, rgb += kChannels) {
      for (int i = 0; i < kChannels; ++i) channels[i].take(rgb[i]);
    }
  }
  const auto widest = std::ranges::max_element(channels, {}, &Span::width);
  return widest->width() >= kLeastColour ? static_cast<uint8_t>(widest - channels.begin() + 1) : 0;
}

/// Blocks that hang together, with letters in the same colours.
struct Area {
  std::vector<int> blocks;
  std::array<int, kChannels> votes{};
};

class ColouredAreas {
 public:
  ColouredAreas(CImage& grey, const CImage& colour)
      : grey_(grey),
        colour_(colour),
        channels_((grey.x_size() + kBlock - 1) / kBlock, (grey.y_size() + kBlock - 1) / kBlock) {}

  void darken() {
    bool any = false;
    for (int i = 0; i < std::ssize(channels_.values); ++i) {
      channels_.values[i] = channel_of_letters(grey_, colour_, block(i));
      any |= channels_.values[i] != 0;
    }
    if (!any) return;
    CellValues open = with_gaps_closed(channels_, kReach, kReachBack);
    for (int i = 0; i < std::ssize(open.values); ++i) {
      if (!open.values[i]) continue;
      const Area area = take_area(open, i);
      if (area.votes[0] + area.votes[1] + area.votes[2] >= kFewestBlocks) darken(area);
    }
  }

 private:
  tagRECT block(int i) const {
    const int left = i % channels_.columns * kBlock, top = i / channels_.columns * kBlock;
    return {left, top, std::min(left + kBlock, grey_.x_size()), std::min(top + kBlock, grey_.y_size())};
  }

  /// Collects what hangs together with a block and clears it.
  Area take_area(CellValues& open, int start) const {
    Area area{{start}};
    open.values[start] = 0;
    for (std::size_t next = 0; next < area.blocks.size(); ++next) {
      const int place = area.blocks[next];
      if (channels_.values[place]) ++area.votes[channels_.values[place] - 1];
      const int x = place % open.columns;
      const auto visit = [&](bool inside, int other) {
        if (!inside || !open.values[other]) return;
        open.values[other] = 0;
        area.blocks.push_back(other);
      };
      visit(x > 0, place - 1);
      visit(x + 1 < open.columns, place + 1);
      visit(place >= open.columns, place - open.columns);
      visit(place + open.columns < std::ssize(open.values), place + open.columns);
    }
    return area;
  }

  template <class Visit>
  void for_pixels(const Area& area, int channel, Visit visit) const {
    for (int i : area.blocks) {
      const tagRECT box = block(i);
      for (int y = box.top; y < box.bottom; ++y) {
        const uint8_t* value = colour_.row(y) + box.left * kChannels + channel;
        uint8_t* level = grey_.row(y) + box.left;
        for (int x = box.left; x < box.right; ++x, value += kChannels) visit(*value, *level++);
      }
    }
  }

  /// Letters get darker than their ground, whichever colour they have.
  void darken(const Area& area) const {
    const auto channel = static_cast<int>(std::ranges::max_element(area.votes) - area.votes.begin());
    std::array<int64_t, 256 / kBin> count{}, light{};
    for_pixels(area, channel,
               [&](uint8_t value, uint8_t level) { ++count[value / kBin], light[value / kBin] += level; });
    const auto bin = static_cast<int>(std::ranges::max_element(count) - count.begin());
    const int ground = bin * kBin + kBin / 2;
    const auto ground_level = static_cast<int>(light[bin] / count[bin]);
    for_pixels(area, channel, [&](uint8_t value, uint8_t& level) {
      if (level > 2 * ground_level) return;  // light letters on dark ground show already
      const int difference = std::max(std::abs(value - ground) - kBin, 0);
      level = static_cast<uint8_t>(std::max(std::min<int>(level, ground_level) - difference, 0));
    });
  }

  CImage& grey_;
  const CImage& colour_;
  CellValues channels_;
};

}  // namespace

void darken_coloured_print(CImage& grey, const CImage& colour) { ColouredAreas(grey, colour).darken(); }

}  // namespace tevk
