#pragma once
// Student's t tests on summaries of samples. A spread below the least one counts as that.
#include "engine/model/fonts/font_record.h"

namespace tevk {

/// Critical values of the two-sided test, for 1 to 25 degrees of freedom; more count as 25.
float student_t99(int freedom);
float student_t95(int freedom);
float student_t80(int freedom);

enum class Sameness { different = -1, undecided = 0, same = 1 };

/// Whether two samples have one mean.
Sameness t_test_two_means(const SampleSummary& a, const SampleSummary& b, float least_spread);
/// The distance of two means in units of their pooled error; none for single values.
double student_distance(const SampleSummary& a, const SampleSummary& b, float least_spread);
/// From 2, surely of the sample, to -2, surely not.
int t_test_value_in_sample(const SampleSummary& sample, float value, float least_spread);

}  // namespace tevk
