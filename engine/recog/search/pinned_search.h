#pragma once
// Finds the characters that a known text has in the image, by the readings that are combined and scored already.
#include <string_view>

#include "engine/recog/search/word_span.h"

namespace tevk {

struct PinnedReading {
  bool found = false;
  bool regrouped = false;       // specks were taken out of the span's groups
  CHAR_GROUP* first = nullptr;  // the first group of the span, which may be a new one
};
/// Looks for a chain of results that read as the text. Where specks keep the results from being read, it takes them
/// out.
PinnedReading chop_span_to_text(const WordSpan& span, std::u16string_view text, int font_id);

/// Leaves the groups of a span only the outlines that their copies (`group_regroup_region`) hold; the others follow the
/// span as groups of their own. Answers the span's first group.
CHAR_GROUP* regroup_span_by_targets(const DLIST<CHAR_GROUP>& targets, const WordSpan& span);

}  // namespace tevk
