/*
 * Collects the horizontal lines of a page and sorts them by the height of their middle. The
 * constructor does this once, and the binary search in find_nearest depends on that order. A
 * lookup then walks through the lines near the segment and compares heights where both overlap.
 */
#include "engine/lines/letters/line_index.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>

#include "host/base/numbers.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Twice the height of the segment's middle.
int height_sum(const Segment& s) { return s.y1 + s.y2; }

int height_at(const Segment& s, int x) {
  return round_half_away(s.y1 + static_cast<double>(s.y2 - s.y1) * (x - s.x1) / (s.x2 - s.x1));
}

}  // namespace

LineIndex::LineIndex(const CPage& page) {
  for (int i = 0; i < page.LineCount(); ++i) {
    const RLINE& line = page.Line(i);
    if (!line.is_horizontal() || line.is_vertical()) continue;
    const int apart = line.style == PageLineStyle::Double ? line.width / 2 : 0;
    entries_.push_back({{line.x1, line.y1 - apart, line.x2, line.y2 - apart}, i});
    if (line.style == PageLineStyle::Double) {
      entries_.push_back({{line.x1, line.y1 + apart, line.x2, line.y2 + apart}, i});
    }
  }
  std::ranges::stable_sort(entries_, {}, [](const Entry& e) { return std::tuple(height_sum(e), e.x1 + e.x2); });
}

std::optional<int> LineIndex::find_nearest(const Segment& key) const {
  constexpr int kWindow = 50, kLargestDeviation = 10;  // pixels
  const Entry* nearest = nullptr;
  int deviation = kLargestDeviation;
  const int lowest = (height_sum(key) / 2 - kWindow) * 2;
  for (auto e = std::ranges::lower_bound(entries_, lowest, {}, height_sum); e != entries_.end(); ++e) {
    if (height_sum(*e) > height_sum(key) + kWindow) break;
    const int left = std::max(key.x1, e->x1), right = std::min(key.x2, e->x2);
    // Whatever passes has x1 < x2 in both segments, so height_at does not divide by zero.
    if (left >= right) continue;
    const int middle = (left + right) / 2;
    const int away = std::abs(height_at(*e, middle) - height_at(key, middle));
    // Starting from 10, a line exactly 10 away is refused; of equally near ones the first in order
    // stays.
    if (away >= deviation) continue;
    deviation = away;
    nearest = &*e;
  }
  return nearest ? std::optional(nearest->line) : std::nullopt;
}

}  // namespace tevk
