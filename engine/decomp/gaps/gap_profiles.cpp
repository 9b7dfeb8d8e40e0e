// Gaps lie where the profile of a region's text sinks.
#include "engine/decomp/gaps/gap_profiles.h"

#include <array>
#include <bit>
#include <optional>
#include <vector>

#include "engine/decomp/gaps/gap_bands.h"
#include "engine/decomp/gaps/gap_measures.h"
#include "engine/decomp/gaps/gap_search.h"
#include "engine/decomp/maps/cell_words.h"
#include "host/base/histogram.h"
#include "host/base/lanes.h"

namespace tevk {
namespace {

constexpr int kLargestSize = 127;
constexpr double kSizeQuantile = 0.025;  // the smallest print decides
constexpr double kMinLength = 0.5;       // of the box, times the valley depth
constexpr double kValleyDepth = 0.2;     // of the higher shoulder
constexpr double kValleyFloor = 0.05;    // of a shoulder's height above the lowest place

double typical_text_size(const GapSearch& search, const I2BOX& reach) {
  std::array<int, 256> counts{};
  for (int x = reach.left; x < reach.right; x += kWordCells) {
    const CellWords ink(search.field.ink, x, std::min(kWordCells, reach.right - x));
    for (int y = search.box.top; y < search.box.bottom; ++y) {
      const uint8_t* sizes = search.field.sizes.row(y) + x;
      for (uint64_t text = ink.at(y); text != 0; text &= text - 1) ++counts[sizes[std::countr_zero(text) / 8]];
    }
  }
  HISTOGRAM histogram(0, kLargestSize);
  for (int size = 1; size <= kLargestSize; ++size) {
    if (counts[size] > 0) histogram.add(size, counts[size]);
  }
  return histogram.total_count() > 0 ? histogram.fractile(kSizeQuantile) : kDefaultTextSize;
}

/// The rows that the profile is smoothed over.
int window_height(const GapSearch& search, double text_size) {
  const int width = static_cast<int>(least_gap_width(search.field.kind, text_size, search.box.width() / text_size));
  return std::max(2, search.field.kind == ClumpKind::row ? width / search.level : width);
}

/// The share of columns with ink in the window around each row. The last entry is there twice.
std::vector<float> smoothed_profile(const GapSearch& search, const I2BOX& reach, int window) {
  const int height = search.box.height();
  std::vector<int> covered(height);  // columns with ink in a window that ends at the row
  for (int x = reach.left; x < reach.right; x += kWordCells) {
    const CellWords ink(search.field.ink, x, std::min(kWordCells, reach.right - x));
    const Lanes most = all_lanes(window);
    Lanes rows_left{};  // for each column: how many windows more hold the last ink
    for (int row = 0; row < height; ++row) {
      const Lanes has_ink = lanes_of_bytes(ink.at(search.box.top + row)) > 0;
      rows_left += rows_left > 0;
      rows_left = has_ink ? most : rows_left;
      covered[row] += small_sum_of((rows_left > 0) & 1);
    }
  }
  std::vector<float> profile(height + 1);
  for (int row = window - 1; row < height; ++row) {
    profile[row - window / 2] = static_cast<float>(covered[row]) / static_cast<float>(reach.width());
  }
  const int first = (window - 1) / 2, end = height - window / 2;
  std::fill(profile.begin(), profile.begin() + first, profile[first]);
  std::fill(profile.begin() + end, profile.end(), profile[end - 1]);
  return profile;
}

bool starts_valley(const std::vector<float>& p, int i) {
  if (p[i - 1] > p[i]) return p[i + 1] >= p[i];
  return p[i - 1] == p[i] && p[i + 1] > p[i];
}

struct Valley {
  int left_peak;
  int right_peak;
  GapBand floor;
};

/// The valley around its lowest place; nothing when it isn't deep enough.
std::optional<Valley> valley_at(const std::vector<float>& p, int lowest, double depth) {
  const int end = static_cast<int>(p.size()) - 1;
  int left = lowest - 1, right = lowest + 1;
  while (left > 0 && p[left - 1] >= p[left]) --left;
  while (right < end && p[right + 1] >= p[right]) ++right;

  const float left_height = left >= 1 ? (p[left] + p[left - 1]) / 2 : p[left];
  const float right_height = right < end - 1 ? (p[right] + p[right + 1]) / 2 : p[right];
  const float height = std::max(left_height, right_height);
  if (height <= 0 || (height - p[lowest]) / height <= depth) return std::nullopt;

  GapBand floor{lowest, lowest};
  const double left_limit = p[lowest] + kValleyFloor * (p[left] - p[lowest]);
  const double right_limit = p[lowest] + kValleyFloor * (p[right] - p[lowest]);
  while (floor.first - 1 > left && p[floor.first - 1] < left_limit) --floor.first;
  while (floor.last + 1 < right && p[floor.last + 1] < right_limit) ++floor.last;
  return Valley{left, right, floor};
}

/// The rows that are white where the smoothed profile has its floor.
GapBand gap_rows(const Valley& valley, int window, bool whole_box) {
  GapBand band = valley.floor;
  if (whole_box) {
    band.first -= (window - 1) / 2;
    band.last += window / 2;
  } else if (band.height() >= 2 * window) {
    band.first += window / 2;
    band.last -= window / 2;
  }
  return {std::max(band.first, valley.left_peak + 1), std::min(band.last, valley.right_peak - 1)};
}

}  // namespace

void find_gaps(const GapSearch& search, const I2BOX& reach, DLIST<CLUMP>& gaps) {
  const I2BOX& box = search.box;
  if (box.width() <= 0 || reach.width() <= 0) return;
  const int window = window_height(search, typical_text_size(search, reach));
  if (2 * window > box.height()) return;
  if (search.field.kind == ClumpKind::column && window > box.width()) return;
  const int min_length = std::max(2, static_cast<int>(reach.width() * kMinLength * kValleyDepth) / search.level);
  if (min_length > box.width()) return;

  const std::vector<float> profile = smoothed_profile(search, reach, window);
  for (int row = 1; row < box.height(); ++row) {
    if (!starts_valley(profile, row)) continue;
    while (row + 1 < box.height() && profile[row] >= profile[row + 1]) ++row;
    const std::optional<Valley> valley = valley_at(profile, row, kValleyDepth / search.level);
    if (!valley) continue;
    const GapBand band = gap_rows(*valley, window, reach.contains(box));
    cut_band(search, {box.top + band.first, box.top + band.last}, {box.left, box.right}, min_length, gaps);
  }
}

}  // namespace tevk
