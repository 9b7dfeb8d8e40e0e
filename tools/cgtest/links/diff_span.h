#pragma once
// Pieces of two pages that are compared, and which of them belong together.
#include <cstdint>
#include <list>
#include <vector>

#include "tools/cgtest/reference/test_page.h"

namespace tevk {

class CHOP;
struct DIFF_SPAN;

/// In references: text that nobody could read.
constexpr char16_t kUnknownText = u'~';

/// Characters of a test page, from `start` up to `end`.
struct CharRange {
  int length() const { return end - start; }
  bool overlaps(const CharRange& other) const { return start < other.end && other.start < end; }
  bool holds(const CharRange& other) const { return start <= other.start && other.end <= end; }

  int start = 0;
  int end = 0;
};

/// From a span to one of the other page. That one has a link back.
struct DIFF_LINK {
  DIFF_SPAN* owner = nullptr;
  DIFF_SPAN* other = nullptr;
  // The parts that match
  CharRange owner_range;
  CharRange other_range;
  int weight = 0;
};

enum class MatchState : uint8_t {
  unmatched,
  excused,     // no error
  one_to_one,  // and still so when the pair is judged wrong
  correct,
  piece,         // one of several that match a single span
  whole,         // that single span
  misclustered,  // one of several that match several
};

/// A word, a line, a cell or a cut.
struct DIFF_SPAN {
  I2BOX box{};
  I2BOX matched_box{};  // around the spans that it is linked to
  CharRange range{};
  int number = 0;  // of a word's line, or of a line's block
  // Of a cell or a cut
  CHAR_RESULT* cell = nullptr;
  const CHOP* chop = nullptr;
  const POLY_REGN* region = nullptr;

  std::vector<DIFF_LINK> links{};
  MatchState state = MatchState::unmatched;
  int category = 0;  // the counter that it was counted by
};
/// Links point to spans, so these must keep their places.
using SpanList = std::list<DIFF_SPAN>;

struct PAGE_PAIR {
  TEST_PAGE* reference = nullptr;
  TEST_PAGE* result = nullptr;
  SpanList reference_spans;
  SpanList result_spans;
};

/// Notes in both spans that they belong together.
void link_spans(DIFF_SPAN& a, DIFF_SPAN& b);
/// Keeps the links by weight, the highest first, and only those that reach the limit; or the best one when none does.
void span_insert_link_ranked(DIFF_SPAN& span, const DIFF_LINK& link, int limit);

/// The links of the copy lead to its own spans.
PAGE_PAIR copy_spans(const PAGE_PAIR& pair);

}  // namespace tevk
