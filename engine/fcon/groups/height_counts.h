#pragma once
// How often each height occurs.
#include <algorithm>
#include <array>

#include "engine/fcon/groups/count_centre.h"
#include "engine/fcon/records.h"

namespace tevk {

/// Heights are halved until the highest letter has less than 64.
inline int halved(int length, int times) { return times == 0 ? length : (length + (1 << (times - 1))) >> times; }
inline int halvings_for(int tallest) {
  int times = 0;
  while (halved(tallest, times) >= 64) ++times;
  return times;
}

struct HEIGHT_COUNTS {
  void add(int height, int weight = 1) {
    counts[height] += weight;
    total += weight;
  }
  void add(const HEIGHT_COUNTS& others) {
    for (std::size_t i = 0; i < counts.size(); ++i) counts[i] += others.counts[i];
    total += others.total;
  }
  int centre() const { return total < 3 ? hist_mean_index(counts) : hist_balance_index(counts); }

  std::array<int, 64> counts{};
  int total = 0;
};

/// Whether their height isn't that of ascenders.
inline bool has_capitals(const FONT_GROUP& font) { return font.capitals >= 3; }

/// Whether capitals may be as high as that above small letters.
inline bool heights_fit(int cap_height, int x_height) {
  return cap_height >= x_height * 5 / 4 && cap_height <= x_height * 7 / 4;
}

}  // namespace tevk
