/*
 * Joins frames and graphics that overlap, stand below each other or lie in pieces, and marks text
 * that runs over graphics. A region that is joined to another first hands over its content and is
 * then destroyed, so it must be out of any list that is still being walked. Fragments are instead
 * moved into the graphic they surround, whose box grows; that can create new overlaps, so the
 * grouping ends with another pass of the overlap merge. Graphics with a sure hint are not grown.
 */
#include "engine/regions/graphics/graphic_merges.h"
#include "engine/regions/obstacles.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <vector>

#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/regions/region.h"
#include "engine/regions/outlines/covering_boxes.h"

namespace tevk {
namespace {

using RegionIterator = ISLIST_ITERATOR<POLY_REGN>;

bool may_grow(const POLY_REGN& region) { return region.is_graphic() && region.graphic_hint() != Hint::yes; }

/// Leaves what a frame holds to another one, or to what is around it when one of the two holds the other.
void dissolve_frame_into(BlockingPage& page, POLY_REGN& target, POLY_REGN* frame) {
  // If the target stood among the frame's children, adopting them would make it its own child.
  // Dissolving the frame avoids that.
  if (lies_in(*frame, target) || lies_in(target, *frame)) {
    dissolve_region(page, frame);
  } else {
    target.adopt_children(frame->children);
    destroy_region(page, frame);
  }
}

/// Joins the frame that the iterator stands on to those behind it that it partly overlaps, the smaller one to the
/// larger one, and goes on.
void join_frame(BlockingPage& page, RegionIterator& at) {
  POLY_REGN& frame = **at;
  I2BOX reach = frame.box;
  for (const POLY_BASE* child : frame.children) {
    // A frame has to cover the regions it holds before it is compared with others.
    if (as_region(child)) reach |= child->box;
  }
  if (reach != frame.box) frame.set_box(reach);

  // Frames further ahead have had their turn with this one, so the search starts behind it.
  RegionIterator behind(at);
  behind.next();
  while (POLY_REGN* other = *behind) {
    const I2BOX& box = other->box;
    // A box that lies wholly inside another stays as it is; only edges that cross lead to a join.
    const bool is_apart = !box.overlaps(reach) || box.contains(reach) || reach.contains(box);
    if (other->region_type != BOX_REGN || is_apart) {
      behind.next();
    } else if (reach.area() < box.area()) {
      // Removal already leaves the iterator on the next region, so this way out must not advance
      // it again. At equal areas the frame in hand is the one that stays.
      at.remove();
      return dissolve_frame_into(page, *other, &frame);
    } else {
      behind.remove();
      dissolve_frame_into(page, frame, other);
    }
  }
  at.next();
}

void merge_into(BlockingPage& page, POLY_REGN& graphic, POLY_REGN* other) {
  // The outlines of both are read before either changes, and the new one is laid round all their
  // boxes together.
  std::vector<I2BOX> boxes = covering_boxes(graphic);
  for (const I2BOX& box : covering_boxes(*other)) boxes.push_back(box);
  set_outline_round(graphic, boxes);
  graphic.merge(*other);
  destroy_region(page, other);
}

/// Whether so much of the other box lies in the box that it may belong there.
bool takes_in_part_of(const I2BOX& box, const I2BOX& other) {
  // Of an area of 1000, more than 50 must lie in the box.
  return rect_box_overlap_area(box, other) > other.area() / 20;
}

struct Fragments {
  std::vector<POLY_REGN*> regions;
  I2BOX box;

  void add(POLY_REGN& region) {
    regions.push_back(&region);
    box |= region.box;
  }
};

/// The regions across the edges of a graphic, when they are parts of it; none otherwise.
Fragments fragments_round(const POLY_REGN& graphic, const BlockingPage& page) {
  constexpr std::size_t kFewest = 3;
  Fragments fragments;
  int64_t area = 0, area_inside = 0;
  for (POLY_REGN* other : page.other_regions) {
    // Regions that hold the whole graphic are its surroundings and not pieces of it.
    if (other == &graphic || other->box.contains(graphic.box) || !takes_in_part_of(graphic.box, other->box)) continue;
    fragments.add(*other);
    area += other->area;
    area_inside += std::abs(other->box_overlap_area(graphic.box));
  }
  // Pieces with areas of 100, 200 and 300 need more than 150 of their 600 inside the graphic. The
  // limit on the common box keeps out pieces that are strewn over the page.
  const bool belong_together =
      fragments.regions.size() >= kFewest && area_inside > area / 4 && fragments.box.area() < 4 * graphic.box.area();
  return belong_together ? fragments : Fragments();
}

/// Adds small regions across the fragments' edges. False when that leads far away.
bool add_surroundings(Fragments& fragments, const BlockingPage& page) {
  // The area is taken once, so the limits below refer to the first box however far it grows.
  const int64_t area = fragments.box.area();
  const std::size_t count = fragments.regions.size();
  // Each addition can bring further regions across the edge, so the rounds go on until one adds
  // nothing. An added region lies inside the box from then on and can't be added twice.
  for (std::size_t before = 0; before < fragments.regions.size();) {
    before = fragments.regions.size();
    for (const ISLIST<POLY_REGN>* regions : {&page.other_regions, &page.text_regions}) {
      for (POLY_REGN* region : *regions) {
        const bool is_across = !region->box.contains(fragments.box) && !fragments.box.contains(region->box) &&
                               takes_in_part_of(fragments.box, region->box);
        if (is_across && region->area < area / 4) fragments.add(*region);
      }
    }
  }
  // A box of 10000 may grow to 19999 but not to 20000. If nothing was added, there is nothing to
  // object to.
  return fragments.regions.size() == count || fragments.box.area() < 2 * area;
}

bool take_in_fragments(BlockingPage& page, POLY_REGN& graphic) {
  Fragments fragments = fragments_round(graphic, page);
  if (fragments.regions.empty() || !add_surroundings(fragments, page)) return false;
  for (POLY_REGN* fragment : fragments.regions) {
    // A fragment that holds the graphic stays where it is, as moving it in would close a ring in
    // the tree.
    if (!lies_in(graphic, *fragment)) move_region(page, *fragment, &graphic);
  }
  fragments.box |= graphic.box;
  graphic.set_box(fragments.box);
  return true;
}

// With a gap of 60 and an upper box that ends at 500, the lower one must start from 501 to 559.
// For widths of 400 and 300 they must share more than 200 columns.
bool stands_close_below(const I2BOX& lower, const I2BOX& upper, int gap) {
  return upper.bottom < lower.top && lower.top < upper.bottom + gap &&
         upper.h_overlap(lower) > std::max(upper.width(), lower.width()) / 2;
}

void join_graphics_below(BlockingPage& page, POLY_REGN& graphic) {
  const int gap = page.image.y_resolution() / 5;
  RegionIterator at(page.other_regions);
  // The lower graphic may stand anywhere in the list, so the search starts at the front and not
  // behind the upper one.
  at.begin();
  while (POLY_REGN* lower = *at) {
    if (!lower->is_graphic() || lower->parent != graphic.parent || !stands_close_below(lower->box, graphic.box, gap) ||
        node_between_regions(page, graphic, *lower)) {
      at.next();
      continue;
    }
    at.remove();
    graphic.merge(*lower);
    // The next candidate is measured against the grown box, so a third graphic can follow the
    // second.
    graphic.set_box(graphic.box);
    destroy_region(page, lower);
  }
}

}  // namespace

void merge_overlapping_boxes(BlockingPage& page) {
  RegionIterator at(page.other_regions);
  at.begin();
  while (const POLY_REGN* region = *at) {
    if (region->region_type == BOX_REGN) {
      join_frame(page, at);
    } else {
      at.next();
    }
  }
}

void merge_overlapping_graphics(BlockingPage& page) {
  // A separate list of the candidates allows merged regions to be destroyed without disturbing a
  // walk over the page's own list.
  std::vector<POLY_REGN*> graphics;
  for (POLY_REGN* region : page.other_regions) {
    if (may_grow(*region)) graphics.push_back(region);
  }
  for (auto at = graphics.begin(); at != graphics.end();) {
    POLY_REGN& graphic = **at;
    const auto is_part = [&graphic](const POLY_REGN* other) {
      // A graphic that lies in the other is left there, although the two overlap.
      return !lies_in(graphic, *other) && graphic.overlaps(*other) != 0;
    };
    const auto part = std::find_if(at + 1, graphics.end(), is_part);
    if (part == graphics.end()) {
      ++at;
      continue;
    }
    merge_into(page, graphic, *part);
    graphics.erase(part);
    // The graphic has grown into others, perhaps: all those before it are clear of the rest.
    at = std::ranges::find_if(graphics, [&graphic](const auto* other) { return graphic.box.overlaps(other->box); });
  }
}

void group_graphic_fragments(BlockingPage& page) {
  bool has_grown = false;
  for (POLY_REGN* region : page.other_regions) {
    if (may_grow(*region)) has_grown |= take_in_fragments(page, *region);
  }
  // The boxes have grown over their fragments and may now run into other graphics.
  if (has_grown) merge_overlapping_graphics(page);
}

void join_stacked_graphics(BlockingPage& page) {
  RegionIterator at(page.other_regions);
  for (POLY_REGN* region = at.begin(); region; region = at.next()) {
    if (may_grow(*region)) join_graphics_below(page, *region);
  }
}

void mark_text_over_graphics(BlockingPage& page) {
  constexpr int kLightOnDark = 257;
  for (POLY_REGN* text : page.text_regions) {
    // A text with an area of 5000 must share more than 500 with one graphic. Overlaps with several
    // graphics aren't added up.
    const int least = std::abs(text->area) / 10;
    for (const POLY_REGN* region : page.other_regions) {
      if (!region->is_graphic() || std::abs(text->overlaps(*region)) <= least) continue;
      text->set_color(kLightOnDark);
      break;
    }
  }
}

}  // namespace tevk
