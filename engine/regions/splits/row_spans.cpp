/*
 * Keeps the spans in order and without gaps: the list is first stretched to hold the new rows,
 * then cut at both their ends, so that each span lies wholly inside or outside them and can be
 * widened as one.
 */
#include "engine/regions/splits/row_spans.h"

#include <algorithm>

namespace tevk {

void RowSpans::cover(int top, int bottom, int x) {
  if (spans_.empty()) spans_.push_back({x, top, x, bottom});
  const int first = spans_.front().top, end = spans_.back().bottom;
  if (top < first) spans_.insert(spans_.begin(), {x, top, x, first});
  if (bottom > end) spans_.push_back({x, end, x, bottom});
}

void RowSpans::cut_at(int y) {
  const auto span = std::ranges::find_if(spans_, [y](const RowSpan& s) { return s.top < y && y < s.bottom; });
  if (span == spans_.end()) return;
  RowSpan upper = *span;
  upper.bottom = span->top = y;
  spans_.insert(span, upper);
}

bool RowSpans::add(int y1, int y2, int x, Side side) {
  const int top = std::min(y1, y2), bottom = std::max(y1, y2);
  if (top == bottom) return true;
  cover(top, bottom, x);
  // With one span over rows 0 to 10, adding rows 4 to 20 leads to spans 0 to 4, 4 to 10 and 10 to
  // 20, of which the last two are widened.
  cut_at(top);
  cut_at(bottom);
  for (auto span = spans_.begin(); span != spans_.end() && span->top < bottom; ++span) {
    if (span->bottom <= top) continue;
    if (x < span->left && side == Side::right) {
      // Spans further up keep what this call has widened.
      spans_.erase(span, spans_.end());
      return false;
    }
    span->left = std::min(span->left, x);
    span->right = std::max(span->right, x);
  }
  return true;
}

}  // namespace tevk
