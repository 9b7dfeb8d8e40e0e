#pragma once
// Palettes in which colours that lie close together become one, step by step.
#include <array>
#include <cstdint>
#include <numeric>
#include <optional>

#include "engine/colour/colour_distance.h"
#include "host/image/image.h"

namespace tevk {

using IndexCounts = std::array<uint32_t, 256>;

/// A new entry for each one of a palette: at first, itself.
constexpr std::array<uint8_t, 256> identity_colour_map() {
  std::array<uint8_t, 256> entries{};
  std::iota(entries.begin(), entries.end(), uint8_t{0});
  return entries;
}

/// A palette while its colours are united.
struct MERGED_PALETTE {
  MERGED_PALETTE(const RgbPalette& palette, const IndexCounts& pixels) : colours(palette), weights(pixels) {}

  RgbPalette colours;
  IndexCounts weights;  // how many pixels have each colour; 0 for entries that nobody uses
  std::array<uint8_t, 256> entries = identity_colour_map();  // where each entry of the first palette went
  int count = 0;                                             // of colours left; 0 until some were looked at
};

/// Distances from which and up to which colours are to be united.
struct MERGE_RANGE {
  int start = 0;
  int end = 0;
};
constexpr int kFarthestMerge = 6000;
/// The colours that most pixels have must stay apart. `pixels` is the size of the image, if there is one.
MERGE_RANGE choose_merge_range(const RgbPalette& colours, const IndexCounts& weights, std::optional<int64_t> pixels);

struct MERGE_RULES {
  int (*distance)(RGB8, RGB8) = colour_distance;
  int most_merges = 256;          // in a step
  bool has_gentle_start = false;  // the first step unites few colours, unless nearly all are grey
};
/// Unites colours nearer than the threshold. When there were none, answers the least distance left.
int merge_palette_step(MERGED_PALETTE& palette, int threshold, int most_merges,
                       int (*distance)(RGB8, RGB8) = hue_aware_distance);
/// Does so for a threshold that rises from the start by steps until it reaches the end.
void merge_close_colours(MERGED_PALETTE& palette, MERGE_RANGE range, const MERGE_RULES& rules);

/// Gives every pixel of an indexed image the entry that its colour went to.
void remap_image_indices(const std::array<uint8_t, 256>& entries, const PIXELS& image);

/// Gives entries new numbers without gaps: those with the same label get one number, others stay as they are. Answers
/// how many there are.
int number_labels(const IndexCounts& weights, std::array<uint8_t, 256>& labels);

}  // namespace tevk
