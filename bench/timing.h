#pragma once
// What the benches share.
#include <algorithm>
#include <chrono>
#include <vector>

template <class Work>
double milliseconds(Work work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

inline double median(std::vector<double> values) {
  const auto middle = values.begin() + values.size() / 2;
  std::ranges::nth_element(values, middle);
  return *middle;
}

/// Whatever else the machine does only adds to a time.
inline double least(const std::vector<double>& times) { return *std::ranges::min_element(times); }
