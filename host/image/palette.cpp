/*
 * Reduces colours to a palette by median cut: the group with the most weight times spread is
 * divided until there are 256 or each holds one colour. ImgConvertRegionPalette first gathers the
 * pixels of its areas in a table of shades, has a palette chosen for the shades' mean colours, and
 * then turns each pixel into an entry through a second table with the same index.
 * ImgTransformPalette does so with the whole image as the only area.
 */
#include "host/image/palette.h"

#include <algorithm>
#include <array>
#include <limits>
#include <numeric>

#include "host/image/depth.h"
#include "host/image/measures.h"

namespace tevk {
namespace {

constexpr std::size_t kMostColours = 256;
/// Colours that agree in the upper 5, 6 and 5 bits are counted as one.
constexpr std::size_t kShades = 1 << 16;

using Channel = uint8_t WeightedColour::*;
constexpr std::array<Channel, 3> kChannels = {&WeightedColour::red, &WeightedColour::green, &WeightedColour::blue};

/// Colours that share an entry as long as they aren't divided further.
struct Group {
  std::span<const WeightedColour*> members;
  uint64_t weight = 0;
  Channel widest = kChannels[0];
  int width = 0;

  // Needs at least one colour, as there is no least or greatest value of none. On a tie the
  // earlier channel stays the widest.
  explicit Group(std::span<const WeightedColour*> colours) : members(colours) {
    for (const WeightedColour* colour : members) weight += colour->weight;
    for (Channel channel : kChannels) {
      const auto [low, high] =
          std::ranges::minmax(members, {}, [&](const WeightedColour* colour) { return colour->*channel; });
      if (high->*channel - low->*channel > width) widest = channel, width = high->*channel - low->*channel;
    }
  }

  uint64_t urgency() const { return weight * width; }

  /// Cuts at the weighted median of the widest channel and keeps the darker half. Equal values stay together.
  Group split() {
    std::ranges::sort(members, [&](const WeightedColour* a, const WeightedColour* b) {
      // Equal values are ordered by address, which is the order of the given colours, so the same
      // input gives the same palette.
      return a->*widest != b->*widest ? a->*widest < b->*widest : a < b;
    });
    uint64_t passed = 0;
    std::size_t cut = 0;
    // The cut moves to each change of value until half the weight has passed, and beyond that if
    // there was no change yet. Values 10, 10, 10, 20 of weight 1 reach half after two, but are cut
    // after three. A group with some width has such a change, so neither half is empty.
    for (std::size_t i = 0; i + 1 < members.size() && (cut == 0 || passed * 2 < weight); ++i) {
      passed += members[i]->weight;
      if (members[i]->*widest != members[i + 1]->*widest) cut = i + 1;
    }
    // Taken before the next line replaces `members` with the darker half.
    const Group lighter(members.subspan(cut));
    *this = Group(members.first(cut));
    return lighter;
  }
};

uint8_t mean(const Group& group, Channel channel) {
  uint64_t sum = 0, weight = 0;
  for (const WeightedColour* colour : group.members) {
    // Colours of weight 0 count as 1 here, so that a group of nothing else doesn't divide by 0.
    const uint64_t share = std::max<uint64_t>(colour->weight, 1);
    sum += share * (colour->*channel);
    weight += share;
  }
  return static_cast<uint8_t>((sum + weight / 2) / weight);
}

// The index stays below kShades: 255, 128, 8 gives 31, 32 and 1, hence 63488 + 1024 + 1 = 64513.
std::size_t shade_of(const uint8_t* rgb) { return rgb[0] >> 3 << 11 | rgb[1] >> 2 << 5 | rgb[2] >> 3; }

struct Shade {
  std::array<uint64_t, 3> sum{};
  uint32_t pixels = 0;

  // Only for shades with pixels, as it divides by their number. The mean keeps the lower bits that
  // the index drops.
  WeightedColour colour() const {
    const auto mean = [&](uint64_t channel) { return static_cast<uint8_t>((channel + pixels / 2) / pixels); };
    return {mean(sum[0]), mean(sum[1]), mean(sum[2]), pixels};
  }
};

uint8_t nearest_entry(const Palette& palette, const uint8_t* rgb) {
  int best = 0, least = std::numeric_limits<int>::max();
  for (std::size_t i = 0; i < kMostColours; ++i) {
    int distance = 0;
    for (int channel = 0; channel < 3; ++channel) {
      const int difference = palette[3 * i + channel] - rgb[channel];
      distance += difference * difference;
    }
    if (distance < least) least = distance, best = static_cast<int>(i);
  }
  return static_cast<uint8_t>(best);
}

}  // namespace

ChosenPalette ConvertPaletteFromColorObject(std::span<const WeightedColour> colours) {
  ChosenPalette chosen;
  // The palette is then all zeros and there are no indices.
  if (colours.empty()) return chosen;
  std::vector<const WeightedColour*> order(colours.size());
  std::ranges::transform(colours, order.begin(), [](const WeightedColour& colour) { return &colour; });
  std::vector<Group> groups{Group(order)};
  while (groups.size() < kMostColours) {
    const auto next = std::ranges::max_element(groups, {}, &Group::urgency);
    if (next->width == 0) break;
    // split() shrinks the group in place and is done before push_back may move the vector. `next`
    // is stale afterwards and is looked up again.
    groups.push_back(next->split());
  }
  chosen.indices.resize(colours.size());
  for (std::size_t i = 0; i < groups.size(); ++i) {
    for (int channel = 0; channel < 3; ++channel) chosen.palette[3 * i + channel] = mean(groups[i], kChannels[channel]);
    for (const WeightedColour* colour : groups[i].members) {
      // The pointers lead into `colours`, so their distance from its start is the index of the
      // colour, however the groups were sorted.
      chosen.indices[colour - colours.data()] = static_cast<uint8_t>(i);
    }
  }
  return chosen;
}

CImage ImgConvertRegionPalette(const CImage& image, std::span<const tagRECT> areas, BetweenSteps between_steps) {
  if (image.bits_per_pixel() != 24) return ImgConvertRegionPalette(to_colour(image), areas, between_steps);
  std::vector<Shade> shades(kShades);
  // A pixel in two overlapping areas counts twice.
  for (const tagRECT& area : areas) {
    const tagRECT part = image.clip(area);
    for (int y = part.top; y < part.bottom; ++y) {
      between_steps();
      for (int x = part.left; x < part.right; ++x) {
        const uint8_t* rgb = image.row(y) + 3 * x;
        Shade& shade = shades[shade_of(rgb)];
        for (int channel = 0; channel < 3; ++channel) shade.sum[channel] += rgb[channel];
        ++shade.pixels;
      }
    }
  }
  std::vector<WeightedColour> colours;
  for (const Shade& shade : shades) {
    if (shade.pixels > 0) colours.push_back(shade.colour());
  }
  const ChosenPalette chosen = ConvertPaletteFromColorObject(colours);
  constexpr int kUnknown = -1;
  std::vector<int> entries(kShades, kUnknown);
  // Goes through the shades in the order in which `colours` was filled, so `next` meets the index
  // that belongs to each.
  for (std::size_t i = 0, next = 0; i < kShades; ++i) {
    if (shades[i].pixels > 0) entries[i] = chosen.indices[next++];
  }
  CImage result(image.x_size(), image.y_size(), 8, image.x_resolution(), image.y_resolution());
  result.SetPalette(chosen.palette);
  for (int y = 0; y < image.y_size(); ++y) {
    between_steps();
    const uint8_t* rgb = image.row(y);
    for (uint8_t& pixel : std::span(result.row(y), image.x_size())) {
      int& entry = entries[shade_of(rgb)];
      // Shades from outside the areas are looked up once, at their first pixel; later pixels of
      // the shade get the same entry, even if their lower bits differ.
      if (entry == kUnknown) entry = nearest_entry(chosen.palette, rgb);
      pixel = static_cast<uint8_t>(entry);
      rgb += 3;
    }
  }
  return result;
}

CImage ImgTransformPalette(const CImage& image, BetweenSteps between_steps) {
  const tagRECT whole{0, 0, image.x_size(), image.y_size()};
  return ImgConvertRegionPalette(image, {&whole, 1}, between_steps);
}

bool has_plain_palette(const CImage& image) {
  constexpr int kManyColours = 181;
  if (!image.IsPalette()) return false;
  // The histogram counts indices in use, not entries of the palette: 180 different ones still
  // pass, 181 don't.
  return std::ranges::count_if(ImageHistogram(image), [](uint32_t pixels) { return pixels != 0; }) < kManyColours;
}

}  // namespace tevk
