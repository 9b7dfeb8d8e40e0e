/*
 * Unites palette colours in rounds with a rising threshold. choose_merge_range derives the limits
 * from the heaviest colours, and merge_close_colours calls merge_palette_step for one threshold
 * after another. A step labels close entries alike, numbers the labels without gaps, and replaces
 * each group by its weighted mean. Through all rounds `entries` leads from the first palette to
 * the current one, so colours, weights and entries have to change together.
 */
#include "engine/colour/palette_merge.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "engine/colour/colour_mean.h"

namespace tevk {
namespace {

constexpr int kThresholdStep = 100;

std::vector<int> used_entries(const IndexCounts& weights) {
  std::vector<int> used;
  for (int i = 0; i < 256; ++i) {
    if (weights[i] > 0) used.push_back(i);
  }
  return used;
}

bool is_mostly_grey(const RgbPalette& colours, const IndexCounts& weights) {
  constexpr int kMostPercent = 80;
  int greys = 0;
  for (const int i : used_entries(weights)) greys += colour_chroma(colours[i]) == 0 && colours[i].green != 0;
  // Measured against all 256 entries, not only the used ones: it takes 208 greys, as 208 * 100 /
  // 256 is 81 and 207 give 80. Black isn't counted.
  return greys * 100 / 256 > kMostPercent;
}

}  // namespace

MERGE_RANGE choose_merge_range(const RgbPalette& colours, const IndexCounts& weights, std::optional<int64_t> pixels) {
  constexpr int kUsualStart = 200, kFarthestStart = 1500, kLeastEnd = 2000, kStartWithoutGround = -50;
  constexpr int kGroundPercent = 25;
  std::vector<int> main = used_entries(weights);
  std::ranges::stable_sort(main, std::greater(), [&](int i) { return weights[i]; });
  main.resize(std::min<std::size_t>(main.size(), 3));
  // Entries of one weight aren't told apart: the first stands for them.
  for (int& i : main) i = static_cast<int>(std::ranges::find(weights, weights[i]) - weights.begin());

  // Whole percents: 259,000 of 1,000,000 pixels still count as 25. `pixels` must not be 0 when an
  // entry is in use.
  const int64_t share = pixels && !main.empty() ? int64_t{weights[main[0]]} * 100 / *pixels : 0;
  if (pixels && share < kGroundPercent) return {kStartWithoutGround, kFarthestMerge};
  MERGE_RANGE range{kUsualStart, kFarthestMerge};
  std::optional<int> farthest_near;
  bool are_near = true;
  for (std::size_t a = 0; a < main.size(); ++a) {
    for (std::size_t b = a + 1; b < main.size(); ++b) {
      const int apart = colour_distance(colours[main[a]], colours[main[b]]);
      // The nearest pair of distant main colours sets the end: distances of 2500 and 4000 give
      // 2500.
      if (apart > kLeastEnd) are_near = false, range.end = std::min(range.end, apart);
      if (apart <= kFarthestStart) farthest_near = std::max(farthest_near.value_or(0), apart);
    }
  }
  if (are_near) range.end = kLeastEnd;
  if (pixels && share == kGroundPercent) range.start = farthest_near.value_or(kUsualStart);
  return range;
}

int merge_palette_step(MERGED_PALETTE& palette, int threshold, int most_merges, int (*distance)(RGB8, RGB8)) {
  std::array<uint8_t, 256> labels = identity_colour_map();
  const std::vector<int> used = used_entries(palette.weights);
  int merges = 0, least = std::numeric_limits<int>::max();
  for (std::size_t a = 0; a < used.size() && merges < most_merges; ++a) {
    for (std::size_t b = a + 1; b < used.size() && merges < most_merges; ++b) {
      const int apart = distance(palette.colours[used[a]], palette.colours[used[b]]);
      least = std::min(least, apart);
      if (apart >= threshold) continue;
      // Taking the label and not the index makes chains one group: if b joined a, then c joining b
      // gets a's label too. An entry near two groups goes with the one compared last.
      labels[used[b]] = labels[used[a]];
      ++merges;
    }
  }

  palette.count = number_labels(palette.weights, labels);
  // Chains this step to those before it: if entry 7 went to 3 and 3 now goes to 1, then 7 goes to
  // 1. The labels must have their final numbers by now.
  for (uint8_t& entry : palette.entries) entry = labels[entry];
  std::array<ColourMean, 256> means;
  // Means are taken only after all comparisons, so a step compares the colours it began with.
  for (const int i : used) means[labels[i]].add(palette.colours[i], palette.weights[i]);
  for (int i = 0; i < 256; ++i) {
    palette.weights[i] = static_cast<uint32_t>(means[i].count());
    if (means[i].count() > 0) palette.colours[i] = means[i].rounded();
  }
  return merges == 0 ? least : 0;
}

void merge_close_colours(MERGED_PALETTE& palette, MERGE_RANGE range, const MERGE_RULES& rules) {
  constexpr int kGentleMerges = 100;
  const bool is_gentle = rules.has_gentle_start && !is_mostly_grey(palette.colours, palette.weights);
  int most_merges = is_gentle ? kGentleMerges : rules.most_merges;
  int least = 0;
  for (int threshold = range.start + kThresholdStep; threshold < range.end; threshold += kThresholdStep) {
    // Only distances below the threshold unite. After a step without merges and a least distance
    // of 730, thresholds up to 700 are skipped and 800 is tried next. A step with merges answers
    // 0, so the next one runs.
    if (threshold <= least) continue;  // nothing lies so near
    least = merge_palette_step(palette, threshold, most_merges, rules.distance);
    most_merges = rules.most_merges;
  }
}

void remap_image_indices(const std::array<uint8_t, 256>& entries, const PIXELS& image) {
  // Works in place, on no more than the width of each row.
  for (int y = 0; y < image.y_size(); ++y) {
    for (uint8_t& pixel : std::span(image.image_data(0, y), image.x_size())) pixel = entries[pixel];
  }
}

int number_labels(const IndexCounts& weights, std::array<uint8_t, 256>& labels) {
  constexpr int kFree = -1;
  std::array<int, 256> numbers;
  numbers.fill(kFree);
  for (const int i : used_entries(weights)) numbers[labels[i]] = 0;
  int count = 0;
  // Numbers rise with the labels: used entries 2, 5 and 9 with labels 2, 2 and 9 get 0, 0 and 1,
  // and the answer is 2.
  for (int& number : numbers) {
    if (number != kFree) number = count++;
  }
  for (const int i : used_entries(weights)) labels[i] = static_cast<uint8_t>(numbers[labels[i]]);
  return count;
}

}  // namespace tevk
