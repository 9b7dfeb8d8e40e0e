/*
 * Reduces the colours of an image, or of a list of colour records, by uniting close palette
 * entries. Both ways count the weight of each entry, choose a range of distances, let
 * merge_close_colours work on a MERGED_PALETTE, and then send the old indices through its
 * `entries`. The colours left fill the first `count` places of the palette.
 */
#include "engine/colour/palette_consolidation.h"

#include <algorithm>

#include "engine/colour/palette_merge.h"
#include "engine/colour/palette_views.h"
#include "host/image/measures.h"
#include "host/image/palette.h"

namespace tevk {
namespace {

/// Takes over the colours, not what a caller keeps in the fourth bytes.
void set_colours(RgbPalette& palette, const RgbPalette& colours) {
  for (std::size_t i = 0; i < palette.size(); ++i) {
    palette[i] = {colours[i].red, colours[i].green, colours[i].blue, palette[i].reserved};
  }
}

int end_of_merge(int mode, const MERGE_RANGE& range) {
  if (mode == 1) return kFarthestMerge;
  // Mode 2 stops at 3000, half of kFarthestMerge; other modes keep the end that the main colours
  // gave.
  return mode == 2 ? kFarthestMerge / 2 : range.end;
}

}  // namespace

ConsolidatedColours color_cons_image(const PIXELS& source, int mode, PIXELS& result, RgbPalette& palette,
                                     int merge_limit) {
  const CImage indexed = ImgTransformPalette(copy_of(source));
  const IndexCounts pixels = ImageHistogram(indexed);
  MERGED_PALETTE merged(rgb_palette(indexed), pixels);
  MERGE_RANGE range = choose_merge_range(merged.colours, pixels, int64_t{indexed.x_size()} * indexed.y_size());
  range.end = end_of_merge(mode, range);
  merge_close_colours(merged, range,
                      {.distance = hue_aware_distance, .most_merges = merge_limit, .has_gentle_start = true});

  result.allocate(indexed.x_size(), indexed.y_size(), 8, indexed.x_resolution(), indexed.y_resolution());
  // Copies all bytes in one go, which relies on both images having the same row layout.
  std::ranges::copy(indexed.data(), result.image_data(0, 0));
  remap_image_indices(merged.entries, result);
  set_colours(palette, merged.colours);
  show_palette_image(result, merged.colours, "LUT6000");
  dump_color_cons_histogram(merged);
  dump_color_cons_tables(merged);
  ConsolidatedColours found{.count = merged.count};
  // Entries are numbered without gaps, so the first `count` weights are those of the colours left.
  std::copy_n(merged.weights.begin(), found.count, found.pixels.begin());
  return found;
}

void remap_record_colours(std::span<objcolor> colours, const std::array<uint8_t, 256>& entries) {
  // The mask keeps an index from a host within the 256 entries.
  for (objcolor& colour : colours) colour.palette_index = entries[colour.palette_index & 0xFF];
}

int color_cons_palette(std::span<objcolor> colours, RgbPalette& palette, int merge_limit) {
  IndexCounts weights{};
  for (const objcolor& colour : colours) weights[colour.palette_index & 0xFF] += colour.weight;
  MERGED_PALETTE merged(palette, weights);
  // No image size is given, so the share of the main colour plays no part and the start is 200.
  MERGE_RANGE range = choose_merge_range(palette, weights, {});
  // The chosen end is never beyond kFarthestMerge, so the merging here goes up to 6000 whatever
  // the main colours are.
  range.end = std::max(range.end, kFarthestMerge);
  merge_close_colours(merged, range, {.distance = hue_aware_distance, .most_merges = merge_limit});
  remap_record_colours(colours, merged.entries);
  // Snapping comes after the merging and changes only colours: two entries that become equal here
  // still count as two.
  std::ranges::transform(merged.colours, merged.colours.begin(), [](RGB8 c) { return snap_grey_extreme(c); });
  set_colours(palette, merged.colours);
  return merged.count;
}

}  // namespace tevk
