/*
 * Undoes enlargement by repeated pixels, also by factors that aren't whole. Runs of equal rows and
 * columns are measured, the usual length of the short runs gives the factor in that direction, and
 * one pixel is then copied from the middle of every stretch that stood for one. Both directions
 * must show repetition, or the scan is returned unchanged.
 */
#include "host/image/ink/repeated_pixels.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>
#include <vector>

namespace tevk {
namespace {

constexpr int kFewestRuns = 50;
/// Of the runs; others than repeated pixels hardly ever all have two or more.
constexpr double kSingle = 0.02;

/// Where runs of equal rows begin, and the end of the last one.
std::vector<int> row_runs(const CImage& image) {
  std::vector<int> starts = {0};
  for (int y = 1; y < image.y_size(); ++y) {
    if (std::memcmp(image.row(y), image.row(y - 1), image.bytes_per_line()) != 0) starts.push_back(y);
  }
  starts.push_back(image.y_size());
  return starts;
}

/// The same of columns.
std::vector<int> column_runs(const CImage& image) {
  const int bytes = image.bits_per_pixel() / 8;
  std::vector<uint8_t> changes(image.bytes_per_line());
  for (int y = 0; y < image.y_size(); ++y) {
    const uint8_t* row = image.row(y);
    // Gathers over all rows which bytes differ from the pixel to the left, so one differing row is
    // enough to part two columns.
    for (int i = bytes; i < image.bytes_per_line(); ++i) changes[i] |= row[i] ^ row[i - bytes];
  }
  std::vector<int> starts = {0};
  for (int x = 1; x < image.x_size(); ++x) {
    if (std::any_of(&changes[x * bytes], &changes[x * bytes] + bytes, [](uint8_t change) { return change != 0; }))
      starts.push_back(x);
  }
  starts.push_back(image.x_size());
  return starts;
}

/// How often each pixel stands in a row; 1 where they aren't repeated. Blank stretches make longer runs.
double repetition(const std::vector<int>& starts) {
  std::vector<int> lengths;
  // The first and last runs are left out: margins or a cut edge may give them any length.
  for (std::size_t i = 2; i + 1 < starts.size(); ++i) lengths.push_back(starts[i] - starts[i - 1]);
  if (std::ssize(lengths) < kFewestRuns) return 1;
  std::ranges::sort(lengths);
  // With 100 runs this is the third shortest, so two stray single ones are forgiven.
  const int least = lengths[static_cast<std::size_t>(kSingle * static_cast<double>(lengths.size()))];
  if (least < 2) return 1;
  int sum = 0, count = 0;
  for (const int length : lengths) {
    // A factor of 2.5 gives runs of 2 and 3, whose mean restores it; longer runs hold several
    // equal pixels and would raise it.
    if (length <= least + 1) sum += length, ++count;
  }
  return 2 * count > std::ssize(lengths) ? static_cast<double>(sum) / count : 1;
}

/// One place for each pixel that was repeated.
std::vector<int> own_pixels(const std::vector<int>& starts, double repetition) {
  std::vector<int> places;
  for (std::size_t i = 1; i < starts.size(); ++i) {
    const int length = starts[i] - starts[i - 1];
    // At a repetition of 2.5, a run of 5 from 10 holds two pixels, taken at 11 and 13.
    const int count = std::max(static_cast<int>(std::lround(length / repetition)), 1);
    for (int k = 0; k < count; ++k) places.push_back(starts[i - 1] + (2 * k + 1) * length / (2 * count));
  }
  return places;
}

}  // namespace

CImage without_repeated_pixels(CImage scan) {
  if (scan.bits_per_pixel() == 1) return scan;
  const std::vector<int> down = row_runs(scan);
  const double y_repetition = repetition(down);
  // An exact comparison will do, as 1 is returned as such. Columns are compared only once rows
  // have passed.
  if (y_repetition == 1) return scan;
  const std::vector<int> across = column_runs(scan);
  const double x_repetition = repetition(across);
  if (x_repetition == 1) return scan;
  const std::vector<int> columns = own_pixels(across, x_repetition), rows = own_pixels(down, y_repetition);
  CImage own(static_cast<int>(columns.size()), static_cast<int>(rows.size()), scan.bits_per_pixel(),
             static_cast<int>(std::lround(scan.x_resolution() / x_repetition)),
             static_cast<int>(std::lround(scan.y_resolution() / y_repetition)));
  // Pixels are copied as indices, which mean nothing without their palette.
  if (const Palette* palette = scan.palette()) own.SetPalette(*palette);
  const int bytes = scan.bits_per_pixel() / 8;
  for (int y = 0; y < own.y_size(); ++y) {
    uint8_t* to = own.row(y);
    for (const int x : columns) to = std::copy_n(scan.row(rows[y]) + x * bytes, bytes, to);
  }
  return own;
}

}  // namespace tevk
