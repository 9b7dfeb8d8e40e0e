#include "engine/blocking/baselines/piece_joining.h"

#include <algorithm>
#include <utility>

#include "engine/blocking/baselines/broken_pieces.h"
#include "engine/blocking/member_order.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD joins_stacked_pieces{1};

// In typical heights of the region's members
constexpr double kMostGap = 0.4;      // between pieces above each other
constexpr double kMostOverlap = 1.5;  // of their heights
constexpr double kShortPiece = 0.6;

constexpr double kSlender = 2.0;  // height of a stem to its width

/// Joins to each member those that follow, as long as the test holds; then those from the second one behind it on, but
/// never the last one. `joined` sees what comes out.
template <class Test, class Joined>
void join_members(BK_LINE& line, CLASSIFIER_SLOT* slot, const Test& belong_together, const Joined& joined) {
  const DLIST<CHAR_GROUP>& members = line.members;
  for (CHAR_GROUP* group = members.front(); group; group = members.next_of(group)) {
    const auto join = [&](CHAR_GROUP* piece, bool group_stays) {
      if (!belong_together(*group, *piece)) return false;
      CHAR_GROUP* both =
          line_absorb_piece(line, {.group = group, .piece = piece, .group_stays = group_stays, .slot = slot});
      if (!both) return false;
      group = both;
      joined(*group);
      return true;
    };
    CHAR_GROUP* piece = members.next_of(group);
    while (piece && join(piece, false)) piece = members.next_of(group);

    piece = piece ? members.next_of(piece) : nullptr;
    while (piece && piece != members.back()) {
      CHAR_GROUP* after = members.next_of(piece);
      if (!join(piece, true)) break;
      piece = after;
    }
  }
}

/// Whether a piece overlaps a group by half the width of either, and nothing around it by more.
bool lies_over(const BK_LINE& line, const CHAR_GROUP& group, const CHAR_GROUP& piece, int typical_height) {
  const int gap = static_cast<int>(dblmuldbl(kMostGap, typical_height));
  const int overlap = static_cast<int>(dblmuldbl(kMostOverlap, typical_height));
  if (piece.box.left >= group.box.right || !groups_may_join(group, piece, gap, overlap)) return false;
  const int common = 2 * group.box.h_overlap(piece.box);
  if (common < std::min(group.box.width(), piece.box.width())) return false;
  const CHAR_GROUP* end = line.members.next_of(&piece);
  if (end) end = line.members.next_of(end);
  for (const CHAR_GROUP* other = line.members.next_of(&group); other != end; other = line.members.next_of(other)) {
    if (other != &piece && 2 * other->box.h_overlap(piece.box) > common) return false;
  }
  return true;
}

/// Whether one of them is a stem, and the other one a short piece above or below it.
bool are_stacked(const BK_LINE& line, const CHAR_GROUP& group, const CHAR_GROUP& piece, int typical_height) {
  const auto is_short = [&](const CHAR_GROUP& part) {
    return part.box.height() < dblmuldbl(kShortPiece, typical_height);
  };
  if (is_short(group) == is_short(piece)) return false;
  const int common = group_skewed_overlap(group, piece);
  if (common < 1 || 2 * common < std::min(group_skewed_width(group), group_skewed_width(piece))) return false;
  const bool group_is_stem = group.box.height() >= piece.box.height();
  const CHAR_GROUP& stem = group_is_stem ? group : piece;
  const CHAR_GROUP& other = group_is_stem ? piece : group;
  return stem.box.height() > dblmuldbl(kSlender, stem.box.width()) && piece_overlaps(stem, other) &&
         piece_may_join_line(line, stem, other, typical_height) && piece_touches(line, stem, other, typical_height);
}

void join_stacked_pieces(BK_LINE& line, int typical_height, CLASSIFIER_SLOT* slot) {
  line.members.sort(compare_group_ptrs);
  line.infos.sort(compare_info_groups);
  join_members(
      line, slot,
      [&](const CHAR_GROUP& group, const CHAR_GROUP& piece) { return are_stacked(line, group, piece, typical_height); },
      [](CHAR_GROUP& stem) { stem.flags.set(GroupFlag::stacked); });
  line.members.sort(compare_groups);
  line.infos.sort(compare_infos);
}

}  // namespace

void join_overlapping_members(BK_LINE& line, int typical_height, CLASSIFIER_SLOT* slot) {
  if (joins_stacked_pieces) join_stacked_pieces(line, typical_height, slot);
  join_members(
      line, slot,
      [&](const CHAR_GROUP& group, const CHAR_GROUP& piece) { return lies_over(line, group, piece, typical_height); },
      [](CHAR_GROUP&) {});
}

}  // namespace tevk
