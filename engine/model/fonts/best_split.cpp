// The best split of a sample of gaps into narrow and wide ones.
#include <algorithm>

#include "engine/model/fonts/font_statistics.h"

namespace tevk {
namespace {

// Keeps the divisor above zero when all values of a part are equal.
constexpr double kLeastSpread = 1;  // pixels
constexpr double kFewestValues = 3;

/// How far the two parts lie apart, in units of their spread.
double split_score(const SPLIT_SAMPLE& sample) {
  const STAT_1D& lower = sample.lower;
  const STAT_1D& upper = sample.upper;
  const double count = lower.count() + upper.count();
  if (count < kFewestValues) return 0;
  const double spread =
      upper.count() * std::max(kLeastSpread, upper.sd()) + lower.count() * std::max(kLeastSpread, lower.sd());
  // For 2, 2 below and 10, 10 above, both deviations are raised to 1, so the spread is 4 and the
  // score (10 - 2) * 4 / 4 = 8.
  return (upper.mean() - lower.mean()) * count / spread;
}

}  // namespace

void font_add_split_sample(FONT_RECORD& font, float value) {
  font.split_samples.append_at_end(new SPLIT_SAMPLE(value));
}

// Leaves the list sorted and returns one of its own samples, the last value of the narrow part, or
// null for an empty list. The pointer is good only until delete_split_list.
SPLIT_SAMPLE* split_find_best(DLIST<SPLIT_SAMPLE>& samples) {
  samples.sort(
      [](const SPLIT_SAMPLE* a, const SPLIT_SAMPLE* b) { return (a->value > b->value) - (a->value < b->value); });
  STAT_1D passed;
  for (SPLIT_SAMPLE* sample : samples) {
    passed.add(sample->value);
    sample->lower = passed;
  }
  passed = {};
  SPLIT_SAMPLE* best = nullptr;
  for (SPLIT_SAMPLE* sample = samples.back(); sample; sample = samples.previous_of(sample)) {
    // Set before the sample is added, so its own value counts only in the lower part.
    sample->upper = passed;
    passed.add(sample->value);
    sample->score = static_cast<float>(split_score(*sample));
    // The walk goes from wide to narrow, so of equal scores the widest value stays the best.
    if (!best || sample->score > best->score) best = sample;
  }
  return best;
}

void delete_split_list(DLIST<SPLIT_SAMPLE>& samples) {
  while (SPLIT_SAMPLE* sample = samples.pop_front()) delete sample;
}

}  // namespace tevk
