#include "tools/cgtest/links/match_widening.h"

#include <algorithm>
#include <optional>
#include <tuple>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"

namespace tevk {
namespace {

/// One of the two pages, with what matches say of it.
struct MatchSide {
  const TEST_PAGE& page;
  CharRange DIFF_LINK::*range;
  bool is_result;
};

/// How wide the gap is that a character stands for, or that follows it; none where the reference doesn't tell.
std::optional<int> gap_at(const MatchSide& side, int i) {
  const auto& chars = side.page.chars;
  const I2BOX& box = chars[i].box;
  if (const CHAR_RESULT* result = chars[i].result) {
    if (is_space(*result)) return result->box.width();
    return result->end_group ? result->end_group->box.left - result->box.right : 0;
  }
  if (!side.is_result) return std::nullopt;
  const int left = is_separator(chars[i].code) && i > 0 ? chars[i - 1].box.right : box.right;
  return i + 1 < static_cast<int>(chars.size()) ? chars[i + 1].box.left - left : 0;
}

/// Whether the character is a gap itself, so that it belongs to neither side of it.
bool is_gap(const MatchSide& side, int i) {
  const TEST_CHAR& character = side.page.chars[i];
  if (character.result) return is_space(*character.result);
  return !side.is_result || is_separator(character.code);
}

/// Parts what lies between two matches at its widest gap.
void share_between(const MatchSide& side, CharRange& match, CharRange& next) {
  if (next.start - match.end <= 1) return;
  int split = match.end;
  std::optional<int> widest;
  for (int i = match.end; i < next.start; ++i) {
    const std::optional<int> width = gap_at(side, i);
    if (!width || (widest && *width <= *widest)) continue;
    widest = width;
    split = i;
  }
  match.end = is_gap(side, split) ? split : split + 1;
  next.start = split + 1;
}

void widen_on(const MatchSide& side, const SpanList& lines, std::vector<DIFF_LINK>& matches) {
  std::ranges::stable_sort(matches, {}, [&side](const DIFF_LINK& match) {
    const CharRange& range = match.*side.range;
    return std::tuple(range.start, range.end, -match.weight);
  });
  auto match = matches.begin();
  for (const DIFF_SPAN& line : lines) {
    CharRange* before = nullptr;
    for (; match != matches.end() && ((*match).*side.range).start < line.range.end; ++match) {
      CharRange& range = (*match).*side.range;
      if (before) {
        share_between(side, *before, range);
      } else {
        range.start = line.range.start;
      }
      before = &range;
    }
    if (before) before->end = line.range.end;
  }
}

}  // namespace

void widen_matches(const PAGE_PAIR& lines, std::vector<DIFF_LINK>& matches) {
  widen_on({*lines.result, &DIFF_LINK::other_range, true}, lines.result_spans, matches);
  widen_on({*lines.reference, &DIFF_LINK::owner_range, false}, lines.reference_spans, matches);
}

}  // namespace tevk
