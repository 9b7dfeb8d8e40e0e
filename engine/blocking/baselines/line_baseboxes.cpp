/*
 * Rebuilds the infos of a line from its member groups. The old infos are freed, then misfits move
 * from `members` to `set_aside`; if that leaves no member, tall ones come back. What remains is
 * joined where it is pieces of one character, and only then does each member yield one info,
 * several or none. One typical height, raised to the line's own x-height where that is larger,
 * scales the thresholds of all these steps.
 */
#include "engine/blocking/baselines/line_baseboxes.h"

#include <algorithm>
#include <cstdlib>

#include "engine/blocking/baselines/piece_joining.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/line_ops.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"
#include "host/image/image.h"
#include "host/text/languages.h"

namespace tevk {
namespace {

// In typical heights of the region's members
constexpr double kTall = 3.5;
constexpr double kFlat = 0.1;
constexpr double kLow = 0.4;
constexpr double kWide = 1.5;  // also in heights of the member itself

constexpr double kColumnWidth = 0.75;  // of a character in a wide member, in heights
constexpr int kMostInches = 2;         // height of a lone member

/// Whether a wide member has others above or below it that are no mere dots.
bool is_stacked(const CHAR_GROUP& group, const BK_LINE& line, int typical_height) {
  if (group.box.width() <= dblmuldbl(kWide, typical_height)) return false;
  for (const CHAR_GROUP* other : line.members) {
    const int common = group.box.h_overlap(other->box);
    // Half of the narrower box is enough, so a short piece above a wide member counts as well as
    // the reverse. The height test below then drops the low ones: at a typical height of 20 the
    // other one must be higher than 8.
    const bool overlaps = common > 0 && 2 * common >= std::min(group.box.width(), other->box.width());
    if (other != &group && overlaps && other->box.height() > dblmuldbl(kLow, typical_height)) return true;
  }
  return false;
}

/// A dash before an item of a list is a line of its own, however thin it is.
bool begins_item(const CHAR_GROUP& group, const BK_LINE& line, const BlockingPage& page, int typical_height) {
  constexpr int kReach = 4;  // heights
  constexpr std::size_t kFewestLetters = 2;
  if (line.members.size() != 1 || group.box.width() < 3 * group.box.height()) return false;
  for (const POLY_REGN* region : page.text_regions) {
    // The region must share rows with the dash and reach further right; one that ends before the
    // dash can't hold its item.
    if (region->box.v_overlap(group.box) <= 0 || region->box.right <= group.box.right) continue;
    for (const TEXT_LINE* other : region->text_lines) {
      const DLIST<CHAR_GROUP>& letters = bk_line_of(*other)->members;
      if (letters.size() < kFewestLetters) continue;
      const I2BOX& first = letters.front()->box;
      // `height` is the row of the dash's middle here, not an extent: it has to pass through the
      // first letter. At a typical height of 20 the gap may be 1 to 79 pixels.
      const int gap = first.left - group.box.right, height = group.box.centre().y;
      if (gap > 0 && gap < kReach * typical_height && first.top < height && height < first.bottom) return true;
    }
  }
  return false;
}

/// Whether a flat group lies right on a letter, as the macron of a capital does.
bool is_macron(const CHAR_GROUP& group, const BK_LINE& line) {
  if (!ChrLanguagesHave(u'ū', enabled_languages())) return false;
  for (const CHAR_GROUP* letter : line.members) {
    const I2BOX& box = letter->box;
    // The bottom of the flat group must be within a fifth of the letter's height of the letter's
    // top, in either direction: 7 pixels for a letter 40 high, but not 8. Its middle must also lie
    // over the letter.
    if (5 * std::abs(box.top - group.box.bottom) < box.height() && box.contains({group.box.centre().x, box.top}))
      return true;
  }
  return false;
}

// At a typical height of 20, members higher than 70 or no higher than about 2 are moved, as are
// the stacked ones. The tests look at the list while it shrinks, so a member already moved no
// longer counts as a neighbour of those after it.
void set_misfits_aside(BK_LINE& line, const BlockingPage& page, int typical_height) {
  for (CHAR_GROUP* group = line.members.front(); group;) {
    // Fetched before the group may change lists, as its links then belong to `set_aside`.
    CHAR_GROUP* next = line.members.next_of(group);
    const int height = group->box.height();
    const bool is_flat = height <= dblmuldbl(kFlat, typical_height);
    if (height > dblmuldbl(kTall, typical_height) ||
        (is_flat && !begins_item(*group, line, page, typical_height) && !is_macron(*group, line)) ||
        is_stacked(*group, line, typical_height)) {
      line_remove_component(line, group);
      line.set_aside.append_at_end(group);
    }
    group = next;
  }
}

/// A line of nothing but large letters.
void take_tall_back(BK_LINE& line, int typical_height, int resolution) {
  for (CHAR_GROUP* group = line.set_aside.front(); group;) {
    CHAR_GROUP* next = line.set_aside.next_of(group);
    const int height = group->box.height();
    // Flat and stacked groups stay aside. At a typical height of 20 and 300 pixels per inch,
    // heights from 71 to 599 return.
    if (height > dblmuldbl(kTall, typical_height) && height < kMostInches * resolution) {
      line.set_aside.remove(group);
      line_add_component(line, group);
    }
    group = next;
  }
}

/// One info for each character that a member of this width may hold. Answers their planned number.
int add_column_pieces(BK_LINE& line, CHAR_GROUP& group, int height) {
  const int width = group.box.width();
  // The caller passes only members wider than 1.5 heights, which is two columns of 0.75, so
  // `count` is at least 2 and the division below holds. A width of 100 at height 40 gives 100 / 30
  // = 3 columns with a step of 33.
  const int count = static_cast<int>(width / dblmuldbl(kColumnWidth, height));
  const int step = width / count;
  for (int from = group.box.left, to = 0; from < group.box.right; from = to) {
    to = from + step;
    // A rest of less than half a step goes to the last slice: with width 100 and step 33 the third
    // one ends at 100, not 99. A larger rest gets a slice of its own.
    if (group.box.right - to < step / 2) to = group.box.right;
    I2BOX extent;
    group_vertical_extent_in_columns(group, from, to, extent);
    // Slices without ink get no info but stay in the number returned, so that can differ from the
    // number of infos added.
    if (extent.is_empty()) continue;
    auto* info = new COMPONENT_INFO;
    info->group = &group;
    info->box = extent;
    // Only group and box are set besides this; the height and bottom classes stay unknown, since
    // the classes of a whole group say nothing of one slice.
    info->is_column_piece = true;
    line.infos.append_at_end(info);
  }
  return count;
}

// Members that get no info, such as subscripts, stay in the line; they are only kept out of the
// fits that read the infos.
int build_infos(BK_LINE& line, int typical_height) {
  int highest = 0;
  for (const CHAR_GROUP* group : line.members) highest = std::max(highest, group->box.height());
  const float low = dblmuldbl(kLow, typical_height);
  int pieces = 0;
  for (CHAR_GROUP* group : line.members) {
    if (group->flags.has_any(Flags(GroupFlag::subscript) | GroupFlag::superscript)) continue;
    const I2BOX& box = group->box;
    // The member's own height counts if it is larger, so a big letter 50 wide and 40 high isn't
    // cut at a typical height of 20. The 2 keeps the column width above one pixel.
    const int height = std::max({box.height(), typical_height, 2});
    if (box.width() > dblmuldbl(kWide, height) && !group->flags.has(GroupFlag::pitch_cell)) {
      pieces += add_column_pieces(line, *group, height);
      continue;
    }
    const bool is_dot = group->flags.has(GroupFlag::row_repeat) && dblmuldbl(kWide, box.height()) > box.width();
    // Low members are left out only beside higher ones. At a typical height of 20, one of 6 pixels
    // is dropped when another has 15, but a line of nothing but low marks keeps them all.
    if (box.height() <= low && highest > low && !is_dot) continue;
    auto* info = new COMPONENT_INFO;
    component_info_fill(*info, *group);
    line.infos.append_at_end(info);
  }
  return pieces;
}

}  // namespace

int make_line_baseboxes(BK_LINE& line, BlockingPage& page, int typical_height) {
  free_component_info_list(line.infos);
  // The first size is the one that holds. It can raise the typical height but never lower it: an
  // x-height of 26.4 turns 20 into 26, while 15 leaves it at 20.
  if (const TEXT_SIZE* size = line.line_sizes.front()) {
    typical_height = std::max(typical_height, trunc_plus_half(size->x_height));
  }
  set_misfits_aside(line, page, typical_height);
  if (line.members.empty()) take_tall_back(line, typical_height, page.image.y_resolution());
  join_overlapping_members(line, typical_height, page.slot);
  // Last, because joining can put another group in the place of a member, and the infos point to
  // the groups.
  return build_infos(line, typical_height);
}

}  // namespace tevk
