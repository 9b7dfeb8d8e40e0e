#include "engine/fcon/bold/density_cut.h"

#include <algorithm>
#include <optional>

namespace tevk {
namespace {

/// Densities that are searched from below or, with a step of -1, from above.
struct Search {
  const HISTOGRAM& letters;
  int step;

  bool is_inside(int density) const { return density >= letters.lowest() && density <= letters.highest(); }
  /// The next density that some letter has; one outside when there is none.
  int next(int density) const {
    do density += step;
    while (is_inside(density) && letters.count(density) == 0);
    return density;
  }
  bool is_alone(int density) const { return letters.count(density) == 1 && std::abs(next(density) - density) > 3; }
  /// A higher place close behind the first peak counts for more.
  int first_peak(int density) const {
    while (letters.count(density + step) >= letters.count(density) && is_inside(density + step)) density += step;
    for (int i = 1; i <= 4; ++i)
      if (letters.count(density + i * step) > letters.count(density)) return density + i * step;
    return density;
  }
};

/// The first of the highest or lowest counts from one density to another, ends included.
template <class Better>
int best_of(const HISTOGRAM& letters, int from, int to, Better is_better) {
  const int step = from <= to ? 1 : -1;
  int best = from;
  for (int i = from; i != to + step; i += step)
    if (is_better(letters.count(i), letters.count(best))) best = i;
  return best;
}

/// Where two peaks part that hold most letters; without a gap, they may tell as much.
struct PeakCut {
  int position;
  int width;
};
std::optional<PeakCut> cut_between_peaks(const HISTOGRAM& letters, int first, int last) {
  constexpr int kLeastDark = 40;
  const int total = letters.range_count(first, last);
  if (total < 40) return {};
  const auto hold_most = [&](int a, int b) {
    return letters.range_count(a - 3, a + 3) + letters.range_count(b - 3, b + 3) > total * 3 / 4;
  };
  const auto can_part_at = [&](int density) {
    return density >= kLeastDark && letters.range_count(first, density) > total / 5;
  };
  const int left = Search{letters, 1}.first_peak(first);
  const int right = Search{letters, -1}.first_peak(last);
  if (right - left >= 8 && hold_most(left, right)) {
    const int valley = best_of(letters, left, right - 1, std::less());
    if (letters.count(valley) <= 1 && can_part_at(valley)) return PeakCut{valley, right - left};
  }
  if (total <= 150 || right - left < 16 || left >= 50 || right <= 50) return {};
  const int middle = (first + last) / 2;
  const int light = best_of(letters, first, middle, std::greater());
  const int dark = best_of(letters, last, middle + 1, std::greater());
  if (dark - light < 7 || !hold_most(light, dark)) return {};
  int empty = dark;
  while (empty > middle && letters.count(empty) > 0) --empty;
  if (empty == middle || !can_part_at(empty)) return {};
  return PeakCut{empty, dark - light};
}

}  // namespace

DENSITY_CUT fcon_density_cut(const HISTOGRAM& letters, int least_gap, bool is_capital) {
  // Beyond these, a single letter says nothing of the others.
  constexpr int kFaint = 30;
  constexpr int kBlack = 60;
  const Search upwards{letters, 1};
  const Search downwards{letters, -1};
  int first = upwards.next(letters.lowest() - 1);
  int last = downwards.next(letters.highest() + 1);
  if (first < kFaint && upwards.is_alone(first)) first = upwards.next(first);
  if (last > kBlack && downwards.is_alone(last)) last = downwards.next(last);
  if (first > last) return {.low = letters.lowest(), .high = letters.highest() + 1};

  DENSITY_CUT cut{.low = first, .high = last};
  for (int density = first; density < last;) {
    const int next = upwards.next(density);
    if (next - density >= cut.gap) {
      cut.gap = next - density;
      cut.position = next - 1;
    }
    density = next;
  }
  const int total = letters.range_count(first, last);
  const int light = letters.range_count(first, cut.position);
  if (cut.gap >= least_gap && (light > total / 5 || (is_capital && light >= total / 6 && cut.gap >= 7))) {
    cut.separates = true;
  } else if (const auto between_peaks = cut_between_peaks(letters, first, last)) {
    cut.position = between_peaks->position;
    cut.gap = between_peaks->width;
    cut.separates = true;
  }
  return cut;
}

}  // namespace tevk
