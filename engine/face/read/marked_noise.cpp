/*
 * Deletes runs of letters marked as noise, going from the end of the text down to `first`, so that
 * the indices still to be visited hold. When a run has a gap on both sides, the two are merged
 * first, and the words around it stay parted by one.
 */
#include "engine/face/read/marked_noise.h"

#include <algorithm>

namespace tevk {
namespace {

bool is_noise(const LETTER& letter) { return !letter.is_space() && letter.marks.has(LetterMark::Noisy); }

/// The gap before a word that goes becomes the one behind it. A line end on either side stays one.
void join_gaps(LETTER& before, const LETTER& behind) {
  const bool is_line_end = before.is_line_end() || behind.is_line_end();
  before.ends = before.ends | behind.ends;
  before.space_count = is_line_end ? 0 : behind.space_count;
  // The merged space spans from the start of the first gap to the end of the second, over the room
  // of the deleted word.
  before.width = static_cast<uint16_t>(is_line_end ? 0 : std::max(behind.right() - before.left, 1));
  before.style.set(LetterStyle::Underlined, !is_line_end && behind.style.has(LetterStyle::Underlined));
}

}  // namespace

void drop_marked_noise(CLetterCont& letters, int first) {
  for (int end = letters.size(); end > first; --end) {
    const std::span<LETTER> text = letters.GetText();
    if (!is_noise(text[end - 1])) continue;
    int begin = end - 1;
    while (begin > first && is_noise(text[begin - 1])) --begin;
    const bool has_gap_before = begin > 0 && text[begin - 1].is_space();
    const bool has_gap_behind = end < letters.size() && text[end].is_space();
    if (has_gap_before && has_gap_behind) join_gaps(text[begin - 1], text[end]);
    // At the start of the text the gap behind goes as well, as it has nothing left to part.
    const bool takes_gap = has_gap_behind && (has_gap_before || begin == 0);
    letters.DeleteLetters(begin, end - begin + takes_gap);
    end = begin + 1;
  }
}

}  // namespace tevk
