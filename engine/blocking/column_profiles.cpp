// What stands in each column of a text line: by it the cells of fixed-pitch print are found.
#include <algorithm>
#include <climits>

#include "engine/blocking/line_ops.h"
#include "engine/blocking/member_letter.h"
#include "engine/chop/vector/vector_chopper.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/log.h"

namespace tevk {
namespace {

// At 300 dots per inch this gives 3 pixels: a speck of 2 by 2 is left out, a dash of 2 by 3 still
// counts.
constexpr int kLeastInkPart = 100;  // of an inch: lower and narrower specks don't count
constexpr int kWideLetterWidth = 4;

// Stops at the largest 16-bit value. A sum that wrapped round would turn negative, and in the edge
// profile negative values stand for gaps.
void add(int16_t& column, int value) { column = static_cast<int16_t>(std::min(column + value, SHRT_MAX)); }

// Ink fills the columns from left up to, but not including, right, while an edge is also set at
// right itself. The member must lie within the line, as the columns are used as indexes without a
// test.
void add_member(BK_LINE& line, const CHAR_GROUP& member) {
  const I2BOX& box = member.box;
  const int left = box.left - line.left;
  const int right = box.right - line.left;
  for (int x = left; x < right; ++x) add(line.ink_profile[x], box.height());

  std::vector<int16_t>& edges = line.edge_profile;
  add(edges[left], box.height());
  add(edges[right], box.height());
  // The legs of these letters look like letters of their own.
  constexpr std::u16string_view kLegged = u"mwMW";
  if (box.width() > kWideLetterWidth && kLegged.find(first_code(member)) != kLegged.npos) {
    // The columns just inside both edges get the left edge's sum and twice the height on top. With
    // a height of 20 and no neighbours, the outer columns hold 20 and the inner ones 60.
    edges[left + 1] = edges[right - 1] = edges[left];
    add(edges[left + 1], 2 * box.height());
    add(edges[right - 1], 2 * box.height());
  }
}

/// Gives the columns of each gap the negative mean of the edges beside it.
void mark_gaps(const std::vector<int16_t>& ink, std::vector<int16_t>& edges) {
  const std::size_t count = ink.size();
  int before = 0;
  std::size_t x = 0;
  while (x < count) {
    if (ink[x] > 0) {
      // Remembers the last positive edge under ink, so a gap is weighed by the member before it
      // even when that began many columns earlier.
      if (edges[x] > 0) before = edges[x];
      ++x;
      continue;
    }
    std::size_t end = x;
    while (end < count && ink[end] == 0) ++end;
    const int behind = end < count ? edges[end] : 0;
    for (; x < end; ++x) {
      // Only empty columns are filled, because the right edge of the member before stands in the
      // first column of the gap. With 20 before and 31 behind, the others get -26. At either end
      // of the line the missing side counts as 0.
      if (edges[x] == 0) edges[x] = static_cast<int16_t>(-((behind + 1 + before) / 2));
    }
  }
}

/// The columns that a cut runs through, from its first chop over all crossings.
struct CutSpan {
  explicit CutSpan(const CHOP& first) : from(first.point.x), to(first.point.x) {
    // The limit ends the walk even if the links lead back to a chop already seen.
    constexpr int kMostCrossings = 100;
    const CHOP* chop = &first;
    for (int i = 0; chop && i < kMostCrossings; ++i) {
      join(*chop);
      if (!chop->partner) break;
      join(*chop->partner);
      chop = chop->partner->next;
    }
  }
  void join(const CHOP& chop) {
    from = std::min<int>(from, chop.point.x);
    to = std::max<int>(to, chop.point.x);
  }
  int from;
  int to;
};

// The span is widened by the margin and clamped to the profile, so an empty profile marks nothing.
// Where cuts overlap, a column keeps the largest value.
void mark_cut(BK_LINE& line, const CHOP& chop) {
  const CutSpan cut(chop);
  const int last = static_cast<int>(line.chop_profile.size()) - 1;
  const int from = std::max(0, cut.from - line.left - kChopMargin);
  const int to = std::min(last, cut.to - line.left + kChopMargin);
  for (int x = from; x <= to; ++x) {
    ChopColumn& column = line.chop_profile[x];
    column.is_marked = true;
    column.value = std::max(column.value, chop.value);
  }
}

}  // namespace

void line_build_profiles(BK_LINE& line, int resolution) {
  // One column more than the width, since a member that ends at the line's right marks its edge
  // there.
  const std::size_t columns = std::max(0, line.right - line.left + 1);
  const int least = resolution / kLeastInkPart;
  line.ink_profile.assign(columns, 0);
  line.edge_profile.assign(columns, 0);
  for (const CHAR_GROUP* member : line.members) {
    const I2BOX& box = member->box;
    if (member->flags.has(GroupFlag::row_repeat)) continue;
    if (box.left < line.left || box.right > line.right) {
      log_text(LogModule::core, 1, "ccblock", __LINE__, "A member at x %d lies outside of its line.", box.left);
    } else if (box.height() >= least || box.width() >= least) {
      add_member(line, *member);
    }
  }
  // Gaps can be told only after all members have left their ink. The old chop marks are dropped
  // because they belonged to the former columns.
  mark_gaps(line.ink_profile, line.edge_profile);
  line.chop_profile.clear();
}

// The marks take their length from the ink profile, so line_build_profiles has to run first. Chops
// that were put off are placed before the outlines' lists are read, or their cuts would be missed.
void line_mark_chops(BK_LINE& line) {
  line.chop_profile.assign(line.ink_profile.size(), {});
  for (CHAR_GROUP* member : line.members) {
    place_pending_chops(*member);
    for (const POLY_STEP* outline : member->outlines) {
      for (const CHOP* chop : outline->chop_list()) {
        if (chop->side < 0 && !chop->next) mark_cut(line, *chop);
      }
    }
  }
}

}  // namespace tevk
