#pragma once
#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// Walks a reference word and a result word in step, until `visit` answers false for a character of each. Unknown text
/// of the reference is passed over, up to where both go on alike. Answers whether both words were walked to their ends.
template <class Visit>
bool walk_words(const PAGE_PAIR& pages, const CharRange& reference, const CharRange& result, Visit visit) {
  std::vector<TEST_CHAR>& wanted = pages.reference->chars;
  std::vector<TEST_CHAR>& read = pages.result->chars;
  int i = reference.start;
  int j = result.start;
  while (i < reference.end && j < result.end) {
    if (wanted[i].code != kUnknownText) {
      if (!visit(wanted[i++], read[j++])) return false;
      continue;
    }
    while (i < reference.end && wanted[i].code == kUnknownText) ++i;
    while (j < result.end && (i == reference.end || read[j].code != wanted[i].code)) ++j;
  }
  return i == reference.end && j == result.end;
}

}  // namespace tevk
