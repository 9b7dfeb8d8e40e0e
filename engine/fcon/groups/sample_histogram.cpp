/*
 * Collects samples in a histogram of shares, reads quantiles from it and finds where it parts best
 * into two classes. The first batch fixes the range, and later ones are squeezed into it. The
 * split gets the medians of its classes from the quantiles.
 */
#include "engine/fcon/groups/sample_histogram.h"

#include <algorithm>

namespace tevk {

bool histogram_add_samples(fcon_histogram& histogram, std::span<const float> samples) {
  auto& [total, low, high, bins] = histogram;
  if (total == 0) {
    if (samples.size() < bins.size()) return false;
    std::ranges::fill(bins, 0.0f);
    histogram_set_range(histogram, samples);
  }
  // Turns the shares back into counts, so that old and new samples weigh the same.
  for (float& bin : bins) bin *= static_cast<float>(total);
  for (const float sample : samples) {
    // Rounds to the nearest bin centre: from 10 in steps of 1, a sample of 13.6 gives 4.1 and
    // lands in bin 4.
    const float place = high == low ? 0 : (sample - low) / histogram.step() + 0.5f;
    ++bins[static_cast<std::size_t>(std::clamp(place, 0.0f, static_cast<float>(histogram.last())))];
  }
  total += static_cast<int>(samples.size());
  for (float& bin : bins) bin /= static_cast<float>(total);
  return true;
}

void histogram_set_range(fcon_histogram& histogram, std::span<const float> samples) {
  constexpr std::size_t kMostOutliers = 9;  // on either side
  // 200 samples for 32 bins leave out 3 on either side. There must be at least one sample.
  const std::size_t outliers = std::min(samples.size() / (2 * histogram.bins.size()), kMostOutliers);
  std::vector<float> sorted(samples.begin(), samples.end());
  std::ranges::sort(sorted);
  histogram.low = sorted[outliers];
  histogram.high = sorted[sorted.size() - 1 - outliers];
}

float histogram_quantile(const fcon_histogram& histogram, float share) {
  // Kept above 0, so that the loop can't stop at an empty bin and divide by its share.
  const double wanted = share < 0.0001f ? 0.0001 : share > 1 ? 0.9999 : share;
  double sum = 0;
  for (int i = 0; i < histogram.last(); ++i) {
    sum += histogram.bins[i];
    if (sum < wanted) continue;
    // Goes back from the bin's upper edge by the surplus: with shares of 0.2, 0.5 and 0.3, a
    // wanted 0.6 stops in bin 1 with 0.1 too much, at 1.5 - 0.1 / 0.5 = 1.3 steps.
    return static_cast<float>(histogram.low + (i + 0.5 - (sum - wanted) / histogram.bins[i]) * histogram.step());
  }
  return histogram.high;
}

ClassSplit histogram_split_two_classes(const fcon_histogram& histogram) {
  if (histogram.low == histogram.high) return {.cut = histogram.low};
  ClassSplit best;
  float least = 0, most = 0;
  float below = 0;
  for (int cut = 0; cut < histogram.last(); ++cut) {
    below += histogram.bins[cut];
    // With 0.6 of the samples up to the cut, the medians of the two classes lie at 0.3 and 0.8 of
    // all.
    const float medians[] = {histogram_quantile(histogram, below / 2), histogram_quantile(histogram, (below + 1) / 2)};
    float within = 0, across = 0;
    for (int i = 0; i <= histogram.last(); ++i) {
      const auto deviation = [&](float median) {
        const float distance = histogram.value(i) - median;
        return histogram.bins[i] * distance * distance;
      };
      within += deviation(medians[i > cut]);
      across += deviation(medians[i <= cut]);
    }
    // Small when samples lie near the median of their own class and far from the other's. On a tie
    // the lower cut stays.
    const float ratio = within / across;
    most = std::max(most, ratio);
    if (cut > 0 && ratio >= least) continue;
    least = ratio;
    best.last = cut;
  }
  best.cut = histogram.value(best.last);
  best.separation = most / least;
  return best;
}

}  // namespace tevk
