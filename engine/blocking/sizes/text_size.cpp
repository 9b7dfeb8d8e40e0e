/*
 * Does the arithmetic on text sizes: joining two, filling up a weak one from another, comparing
 * them and measuring one from histograms. Small letters and capitals are handled by the same code,
 * which takes a height, its sum of squares and its count out with samples_of() and puts them back
 * with set_samples(). Counts serve as weights. A negative count marks a height that doesn't hold
 * against real samples, and kKnownCount is where a value counts as known.
 */
#include "engine/blocking/sizes/text_size.h"

#include <algorithm>
#include <cmath>

#include "host/base/histogram.h"

namespace tevk {
namespace {

constexpr int kMostSamples = 1000000;

double mean_of(double a, int a_count, double b, int b_count) {
  // The counts must not add up to 0. A mean of 20 from 3 samples and one of 24 from 1 give 21.
  return (a_count * a + b_count * b) / (a_count + b_count);
}

void merge_height(TEXT_SIZE& into, const TEXT_SIZE& from, SizeHeight which) {
  const HeightSamples more = samples_of(from, which);
  if (more.count <= 0) return;
  // One negative count drops both heights, as the counts of 0 leave the old values without weight.
  // This happens only once real samples arrive, so until then the old heights stay.
  if (into.x_count < 0 || into.cap_count < 0) {
    into.x_count = into.cap_count = 0;
    into.x_sum_sq = into.cap_sum_sq = 0;
  }
  HeightSamples merged = samples_of(into, which);
  merged.height = mean_of(merged.height, merged.count, more.height, more.count);
  merged.sum_sq += more.sum_sq;
  merged.count += more.count;
  if (merged.count > kMostSamples) {
    // Count and sum are halved together, which keeps their ratio, bounds the count and leaves
    // later samples some influence.
    merged.count /= 2;
    merged.sum_sq /= 2;
  }
  set_samples(into, which, merged);
}

void merge_mean(double& mean, int& count, double more, int more_count) {
  if (more_count <= 0) return;
  mean = mean_of(mean, count, more, more_count);
  count += more_count;
  if (count > kMostSamples) count /= 2;
}

/// Keeps capitals clearly taller than small letters.
void spread_heights(TEXT_SIZE& size) {
  if (size.x_count <= 0 || size.cap_count <= 0) return;
  const double x = size.x_height;
  const double cap = size.cap_height;
  // Capitals should reach the least ratio to the x-height plus one pixel; this is what they lack.
  const double missing = x * kLeastCapToX + 1 - cap;
  // For very small letters the ratio makes up no more than one pixel, and the heights stay as they
  // are.
  if (missing <= 0 || (kLeastCapToX - 1) * x <= 1) return;
  // The height with more samples moves less. If 2 pixels are missing, with 30 small letters and 10
  // capitals, the x-height falls by 0.5 and the capitals rise by 1.5.
  const double lowering = missing * size.cap_count / (size.x_count + size.cap_count);
  size.x_height = x - lowering;
  size.cap_height = cap + missing - lowering;
  size.cap_sum_sq = std::pow(size.cap_height / cap, 2) * size.cap_sum_sq + 0.125;
}

void top_up_height(TEXT_SIZE& into, const TEXT_SIZE& from, SizeHeight which) {
  HeightSamples known = samples_of(into, which);
  const HeightSamples more = samples_of(from, which);
  // Unlike merging, this leaves a height alone once it is known.
  if (known.count >= kKnownCount || more.count < 1) return;
  // A negative count becomes 0, so the old height has no weight in the new mean.
  known.count = std::max(known.count, 0);
  known.height = mean_of(known.height, known.count, more.height, more.count);
  known.sum_sq += more.sum_sq + 0.125;
  known.count += more.count;
  if (known.count > kKnownCount) {
    // The sum shrinks with the count, so that their ratio stays the same.
    known.sum_sq *= static_cast<double>(kKnownCount) / known.count;
    known.count = kKnownCount;
  }
  set_samples(into, which, known);
}

void top_up_mean(double& mean, int& count, double more, int more_count) {
  if (count >= kKnownCount || more_count < 1) return;
  mean = mean_of(mean, count, more, more_count);
  count = std::min(kKnownCount, count + more_count);
}

/// Whether two samples may come from one population.
bool same_height_population(const HeightSamples& a, const HeightSamples& b) {
  const int freedom = a.count + b.count - 2;
  // A single sample has no spread and can't speak against the other.
  if (a.count < 2 || b.count < 2) return true;
  const double spread = (a.sum_sq - a.count * a.height + b.sum_sq - b.count * b.height) / freedom;
  const double variance = spread * (1.0 / a.count + 1.0 / b.count);
  if (variance <= 0) return false;
  // The fewer the samples, the more the means may differ: the bound is about 2.23 for 10 degrees
  // of freedom and nears 1.96 for many.
  const float bound = 2.45f / (static_cast<float>(freedom) - 0.78f) + 1.96f;
  return bound >= std::abs(a.height - b.height) / std::sqrt(variance);
}

}  // namespace

std::unique_ptr<TEXT_SIZE> clone_text_size(const TEXT_SIZE& size) {
  auto copy = std::make_unique<TEXT_SIZE>(size);
  // The copy must not pass for the size of the original's word.
  copy->word = nullptr;
  return copy;
}

void free_text_size_list(DLIST<TEXT_SIZE>& sizes) {
  while (TEXT_SIZE* size = sizes.pop_front()) delete size;
}

HeightSamples samples_of(const TEXT_SIZE& size, SizeHeight height) {
  if (height == SizeHeight::x) return {size.x_height, size.x_sum_sq, size.x_count};
  return {size.cap_height, size.cap_sum_sq, size.cap_count};
}

void set_samples(TEXT_SIZE& size, SizeHeight height, const HeightSamples& samples) {
  const bool is_x = height == SizeHeight::x;
  (is_x ? size.x_height : size.cap_height) = samples.height;
  (is_x ? size.x_sum_sq : size.cap_sum_sq) = samples.sum_sq;
  (is_x ? size.x_count : size.cap_count) = samples.count;
}

void merge_text_size(TEXT_SIZE& into, const TEXT_SIZE& from) {
  merge_height(into, from, SizeHeight::x);
  merge_height(into, from, SizeHeight::cap);
  // Runs after both heights are merged, since it shifts them against each other.
  spread_heights(into);
  merge_mean(into.descender, into.descender_count, from.descender, from.descender_count);
  merge_mean(into.kern, into.kern_count, from.kern, from.kern_count);
  // Just these flags pass over to the merged size.
  into.flags.set(from.flags &
                 (Flags(TextSizeFlag::x) | TextSizeFlag::c | TextSizeFlag::d | TextSizeFlag::small_capitals));
}

bool top_up_text_size(TEXT_SIZE& into, const TEXT_SIZE& from) {
  top_up_height(into, from, SizeHeight::x);
  top_up_height(into, from, SizeHeight::cap);
  top_up_mean(into.descender, into.descender_count, from.descender, from.descender_count);
  top_up_mean(into.kern, into.kern_count, from.kern, from.kern_count);
  spread_heights(into);
  // The ratio is checked again because spread_heights() leaves very small letters as they are.
  return text_size_is_known(into) && into.cap_height >= kLeastCapToX * into.x_height;
}

bool text_sizes_compatible(const TEXT_SIZE& a, const TEXT_SIZE& b) {
  return std::ranges::all_of(std::array{SizeHeight::x, SizeHeight::cap}, [&](SizeHeight height) {
    HeightSamples mine = samples_of(a, height);
    HeightSamples other = samples_of(b, height);
    // Without samples on one side nothing speaks against a match, so two sizes are compatible if
    // neither height contradicts.
    if (mine.count == 0 || other.count == 0) return true;
    // Tentative heights are compared too, with the size of their count.
    mine.count = std::abs(mine.count);
    other.count = std::abs(other.count);
    return same_height_population(mine, other);
  });
}

void measure_height_window(TEXT_SIZE& size, SizeHeight height, const HeightWindow& window) {
  const auto edge = [&](double factor) {
    const double value = factor * window.centre;
    // Both edges are cut off for small letters and rounded up for capitals. A centre of 25 with a
    // tolerance of 0.25 gives 18 to 31 for the former and 19 to 32 for the latter.
    return static_cast<int>(height == SizeHeight::x ? value : std::ceil(value));
  };
  // The window is clipped to the histogram's range; if nothing is left, the loop doesn't run.
  const int from = std::max(edge(1 - window.tolerance), window.heights->lowest());
  const int to = std::min(edge(1 + window.tolerance), window.heights->highest());
  int count = 0;
  double sum = 0;
  double sum_sq = 0;
  for (int value = from; value <= to; ++value) {
    int times = window.heights->count(value);
    // Known letters count on top of their share in the histogram of all heights. The weighted
    // histogram may be null, the other may not.
    if (window.weighted) times += kLetterWeight * window.weighted->count(value);
    count += times;
    sum += static_cast<double>(times) * value;
    sum_sq += static_cast<double>(times) * value * value;
  }
  // With no samples the centre stands in as the height, and the count of 0 tells that it wasn't
  // measured.
  set_samples(size, height, {count == 0 ? window.centre : sum / count, sum_sq, count});
}

bool text_size_has_heights(const TEXT_SIZE& size) {
  // The smallest count decides, so a single negative one is enough to fail.
  return std::min({size.x_count, size.cap_count, size.descender_count}) >= kKnownCount;
}

bool text_size_is_known(const TEXT_SIZE& size) { return text_size_has_heights(size) && size.kern_count >= kKnownCount; }

}  // namespace tevk
