#pragma once
#include <algorithm>
#include <vector>

#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// Tells which span comes after which. The spans must stand in the order of the text.
class SpanOrder {
 public:
  explicit SpanOrder(SpanList& spans) {
    for (DIFF_SPAN& span : spans) spans_.push_back(&span);
  }

  int size() const { return static_cast<int>(spans_.size()); }
  int place_of(const DIFF_SPAN& span) const {
    const auto start_of = [](const DIFF_SPAN* other) { return other->range.start; };
    return static_cast<int>(std::ranges::lower_bound(spans_, span.range.start, {}, start_of) - spans_.begin());
  }
  /// The span that holds the character; null when it lies between two.
  DIFF_SPAN* around(int character) const {
    const auto end_of = [](const DIFF_SPAN* span) { return span->range.end; };
    const auto span = std::ranges::upper_bound(spans_, character, {}, end_of);
    return span != spans_.end() && (*span)->range.start <= character ? *span : nullptr;
  }
  /// Null past either end.
  DIFF_SPAN* at(int place) const { return place >= 0 && place < size() ? spans_[place] : nullptr; }
  DIFF_SPAN* after(const DIFF_SPAN& span) const { return at(place_of(span) + 1); }
  DIFF_SPAN* before(const DIFF_SPAN& span) const { return at(place_of(span) - 1); }

 private:
  std::vector<DIFF_SPAN*> spans_;
};

}  // namespace tevk
