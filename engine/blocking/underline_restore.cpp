/*
 * Sorts out, line by line, the groups that were taken from the lines of each text region: they go
 * back among the members, stay held out as underlines, become a line of their own or are freed as
 * noise. For one line the order is fixed: set-aside groups come first, since they may add to the
 * held-out ones that are settled next, then members are cut where they reach into another line,
 * then overlaps are joined. A piece cut off for the line below goes into that line's set-aside
 * list, which is read when the loop gets there, so lines must be visited from first to last.
 */
#include "engine/blocking/underline_restore.h"

#include <algorithm>

#include "engine/blocking/baselines/piece_joining.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/line_ops.h"
#include "engine/blocking/noise/noise_regions.h"
#include "engine/blocking/region_lines.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/chop/vector/vector_chopper.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/params/pipeline.h"
#include "engine/slots/slot_run.h"
#include "host/base/numbers.h"
#include "host/image/image.h"

namespace tevk {
namespace {

// In typical heights of the region's members
constexpr double kTall = 3.5;  // also in mean heights of the line
// Members no higher than this don't count as enclosed text.
constexpr double kLow = 0.4;
constexpr int kReach = 4;  // beside a line, where members may still belong to it

// In cap heights
constexpr double kWide = 1.5;
// Also applied to a box's width, for its height and for its overlap with a component.
constexpr double kFlat = 0.1;

constexpr int kMostEnclosed = 2;  // members that a tall letter may have inside its box
constexpr int kMostInches = 2;    // height of a tall letter
constexpr int kMostAspect = 25;   // width to height of a character: a thin "_" has most

// Rows grow downwards: a top of 100 and a base of 130 give 30.
int cap_height(const LineRows& rows) { return rows.base - rows.top; }

/// What the cut of a member is for: the line below, or the one above.
enum class Neighbour { below, above };

class LineRestoration {
 public:
  LineRestoration(TEXT_LINE& text_line, POLY_REGN& region, BlockingPage& page)
      : text_line_(text_line),
        line_(*bk_line_of(text_line)),
        region_(region),
        page_(page),
        typical_height_(blocking_of(region).size_hint) {}

  void run() {
    place_set_aside();
    settle_held_out();
    for (CHAR_GROUP* member = line_.members.front(); member; member = line_.members.next_of(member)) {
      part_from_neighbours(*member);
    }
    // Comes last, because returned groups and cuts both change which boxes overlap.
    join_overlapping_members(line_, typical_height_, page_.slot);
  }

 private:
  void place_set_aside() {
    // Groups that go back wait here until the list is empty, so that each is judged against the
    // members the line had before, not against others that return.
    DLIST<CHAR_GROUP> returning;
    while (CHAR_GROUP* group = line_.set_aside.pop_front()) {
      const COMPONENT_INFO* info = line_find_info(line_, *group);
      // Without a component there are no rows to judge by: the group is freed and, unlike in
      // drop_noise, not counted.
      if (!info) {
        group_free(group);
        continue;
      }
      const LineRows& rows = info->group->rows;
      // Must be the first test: an underline may lie wholly beyond `rows.second`, where the next
      // test would drop it as noise.
      if (is_underline(group->box, rows)) {
        line_.held_out.append_at_end(group);
      } else if (group->box.top >= rows.second || group->box.bottom <= rows.top || encloses_text(*group)) {
        drop_noise(group);
      } else if (is_tall(*group) && group->box.height() > dblmuldbl(kTall, line_.mean_height)) {
        // The group must be tall for the region and for this line: with a typical height of 20 and
        // a mean height of 30 it has to exceed 105, not just 70.
        make_line_of(group, rows);
      } else {
        group_set_line_metrics(*group, rows);
        if (blocking_run_vectchop) vectchop_group(*group);
        returning.append_at_end(group);
      }
    }
    while (CHAR_GROUP* group = returning.pop_front()) line_add_component(line_, group);
  }

  // With a cap height of 30, a box that ends below the baseline passes if it is 50 wide and 2
  // high, even when it starts above the baseline. One that is 40 wide and 3 high isn't long enough
  // for that, and passes only when it lies wholly below the baseline.
  static bool is_underline(const I2BOX& box, const LineRows& rows) {
    if (box.bottom <= rows.base) return false;
    const int cap = cap_height(rows);
    const bool is_long = box.width() > dblmuldbl(kWide, cap) && box.height() <= dblmuldbl(kFlat, cap);
    return is_long || (box.top > rows.base && box.height() <= dblmuldbl(kFlat, box.width()));
  }

  bool is_tall(const CHAR_GROUP& group) const { return group.box.height() > dblmuldbl(kTall, typical_height_); }

  // With a typical height of 30, a member inside the box counts when it is 15 high, but not when
  // it is 10 high.
  bool encloses_text(const CHAR_GROUP& group) const {
    if (!is_tall(group)) return false;
    int enclosed = 0;
    for (const CHAR_GROUP* member : line_.members) {
      enclosed += group.box.contains(member->box) && member->box.height() > dblmuldbl(kLow, typical_height_);
    }
    return enclosed > kMostEnclosed;
  }

  // Takes ownership: the group is gone afterwards, so callers must not touch it again.
  void drop_noise(CHAR_GROUP* group) {
    count_removed(*group, region_.removed_set_aside);
    group_free(group);
  }

  /// A letter over several lines stands before the first of them.
  void make_line_of(CHAR_GROUP* group, const LineRows& rows) {
    TEXT_LINE* place = box_fits_line_band(*group, region_.text_lines);
    const I2BOX& box = group->box;
    // At 300 pixels to the inch, a box over 600 high is dropped, as is one that fits no line.
    if (!place || box.height() > kMostInches * page_.image.y_resolution()) return drop_noise(group);
    group_set_line_metrics(*group, rows);

    auto* added = new TEXT_LINE;
    added->box = box;
    added->region = text_line_.region;
    added->baseline = text_line_.baseline;
    added->outer_left = added->aligned_left = box.left;
    added->outer_right = added->aligned_right = box.right;
    added->flags.set(TextLineFlag::single_group);

    auto bk_line = std::make_unique<BK_LINE>(added);
    line_add_component(*bk_line, group);
    bk_line->top = bk_line->top_line = box.top;
    bk_line->bottom = bk_line->split_bottom = bk_line->baseline = box.bottom;
    bk_line->slope = 0;
    // The new line gets a copy of its own, which its list then owns; without sizes here it starts
    // with none.
    if (const TEXT_SIZE* size = line_.line_sizes.front()) {
      bk_line->line_sizes.append_at_end(clone_text_size(*size).release());
    }
    rebuild_component_infos(*bk_line);
    added->blocking_record = std::move(bk_line);
    // Put before a later line, the new one is still visited by restore_underlines; put before the
    // current line or an earlier one, it isn't.
    DLIST_ITERATOR<TEXT_LINE>(region_.text_lines, place).insert_before(added);
  }

  /// Gives characters that were taken for underlines back to the line, and makes rule lines of underlines that were too
  /// short for the line removal.
  void settle_held_out() {
    for (CHAR_GROUP* group = line_.held_out.front(); group;) {
      // Taken before the group may move to the members, where its successor would be another one.
      CHAR_GROUP* next = line_.held_out.next_of(group);
      if (const COMPONENT_INFO* info = line_find_info(line_, *group)) {
        if (is_character(*group, *info)) {
          line_.held_out.remove(group);
          line_add_component(line_, group);
        } else if (is_underline(group->box, info->group->rows)) {
          // The group itself stays held out; only its outline is tagged and a rule line added.
          record_underline(*group);
        }
      }
      group = next;
    }
  }

  // The tag also guards against doubles: an outline that has it already adds no second rule line.
  // The rule line goes to the region that encloses the outline.
  void record_underline(const CHAR_GROUP& stroke) {
    constexpr int kUnderline = static_cast<int>(ClumpKind::underline);
    POLY_STEP* outline = stroke.outlines.front();
    POLY_REGN* region = outline ? enclosing_region(*outline) : nullptr;
    if (!region || outline->get_tag() == kUnderline) return;
    outline->set_tag(kUnderline);
    const I2BOX& box = stroke.box;
    auto* line = new CLUMP;
    line->kind = ClumpKind::underline;
    line->box = box;
    line->thickness = static_cast<float>(box.height());
    line->length = static_cast<float>(box.width());
    // The ends lie at half the thickness: a box from 10 to 90 with its top at 100 and a height of
    // 4 gives (10, 102) and (90, 102).
    line->end_a = F4COORD(box.left, box.top + line->thickness / 2);
    line->end_b = F4COORD(box.right, line->end_a.y);
    region->rule_lines.append_at_end(line);
  }

  // A box 20 wide needs a cap height of at least 14, a height of at least 1 and less than 2 pixels
  // of horizontal overlap with the component. A group without a starting result stays held out.
  static bool is_character(const CHAR_GROUP& group, const COMPONENT_INFO& info) {
    const I2BOX& box = group.box;
    return box.width() <= dblmuldbl(kWide, cap_height(info.group->rows)) &&
           dblmuldbl(kFlat, box.width()) > info.box.h_overlap(box) && box.width() <= kMostAspect * box.height() &&
           !group.starting_results.empty();
  }

  /// Cuts off what a member has in the line below or above, and gives it to that line.
  void part_from_neighbours(CHAR_GROUP& member) {
    // A member without rows takes them from its component in the line; if there is none, it is
    // left whole.
    if (member.rows.base == kUnsetRow) {
      if (const COMPONENT_INFO* info = line_find_info(line_, member)) group_set_line_metrics(member, info->group->rows);
    }
    if (member.rows.base == kUnsetRow) return;
    for (Neighbour side : {Neighbour::below, Neighbour::above}) {
      // With top 100, mean 110, base 130 and second 140, the limits are 150 below and 90 above. A
      // member is cut only when it passes one of them and keeps within the other, so what sticks
      // out both ways stays whole. A cut below adjusts the member's rows, hence the limits are
      // worked out anew for the other side.
      const LineRows& rows = member.rows;
      const int lowest = 2 * rows.second - rows.base;
      const int highest = 2 * rows.top - rows.mean;
      const bool reaches_out = side == Neighbour::below ? member.box.bottom > lowest && member.box.top > highest
                                                        : member.box.bottom < lowest && member.box.top < highest;
      if (reaches_out) part_from(member, side);
    }
  }

  void part_from(CHAR_GROUP& member, Neighbour side) {
    TEXT_LINE* neighbour = line_beside(member.box, side);
    if (!neighbour) return;
    BK_LINE& other = *bk_line_of(*neighbour);
    const COMPONENT_INFO* info = line_find_info(other, member);
    if (!info || !reaches_text(member.box, info->group->rows, side)) return;
    if (side == Neighbour::below && is_initial(member, other)) return;

    CHAR_GROUP* piece = group_cut_outline(&member, cut_between(member, info->rows, side), nullptr, region_);
    if (!piece) return;
    group_adjust_line_metrics(*piece, *neighbour);
    // The line above was passed already and its set-aside list won't be read again, so its piece
    // must become a member at once.
    DLIST<CHAR_GROUP>& groups = side == Neighbour::below ? other.set_aside : other.members;
    if (side == Neighbour::below) {
      groups.append_at_end(piece);  // its place is found with the line's others
    } else {
      line_add_component(other, piece);
    }
    // The piece has to be in `groups` by now, since the classifier gets that list along with its
    // result.
    read(*piece, groups);
    // What is left of the member is smaller, so its result has to take over the new box.
    if (CHAR_RESULT* result = result_list_find_single(member.starting_results)) result->box = member.box;
    group_adjust_line_metrics(member, text_line_);
  }

  /// Whether a capital stands before its own line and the one below. What touches a letter below comes from a
  /// descender, and those who have one begin lower.
  bool is_initial(const CHAR_GROUP& member, const BK_LINE& below) const {
    return line_.members.front() == &member && below.left >= member.box.right && member.box.top <= member.rows.top;
  }

  /// The next line on that side that a box lies over or near to.
  TEXT_LINE* line_beside(const I2BOX& box, Neighbour side) const {
    const auto following = [&](const TEXT_LINE* line) {
      return side == Neighbour::below ? region_.text_lines.next_of(line) : region_.text_lines.previous_of(line);
    };
    // With a typical height of 20 this is 80 pixels: a line from 200 to 900 takes boxes that lie
    // within 120 to 980. Lines that don't fit, or are behind a separator, are passed over and the
    // search goes on.
    const int reach = kReach * typical_height_;
    for (TEXT_LINE* line = following(&text_line_); line; line = following(line)) {
      const BK_LINE& other = *bk_line_of(*line);
      const bool is_near = other.left - reach <= box.left && other.right + reach >= box.right;
      if (is_near && !is_separated(box, other)) return line;
    }
    return nullptr;
  }

  // Looks for a separator in the gap between box and line, widened by 2 pixels into both. Without
  // a gap they can't be separated.
  static bool is_separated(const I2BOX& box, const BK_LINE& line) {
    constexpr int kMargin = 2;
    const int top = static_cast<int>(line.top);
    const int bottom = static_cast<int>(line.bottom);
    if (box.left > line.right) return has_separator_between(line.right - kMargin, box.left + kMargin, top, bottom);
    return box.right < line.left && has_separator_between(box.right - kMargin, line.left + kMargin, top, bottom);
  }

  /// Whether a box ends among the letters of a line, and not beyond them.
  static bool reaches_text(const I2BOX& box, const LineRows& rows, Neighbour side) {
    // For a line with top 200, mean 210, base 230 and second 240, a box from above must end
    // between 210 and 250, and one from below must start between 190 and 230. One that goes right
    // through is not cut.
    if (side == Neighbour::below) return rows.mean < box.bottom && box.bottom < 2 * rows.second - rows.base;
    return 2 * rows.top - rows.mean < box.top && box.top < rows.base;
  }

  /// Half way between two lines, in the direction that leaves the neighbour's part to the right.
  static OutlineCut cut_between(const CHAR_GROUP& member, const LineRows& other, Neighbour side) {
    // With the member's second row at 140 and the other line's top at 200, the cut runs rightwards
    // at 170. For the line above it runs leftwards from the right edge, which puts the upper part
    // on its right.
    const I2BOX& box = member.box;
    if (side == Neighbour::below) {
      const I2COORD along(box.width(), 0);
      return {I2COORD(box.left, (other.top + member.rows.second) / 2), along, along};
    }
    const I2COORD along(-box.width(), 0);
    return {I2COORD(box.right, (member.rows.top + other.second) / 2), along, along};
  }

  void read(CHAR_GROUP& piece, DLIST<CHAR_GROUP>& groups) {
    // Added even without a slot, so that the piece has a result, though nothing is classified
    // then.
    CHAR_RESULT* result = group_add_result(&piece, nullptr);
    if (!page_.slot) return;
    classify_with_slot(*page_.slot, {.result = result, .groups = &groups, .choices = &result->choices});
  }

  TEXT_LINE& text_line_;
  BK_LINE& line_;
  POLY_REGN& region_;
  BlockingPage& page_;
  const int typical_height_;
};

}  // namespace

void restore_underlines(BlockingPage& page) {
  for (POLY_REGN* region : page.text_regions) {
    DLIST<TEXT_LINE>& lines = region->text_lines;
    for (TEXT_LINE* line = lines.front(); line;) {
      LineRestoration(*line, *region, page).run();
      // Looked up after the run, which may insert lines right behind this one, but before this one
      // is deleted.
      TEXT_LINE* next = lines.next_of(line);
      if (bk_line_of(*line)->members.empty()) {
        lines.remove(line);
        delete line;
      }
      line = next;
    }
  }
}

}  // namespace tevk
