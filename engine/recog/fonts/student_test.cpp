/*
 * Tells by Student's t-test whether two samples share a mean, or whether a single value belongs to
 * a sample. Both tests measure a distance in units of spread and hold it against tables of
 * two-sided limits, indexed by degrees of freedom. The caller's least spread keeps small, very
 * even samples from making tiny differences look significant.
 */
#include "engine/recog/fonts/student_test.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace tevk {
namespace {

// Larger samples use the last entry, whose limits are slightly stricter than their own.
constexpr int kLargestFreedom = 25;
using CriticalValues = std::array<float, kLargestFreedom + 1>;

constexpr CriticalValues kT99 = {0,      63.657F, 9.925F, 5.841F, 4.604F, 4.032F, 3.707F, 3.499F, 3.355F,
                                 3.250F, 3.169F,  3.106F, 3.055F, 3.012F, 2.977F, 2.947F, 2.921F, 2.898F,
                                 2.878F, 2.861F,  2.845F, 2.831F, 2.819F, 2.807F, 2.797F, 2.787F};
constexpr CriticalValues kT95 = {0,      12.706F, 4.303F, 3.182F, 2.776F, 2.571F, 2.447F, 2.365F, 2.306F,
                                 2.262F, 2.228F,  2.201F, 2.179F, 2.160F, 2.145F, 2.131F, 2.120F, 2.110F,
                                 2.101F, 2.093F,  2.086F, 2.080F, 2.074F, 2.069F, 2.064F, 2.060F};
constexpr CriticalValues kT80 = {0,      3.078F, 1.886F, 1.638F, 1.533F, 1.476F, 1.440F, 1.415F, 1.397F,
                                 1.383F, 1.372F, 1.363F, 1.356F, 1.350F, 1.345F, 1.341F, 1.337F, 1.333F,
                                 1.330F, 1.328F, 1.325F, 1.323F, 1.321F, 1.319F, 1.318F, 1.316F};

float critical_value(const CriticalValues& values, int freedom) {
  return values[std::clamp(freedom, 0, kLargestFreedom)];
}

}  // namespace

float student_t99(int freedom) { return critical_value(kT99, freedom); }
float student_t95(int freedom) { return critical_value(kT95, freedom); }
float student_t80(int freedom) { return critical_value(kT80, freedom); }

double student_distance(const SampleSummary& a, const SampleSummary& b, float least_spread) {
  const auto squares = [least_spread](const SampleSummary& sample) {
    const double spread = std::max(sample.spread, least_spread);
    return spread * spread * (sample.count - 1);
  };
  // Pooled variance. Both counts must be positive and together exceed 2, or this divides by zero;
  // t_test_two_means checks that first.
  const double variance = (squares(a) + squares(b)) / (a.count + b.count - 2);
  const double error = std::max<double>(std::sqrt(variance * (1.0 / a.count + 1.0 / b.count)), least_spread);
  const double distance = static_cast<double>(a.mean) - b.mean;
  // The sign tells which mean is larger. The quarter applies only if the least spread is 0 and
  // neither sample varies.
  return error > 0 ? distance / error : distance * 0.25;
}

Sameness t_test_two_means(const SampleSummary& a, const SampleSummary& b, float least_spread) {
  const int freedom = a.count + b.count - 2;
  if (std::min({freedom, a.count, b.count}) < 1) return Sameness::undecided;
  // Means 6 and 8 with spread 1 and 5 values each have an error of 0.632 and lie 3.16 apart. With
  // 8 degrees of freedom that is between 1.397 and 3.355, so undecided; means 5.5 and 8 give 3.95
  // and are different.
  const double distance = std::abs(student_distance(a, b, least_spread));
  if (distance < student_t80(freedom)) return Sameness::same;
  return distance <= student_t99(freedom) ? Sameness::undecided : Sameness::different;
}

// Grades from 2 (fits well) down to -2 (surely outside); 0 is open, also for samples of fewer than
// two values. With 4 values of mean 20 and spread 1, 21 gives 2, 21.7 gives 1, 23 gives 0, 24
// gives -1 and 27 gives -2.
int t_test_value_in_sample(const SampleSummary& sample, float value, float least_spread) {
  const int freedom = sample.count - 1;
  if (freedom < 1) return 0;
  const double spread = std::max(sample.spread, least_spread);
  const double share = 1.0 / sample.count;
  const auto distance_for = [&](double factor) {
    const double unit = std::max<double>(factor * spread, least_spread);
    const double distance = std::abs(static_cast<double>(sample.mean) - value);
    return unit > 0 ? distance / unit : distance;
  };
  // A new value may stray further from the mean than one that helped to form it, hence the two
  // factors. Fitting is judged by the stricter distance, rejection by the milder one.
  const double as_new_value = distance_for(std::sqrt(1 + share));
  const double as_member = distance_for(std::sqrt(1 - share));
  if (as_member < student_t80(freedom)) return 2;
  if (as_new_value > student_t99(freedom)) return -2;
  if (as_member < student_t95(kLargestFreedom)) return 1;
  return as_new_value <= student_t95(freedom) ? 0 : -1;
}

}  // namespace tevk
