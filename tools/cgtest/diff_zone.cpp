/*
 * Checks reading order by going through the reference spans in text order and watching where their
 * first links start in the result. A start before that of the previous linked span is an error,
 * marked on both sides. Spans without links are passed over.
 */
#include "tools/cgtest/diff_zone.h"

#include <tuple>

namespace tevk {
namespace {

void judge(DIFF_SPAN& span, MatchState state, int category) {
  span.state = state;
  span.category = category;
}

}  // namespace

DIFF_ZONE::DIFF_ZONE() : ERR_COUNT('z', kPlainCounters, {}) {}

void DIFF_ZONE::compare(const PAGE_PAIR& pair) {
  pair_ = copy_spans(pair);
  forget_errors();
  for (DIFF_SPAN& result : pair_.result_spans) judge(result, MatchState::unmatched, kCorrect);
  pair_.reference_spans.sort([](const DIFF_SPAN& a, const DIFF_SPAN& b) {
    return std::tuple(a.range.start, a.range.end) < std::tuple(b.range.start, b.range.end);
  });

  int previous_start = 0;
  for (DIFF_SPAN& reference : pair_.reference_spans) {
    --values_[kReferenceTotal];
    judge(reference, MatchState::unmatched, kCorrect);
    if (reference.links.empty()) continue;
    const int start = reference.links.front().other_range.start;
    // For starts 0, 10, 5, 7 only the 5 is wrong: it becomes the new mark, so a jump back is
    // counted once.
    if (previous_start <= start) {
      --values_[kCorrect];
      judge(reference, MatchState::correct, kCorrect);
    } else {
      ++values_[kMatchErrors];
      judge(reference, MatchState::one_to_one, kMatchErrors);
      reference_errors_.push_back(&reference);
      for (const DIFF_LINK& link : reference.links) {
        judge(*link.other, MatchState::one_to_one, kMatchErrors);
        // A result span linked to several misplaced reference spans is listed once for each.
        result_errors_.push_back(link.other);
      }
    }
    previous_start = start;
  }
}

}  // namespace tevk
