/*
 * Handles underlines in two stages. The first goes through the members of each text line, holds
 * out those that hang below the baseline, and cuts strokes off wide members that touch them,
 * recording each such stroke as a rule of the region. The second matches the underline rules of a
 * region to the nearest baseline and writes their offset and width into the groups above. A rule
 * that marks no group is turned into an ordinary row.
 */
#include "engine/blocking/text_underlines.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <memory>

#include "engine/blocking/blocking_page.h"
#include "engine/blocking/line_ops.h"
#include "engine/blocking/noise/noise_regions.h"
#include "engine/lines/cutting/pair_tidying.h"
#include "engine/lines/cutting/rule_cutting.h"
#include "engine/lines/edges/segment_finder.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/regions/region.h"
#include "host/base/list_moves.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constinit DOUBLE_THRESHOLD hanging_share{0.5};  // of a member's height that lies below the baseline
constinit DOUBLE_THRESHOLD wide_member{2.25};   // in its heights
constinit INT_THRESHOLD holds_out_narrow{1};    // members that hang and are half as wide as high letters

// In typical heights of the region's members
constinit DOUBLE_THRESHOLD least_drop{0.25};  // of the top of a narrow member that hangs
// Serves twice: to pick the members worth cutting, and as the depth that the lower edge of a
// stroke must exceed.
constinit DOUBLE_THRESHOLD joined_depth{0.1};
constinit DOUBLE_THRESHOLD joined_width{2.0};
constexpr double kNearDrop = 0.5;

// Of a component's width; the feet of letters in a row are shorter.
constexpr double kLeastLength = 0.8;

/// The parts of a component whose letters touch their underline.
struct UnderlinedParts {
  DLIST<CHAR_GROUP> letters;
  DLIST<CHAR_GROUP> strokes;
};

/// Cuts the underline off a component. Its outlines are replaced in the tree; false, and nothing changed, when there is
/// no underline.
class UnderlineCut {
 public:
  /// An underline lies more than `least_depth` below the baseline; the feet of letters stand on it.
  UnderlineCut(TOUCHCHAR_WORK& work, const BK_LINE& text_line, double least_depth)
      : work_(work), text_line_(text_line), least_depth_(least_depth) {}

  // Only the first outline is searched, and there must be one. It needs a parent to hang the parts
  // on and a region to receive the rule.
  bool extract(CHAR_GROUP& component, UnderlinedParts& parts) {
    POLY_STEP& outline = *component.outlines.front();
    POLY_BASE* parent = outline.parent;
    POLY_REGN* region = enclosing_region(outline);
    if (!parent || !region) return false;
    SegmentLines lines;
    find_line_segments(work_, outline, {work_.image->x_resolution() / 8, 0, nullptr}, lines);
    // The chosen edge leaves `lines` and is freed on its own at the end.
    DLIST<SEGMENT_LINE> deepest = take_deepest(lines);
    DLIST<POLY_BASE> strokes;
    std::unique_ptr<CLUMP> underline;
    if (SEGMENT_LINE* line = deepest.front()) {
      tidy(*line, outline);
      strokes = cut_outlines_at_segments(outline, *line, EAST);
      underline = make_line_clump(*line, strokes);
    }
    // A component 200 pixels wide needs a stroke of at least 160. A shorter one is deleted below,
    // and the component stays whole.
    if (underline && underline->length >= kLeastLength * component.box.width()) {
      underline->kind = ClumpKind::underline;
      for (POLY_BASE* stroke : strokes) stroke->set_tag(static_cast<int>(underline->kind));
      underline->members.shallow_clear();  // the strokes may go before it
      region->rule_lines.append_at_end(underline.release());
      // This empties `strokes`, so the clean-up after it deletes only strokes that were not used.
      replace(component, outline, deepest, strokes, parts);
    }
    delete_poly_list(strokes);
    free_segment_line_list(deepest);
    for (DLIST<SEGMENT_LINE>& list : lines) free_segment_line_list(list);
    return !parts.strokes.empty();
  }

 private:
  /// The lower edge that lies furthest below the baseline; its opposite edge stays in `lines`.
  DLIST<SEGMENT_LINE> take_deepest(SegmentLines& lines) const {
    SEGMENT_LINE* deepest = nullptr;
    // The search begins at the least depth, so an edge that lies no deeper is never taken, and the
    // result may be empty.
    double most = least_depth_;
    for (SEGMENT_LINE* line : lines[EAST]) {
      const F4COORD middle = (line->start_f + line->end_f) / 2;
      // The baseline is taken at the edge's own middle, so a sloping text line doesn't distort the
      // depth. Positive values lie below it.
      const double depth = middle.y - baseline_at(text_line_, middle.x);
      if (depth <= most) continue;
      most = depth;
      deepest = line;
    }
    DLIST<SEGMENT_LINE> taken;
    if (deepest) {
      lines[EAST].remove(deepest);
      taken.append_at_end(deepest);
    }
    return taken;
  }

  void tidy(SEGMENT_LINE& line, POLY_STEP& outline) const {
    // The edge must have a partner. Both sides of the stroke are tidied and pruned, first along
    // and then across, before they are merged.
    SEGMENT_LINE& partner = *line.partner;
    tidy_line_segments(work_, EAST, line, outline);
    tidy_line_segments(work_, WEST, partner, outline);
    prune_segments_along(EAST, line);
    prune_segments_along(WEST, partner);
    prune_segments_across(work_, EAST, line);
    prune_segments_across(work_, WEST, partner);
    merge_segment_lines(line);
  }

  /// A group of its own for a part of a component. Its text line reaches down to the underline.
  static CHAR_GROUP* make_part(const CHAR_GROUP& component, int underline_top, POLY_BASE& parent, POLY_BASE* outline) {
    parent.add_child(outline);
    CHAR_GROUP* group = group_init_from_outline(as_chain(outline));
    group->band_top = component.band_top;
    // With a band down to 120 and an underline whose top is at 112, the part's band ends at 112.
    group->band_bottom = static_cast<int16_t>(std::min<int>(component.band_bottom, underline_top));
    group_add_result(group, nullptr);
    return group;
  }

  void replace(CHAR_GROUP& component, POLY_STEP& outline, DLIST<SEGMENT_LINE>& line, DLIST<POLY_BASE>& strokes,
               UnderlinedParts& parts) const {
    POLY_BASE& parent = *outline.parent;
    // Read while there still are strokes; the loop further down empties the list.
    const int top = strokes.front()->box.top;
    CutOutlines cut = chsegs(work_, line, EAST, outline);
    while (POLY_BASE* letter = cut.characters.pop_front()) {
      DLIST<POLY_BASE> holes;
      // The holes inside a letter move over to it before the old outline, their present parent, is
      // deleted.
      letter->take_enclosed(outline.children, holes);
      letter->adopt_children(holes);
      parts.letters.append_at_end(make_part(component, top, parent, letter));
    }
    delete_poly_list(cut.dead);
    while (POLY_BASE* stroke = strokes.pop_front())
      parts.strokes.append_at_end(make_part(component, top, parent, stroke));
    // Dots and accents stay as they are.
    while (POLY_STEP* old = component.outlines.pop_front()) {
      // It leaves its parent's children first, since it is either deleted or hung on the parent
      // again as a part.
      if (old->parent) old->parent->children.remove(old);
      if (old == &outline) {
        delete_poly(old);
      } else {
        parts.letters.append_at_end(make_part(component, top, parent, old));
      }
    }
  }

  TOUCHCHAR_WORK& work_;
  const BK_LINE& text_line_;
  double least_depth_;
};

class UnderlineRemoval {
 public:
  UnderlineRemoval(TOUCHCHAR_WORK& work, POLY_REGN& region, BK_LINE& line)
      : work_(work), region_(region), line_(line), typical_height_(blocking_of(region).size_hint) {}

  void run() {
    // Cut letters wait here until the loop is over, so they aren't examined again as members of
    // the line.
    DLIST<CHAR_GROUP> letters;
    for (CHAR_GROUP* member = line_.members.front(); member;) {
      // Fetched in advance, because the member may leave the line or be freed in this round.
      CHAR_GROUP* next = line_.members.next_of(member);
      if (hangs(*member)) {
        if (!belongs_to_letter(*member)) hold_out(member);
      } else if (may_have_underline(*member)) {
        UnderlinedParts parts;
        if (UnderlineCut(work_, line_, joined_depth * typical_height_).extract(*member, parts)) {
          line_remove_component(line_, member);
          // By now its outlines have passed to the parts or been deleted, and the list is empty.
          group_free(member);
          letters.splice_back(parts.letters);
          line_.held_out.splice_back(parts.strokes);
        }
      }
      member = next;
    }
    while (CHAR_GROUP* letter = letters.pop_front()) line_add_component(line_, letter);
  }

 private:
  double depth(const CHAR_GROUP& member) const { return member.box.bottom - baseline_at(line_, member.box.left); }

  // More than half the height must lie below the baseline. A member 4 high and 20 wide that ends 6
  // below it hangs, being wider than 9. One 4 wide has its top just 2 below, which at a typical
  // height of 20 is not above 5.
  bool hangs(const CHAR_GROUP& member) const {
    const int height = member.box.height();
    if (depth(member) <= dblmuldbl(height, hanging_share)) return false;
    return member.box.width() > dblmuldbl(height, wide_member) ||
           depth(member) - height > dblmuldbl(typical_height_, least_drop);
  }

  /// Commas and the like hang close below a letter.
  bool belongs_to_letter(const CHAR_GROUP& member) const {
    const I2BOX& box = member.box;
    if (box.width() >= typical_height_) return false;
    // With the switch on, members from half the typical height in width are not treated as commas.
    if (holds_out_narrow && 2 * box.width() >= typical_height_) return false;
    if (depth(member) - box.height() >= dblmuldbl(typical_height_, kNearDrop)) return false;
    // Flat marks may stand further off than tall ones: 8 wide and 6 high gives 8 pixels, 3 wide
    // and 8 high just 2.
    const int reach = std::max(2, 2 * (box.width() - box.height()) + 4);
    for (const CHAR_GROUP* other : line_.members) {
      // A letter must reach down at least to the row above the member's top and begin above the
      // baseline.
      if (other == &member || other->box.bottom < box.top - 1 || other->box.top >= baseline_at(line_, box.left))
        continue;
      // The boxes are compared first, and the outlines only when those are near enough; the
      // distance is compared squared.
      if (-box.h_overlap(other->box) <= reach && group_outline_distance(member, *other).square <= reach * reach) {
        return true;
      }
    }
    return false;
  }

  bool may_have_underline(const CHAR_GROUP& member) const {
    // At a typical height of 20 the member must end more than 2 below the baseline and be wider
    // than 40. The cut relies on there being an outline.
    return depth(member) > dblmuldbl(typical_height_, joined_depth) &&
           member.box.width() > dblmuldbl(typical_height_, joined_width) && !member.outlines.empty();
  }

  void hold_out(CHAR_GROUP* member) {
    count_removed(*member, region_.removed_held_out);
    // The member passes from the line's members to its held-out list and is not freed.
    line_remove_component(line_, member);
    line_.held_out.append_at_end(member);
  }

  TOUCHCHAR_WORK& work_;
  POLY_REGN& region_;
  BK_LINE& line_;
  int typical_height_;
};

F4COORD middle_of(const CLUMP& line) { return (line.end_a + line.end_b) / 2; }

/// Takes the lines that lie in a region from the one around it.
void take_lines_inside(POLY_REGN& region) {
  POLY_REGN* around = as_region(region.parent);
  if (!around) return;
  // The centre decides, so a line that sticks out of the region still moves into it. The box is
  // tested before the exact shape.
  const auto is_inside = [&region](const CLUMP& line) {
    const I2COORD centre(static_cast<int>((line.end_a.x + line.end_b.x + 0.5F) / 2),
                         static_cast<int>((line.end_a.y + line.end_b.y + 0.5F) / 2));
    return region.box.contains(centre) && region.contains_point(centre);
  };
  take_matching(around->rule_lines, is_inside, [&region](CLUMP* line) { region.rule_lines.append_at_end(line); });
}

/// The text line whose baseline is nearest to an underline.
const TEXT_LINE* find_underlined_line(const POLY_REGN& region, const CLUMP& underline) {
  const TEXT_LINE* nearest = nullptr;
  double least = 0;
  for (const TEXT_LINE* line : region.text_lines) {
    if (!line->first_group || !line->last_group) continue;
    // The underline must overlap the text line sideways; merely touching its end is not enough.
    if (line->first_group->box.left >= underline.end_b.x || line->last_group->box.left <= underline.end_a.x) continue;
    // This is twice the mean distance, which does for comparing: a level baseline at 100 and an
    // underline centred at 104 give 8. On equal distances the earlier line stays.
    const double distance = std::abs(baseline_curve_value(line->baseline, underline.end_b.x) +
                                     baseline_curve_value(line->baseline, underline.end_a.x) -
                                     2 * static_cast<double>(middle_of(underline).y));
    if (nearest && distance >= least) continue;
    least = distance;
    nearest = line;
  }
  return nearest;
}

/// Tells the groups above an underline how far below them it lies. False when there are none.
bool mark_groups(const POLY_REGN& region, const TEXT_LINE& line, const CLUMP& underline) {
  const F4COORD start = underline.end_a;
  const F4COORD way = underline.end_b - start;
  // An underline without width would cause a division by zero below.
  if (way.x == 0) return false;
  const auto width = static_cast<uint8_t>(std::clamp(underline.thickness, 1.0F, 255.0F));
  bool marked = false;
  // `end_group` is the first group past the line and isn't marked.
  for (CHAR_GROUP* group = line.first_group; group && group != line.end_group; group = region.groups.next_of(group)) {
    const int middle = (group->box.left + group->box.right) / 2;
    if (middle <= start.x || middle >= underline.end_b.x) continue;
    // The underline's height at the middle of the group, so a sloping one gives each group its own
    // offset.
    const float row = way.y * (middle - start.x) / way.x + start.y;
    const int base = group->rows.base;
    const int second = group->rows.second;
    const int half = (second - base + 1) / 2;
    // With base 100 and second 120 half is 10, so only rows between 90 and 130 count, both ends
    // excluded.
    if (row <= base - half || row >= second + half) continue;
    // Positive when the underline lies below the base, and clamped to fit a signed byte.
    group->underline_offset = static_cast<int8_t>(std::clamp(static_cast<int>(row) - base, -127, 127));
    group->underline_width = width;
    marked = true;
  }
  return marked;
}

}  // namespace

void remove_underlines(BlockingPage& page) {
  TOUCHCHAR_WORK work(page.image);
  for (POLY_REGN* region : page.text_regions) {
    for (TEXT_LINE* line : region->text_lines) UnderlineRemoval(work, *region, *bk_line_of(*line)).run();
  }
}

void mark_underlined_lines(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    // Lines from the surrounding region come in first, so they are matched with the text lines of
    // this one.
    take_lines_inside(*region);
    for (CLUMP* rule : region->rule_lines) {
      if (rule->kind != ClumpKind::underline) continue;
      const TEXT_LINE* line = find_underlined_line(*region, *rule);
      // Groups are marked only if a text line was found; failing either step, the rule no longer
      // counts as an underline.
      if (!line || !mark_groups(*region, *line, *rule)) rule->kind = ClumpKind::row;
    }
  }
}

}  // namespace tevk
