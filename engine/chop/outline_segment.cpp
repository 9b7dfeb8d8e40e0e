/*
 * No segments or outlines are made here, but segments that are handed over get deleted.
 */
#include "engine/chop/outline_segment.h"

#include "engine/model/chain_outline.h"

namespace tevk {

void add_outline_segment_pair(POLY_STEP&, const OutlineBreak&, const OutlineBreak&, SLIST<OUTLINE_SEGMENT>&,
                              SLIST<OUTLINE_SEGMENT>&) {}

void free_outline_segments(SLIST<OUTLINE_SEGMENT>& segments) {
  while (OUTLINE_SEGMENT* segment = segments.pop_front()) delete segment;
}

// Takes over both segments: callers must not touch them afterwards, and get null.
std::unique_ptr<POLY_STEP> connect_segments(OUTLINE_SEGMENT* a, OUTLINE_SEGMENT* b) {
  delete a;
  delete b;
  return nullptr;
}

void detach_outline_chops(POLY_STEP&) {}

}  // namespace tevk
