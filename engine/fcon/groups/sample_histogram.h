#pragma once
#include <span>
#include <vector>

namespace tevk {

/// How samples of a measure spread over equal steps. The few that lie far out count in the first or the last one.
struct fcon_histogram {
  explicit fcon_histogram(int bin_count) : bins(bin_count) {}
  int last() const { return static_cast<int>(bins.size()) - 1; }
  float step() const { return (high - low) / static_cast<float>(last()); }
  float value(int bin) const { return low + static_cast<float>(bin) * step(); }

  int total = 0;
  float low = 0;  // the middle of the first bin
  float high = 0;
  std::vector<float> bins;  // shares of all samples
};

/// False for first samples that are fewer than the bins: they aren't taken.
bool histogram_add_samples(fcon_histogram& histogram, std::span<const float> samples);
void histogram_set_range(fcon_histogram& histogram, std::span<const float> samples);
/// Below which value that share of the samples lies.
float histogram_quantile(const fcon_histogram& histogram, float share);

struct ClassSplit {
  int last = 0;  // bin of the lower class
  float cut = 0;
  float separation = 0;  // the larger, the clearer
};
/// Parts two kinds of samples, normal and bold strokes for example.
ClassSplit histogram_split_two_classes(const fcon_histogram& histogram);

}  // namespace tevk
