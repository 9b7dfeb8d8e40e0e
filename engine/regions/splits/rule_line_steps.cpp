// What rule lines tell about the regions beside them.
#include "engine/regions/splits/rule_line_steps.h"

#include <optional>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_lines.h"
#include "engine/blocking/region_shapes.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/outlines/axis.h"
#include "engine/model/regions/region.h"
#include "engine/regions/joins/line_below.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/joins/region_pair_tests.h"
#include "engine/regions/obstacles.h"
#include "engine/regions/outlines/region_boxes.h"
#include "host/base/list_moves.h"
#include "host/image/image.h"

namespace tevk {
namespace {

// Kinds without an axis here, such as the sides of table cells, never link two graphics.
std::optional<Axis> axis_of(const CLUMP& rule) {
  switch (rule.kind) {
    case ClumpKind::row:
    case ClumpKind::grid_row:
      return Axis::horizontal;
    case ClumpKind::column:
    case ClumpKind::grid_column:
      return Axis::vertical;
    default:
      return std::nullopt;
  }
}

/// A small outline round a point.
void set_spot(POLY_VECT& spot, I2COORD at) { spot.set_box({at.x - 1, at.y - 1, at.x + 2, at.y + 2}); }

/// Whether the rule goes from inside one graphic into the other.
bool connects(const I2BOX& rule, POLY_REGN& a, POLY_REGN& b) {
  I2BOX both = a.box;
  both |= b.box;
  // The rule has to leave one box and still stay within the two together, so a rule that runs on
  // past both graphics joins nothing.
  if (!both.contains(rule) || a.box.contains(rule) || b.box.contains(rule)) return false;
  const I2COORD start = rule.top_left(), end = rule.bottom_right();
  // Either graphic may hold the upper left end, so both ways round are tried.
  const bool forwards = a.box.contains(start) && b.box.contains(end);
  if (!forwards && !(a.box.contains(end) && b.box.contains(start))) return false;

  // An end may lie in a graphic's box and yet outside its outline. So a small outline is set round
  // each end, and each graphic must enclose one of them.
  POLY_VECT spots[2];
  set_spot(spots[0], start);
  set_spot(spots[1], end);
  ISLIST<POLY_BASE> ends, in_a, in_b;
  for (POLY_VECT& spot : spots) ends.append_at_end(&spot);
  a.take_enclosed_slist(ends, in_a);
  b.take_enclosed_slist(ends, in_b);
  return !in_a.empty() && !in_b.empty();
}

bool are_connected(POLY_REGN& a, POLY_REGN& b, const ISLIST<POLY_REGN>& text_regions) {
  constexpr int kReach = 3;  // pixels that a rule may lack at its ends
  // Graphics that stand only cornerwise to each other, with no row or column in common, are no
  // neighbours. Those whose boxes overlap are left alone too.
  const bool are_neighbours = a.box.v_overlap(b.box) >= 1 || a.box.h_overlap(b.box) >= 1;
  const POLY_REGN* parent = as_region(a.parent);
  if (!parent || parent != b.parent || !are_neighbours || a.box.overlaps(b.box)) return false;
  for (const CLUMP* rule : parent->rule_lines) {
    const std::optional<Axis> axis = axis_of(*rule);
    if (!axis) continue;
    I2BOX box = rule->box;
    // Only the length grows: a horizontal rule from 100 to 200 is tested as 97 to 203. The longer
    // box must still fit within the joint box of the graphics.
    box.outset(*axis == Axis::horizontal ? kReach : 0, *axis == Axis::vertical ? kReach : 0);
    if (connects(box, a, b) && !text_between_boxes(a.box, b.box, *axis, text_regions)) return true;
  }
  return false;
}

void join_graphics(BlockingPage& page, POLY_REGN& graphic, POLY_REGN* other) {
  // The joint box is worked out and the children are moved before `other` is destroyed; nothing
  // may be read from it afterwards.
  I2BOX both = graphic.box;
  both |= other->box;
  graphic.adopt_children(other->children);
  destroy_region(page, other);
  graphic.set_box(both);
}

// Joins at most one pair and then returns, because the grown graphic may now connect to one that
// was turned down before. The caller repeats this until no pair is left; it ends, since each join
// takes an entry out of the vector.
bool join_first_pair(BlockingPage& page, std::vector<POLY_REGN*>& graphics) {
  for (std::size_t i = 0; i < graphics.size(); ++i) {
    for (std::size_t j = i + 1; j < graphics.size(); ++j) {
      if (!are_connected(*graphics[i], *graphics[j], page.text_regions)) continue;
      join_graphics(page, *graphics[i], graphics[j]);
      // The entry points to a destroyed region by now and must go before the next search.
      graphics.erase(graphics.begin() + static_cast<std::ptrdiff_t>(j));
      return true;
    }
  }
  return false;
}

/// The first line whose next one starts below the row, and that one.
std::optional<LineStretch> lines_at_row(const DLIST<TEXT_LINE>& lines, int y, double skew) {
  for (const TEXT_LINE* line : lines) {
    const TEXT_LINE* next = find_next_line_below(lines, *line, skew).line;
    // If the following lines start at 100, 140 and 190 and the rule lies at 150, the cut falls
    // between the lines at 140 and 190.
    if (next && bk_line_of(*next)->top > y) return LineStretch{line, next};
  }
  return std::nullopt;
}

/// Whether no other text stands closer than half the region's width.
bool stands_alone(const POLY_REGN& region, const ISLIST<POLY_REGN>& text_regions) {
  // A region 60 pixels wide is looked at with 30 pixels more on every side, above and below as
  // well.
  I2BOX around = region.box;
  around.outset(region.box.width() / 2, region.box.width() / 2);
  for (const POLY_REGN* other : text_regions) {
    if (other != &region && has_line_in(*other, around)) return false;
  }
  return true;
}

}  // namespace

void join_graphics_across_rules(BlockingPage& page) {
  const int small = page.image.x_resolution() / 2;
  // Candidates are gathered in a vector first, so that destroying regions while joining doesn't
  // upset a walk over the page's list. At a resolution of 300 they must be more than 150 pixels
  // both ways.
  std::vector<POLY_REGN*> graphics;
  for (POLY_REGN* region : page.other_regions) {
    const bool is_large = region->box.width() > small && region->box.height() > small;
    if (region->is_graphic() && is_large && region->graphic_hint() != Hint::yes) graphics.push_back(region);
  }
  while (join_first_pair(page, graphics)) continue;
}

void split_regions_at_rules(BlockingPage& page) {
  bool changed = false;
  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  for (POLY_REGN* region = at.begin(); region; region = at.next()) {
    const POLY_REGN* parent = as_region(region->parent);
    if (!parent || region->text_hint() != Hint::undecided) continue;
    if (region->box.width() < page.image.x_resolution() / 3) continue;
    // The search goes on after a cut, so one region can be cut at several rules.
    for (const CLUMP* rule : parent->rule_lines) {
      if (!rule_outruns_text(*rule, region->box) || rule->box.v_overlap(region->box) <= 0) continue;
      const std::optional<LineStretch> lines = lines_at_row(region->text_lines, rule->box.top, page.skew);
      if (!lines) continue;
      at.append(split_region_at_widest_gap(*region, *lines, page.skew));
      changed = true;
    }
  }
  // Boxes are renewed once, after the walk, and only if something was cut.
  if (changed) boxup_text_regions(page);
}

void mark_captions_below_graphics(BlockingPage& page) {
  constexpr std::size_t kMostLines = 3;
  const int page_width = page.image.x_size(), resolution = page.image.x_resolution();
  for (const POLY_REGN* graphic : page.other_regions) {
    const int width = graphic->box.width(), height = graphic->box.height();
    // On a page 2400 pixels wide, the graphic must be 400 to 1200 wide, and neither side may be
    // more than twice the other.
    if (2 * width > page_width || 6 * width < page_width || width > 2 * height || height > 2 * width) continue;
    I2BOX below(graphic->box.left, graphic->box.bottom, graphic->box.right, graphic->box.bottom + resolution / 2);
    // At a resolution of 300 the strip reaches from 10 pixels above the graphic's lower edge to
    // 160 below it, and 10 past each side. A caption must lie in it completely.
    below.outset(resolution / 30, resolution / 30);
    for (POLY_REGN* text : page.text_regions) {
      if (text->text_lines.size() <= kMostLines && below.contains(text->box))
        text->set_flags(RegionFlag::caption, true);
    }
  }
}

void demote_vertical_strips(BlockingPage& page) {
  const auto is_strip = [&page](const POLY_REGN& region) {
    // Regions already hinted as text stay text, however upright they are.
    return region.text_hint() != Hint::yes && is_vertical_text_region(region, page.image.x_resolution()) &&
           stands_alone(region, page.text_regions);
  };
  take_matching(page.text_regions, is_strip, [&page](POLY_REGN* region) {
    region->region_type = GRAPHIC_REGN;
    // The type now says graphic, so this flag is what still tells the strip from a picture.
    region->set_flags(RegionFlag::vertical_text, true);
    page.other_regions.append_at_end(region);
  });
}

}  // namespace tevk
