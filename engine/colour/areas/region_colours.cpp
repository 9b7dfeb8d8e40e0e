/*
 * Carries the colours of coloured areas over to a tree of nodes. Each area, inner ones first, is
 * compared by overlap with the nodes of one level, going down into larger nodes; it then colours
 * the node that is like it, or a new container region gathers the nodes that lie in it. The tree
 * changes as areas are handled, so a container made for an inner area can become a member of an
 * outer one.
 */
#include "engine/colour/areas/region_colours.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/colour/areas/area_overlap.h"
#include "engine/colour/areas/area_views.h"
#include "engine/colour/areas/outline_dumps.h"
#include "engine/model/outlines/node_colour.h"
#include "engine/params/pipeline.h"

namespace tevk {
namespace {

AreaOverlap overlap_of(const POLY_VECT& area, const POLY_VECT& region) {
  return {std::abs(area.overlaps(region)), std::abs(area.area), std::abs(region.area)};
}

/// Gives the node, and what lies in it without a colour, a colour. Below a node that has one, its own counts.
void fill_unset_colours(POLY_BASE& node, int colour) {
  if (node.kind == POLYT_STEP) return;
  if (node.get_color() == kNoColour) node.set_color(colour);
  for (POLY_BASE* child : node.children) {
    // The node's own colour goes down, not the one passed in: under a node already red, unset
    // children turn red even when the call brings blue. Coloured children aren't entered.
    if (child->get_color() == kNoColour) fill_unset_colours(*child, node.get_color());
  }
}

void append_once(ISLIST<POLY_REGN>& list, POLY_REGN& region) {
  for (const POLY_REGN* known : list) {
    // A region can answer to more than one area but is listed once.
    if (known == &region) return;
  }
  list.append_at_end(&region);
}

class AreaMatcher {
 public:
  AreaMatcher(ISLIST<POLY_REGN>& other_regions, bool textual_pdf) : others_(other_regions), textual_pdf_(textual_pdf) {}

  /// From the innermost areas outwards.
  void match_all(DLIST<POLY_BASE>& tree, const DLIST<POLY_BASE>& areas) {
    for (const POLY_BASE* area : areas) {
      match_all(tree, area->children);
      match(tree, static_cast<const POLY_VECT&>(*area));
    }
  }

 private:
  /// Looks for what an area stands for among the nodes of one level. False when there is nothing.
  bool match(DLIST<POLY_BASE>& level, const POLY_VECT& area);
  float least_likeness(const AreaOverlap& overlap) const {
    constexpr float kLeast = 0.9f, kMost = 0.94f, kPixels = 10000000;
    // Large regions must match more closely: an area of 200000 for the smaller one asks for 0.92,
    // and from 400000 on it stays at 0.94.
    return textual_pdf_ ? std::min(kLeast + overlap.smaller / kPixels, kMost) : kLeast;
  }
  void colour_region(POLY_VECT& node, const POLY_VECT& area);
  POLY_REGN& make_container(const POLY_VECT& area, POLY_BASE& parent);

  ISLIST<POLY_REGN>& others_;
  bool textual_pdf_;
};

/// Whether a coloured area may become a region that holds others.
bool can_hold_regions(const POLY_VECT& area) {
  return area.test_shape(ShapeFlag::rectangular) && !area.test_flag(NodeFlag::made_region);
}

/// An area that is mostly covered by others colours only what isn't text.
bool shows_its_colour(const POLY_VECT& area, const POLY_VECT& region) {
  int64_t visible = std::abs(area.area), edge = area.perimeter();
  for (const POLY_BASE* child : area.children) {
    if (child->get_color() == area.get_color()) continue;
    visible -= std::abs(child->area);
    edge += child->perimeter();
  }
  if (static_cast<double>(visible) > 0.3 * std::abs(area.area)) return true;
  const POLY_REGN* as_regn = as_region(&region);
  // What is left may be too thin: 1000 by 1000 around a child of 950 by 950 leaves 97500, less
  // than 20 times the 7800 of both perimeters. A child of 900 by 900 leaves 190000 against 152000
  // and goes on to the text tests.
  if (visible < 20 * edge || (as_regn && as_regn->region_type == TEXT_REGN)) return false;
  // A region filled by a single text region counts as text as well.
  const POLY_REGN* only = region.children.size() == 1 ? as_region(region.children.front()) : nullptr;
  return !(only && only->region_type == TEXT_REGN && only->box == region.box);
}

void AreaMatcher::colour_region(POLY_VECT& node, const POLY_VECT& area) {
  node.set_shape_flags(area.shape_flags());
  if (shows_its_colour(area, node)) fill_unset_colours(node, area.get_color());
  POLY_REGN* region = as_region(&node);
  if (!region) return;
  if (can_hold_regions(area) && region->region_type == NOISE_REGN && !region->is_known_content()) {
    region->region_type = BOX_REGN;
  }
  append_once(others_, *region);
}

POLY_REGN& AreaMatcher::make_container(const POLY_VECT& area, POLY_BASE& parent) {
  auto* container = new POLY_REGN;
  container->copy_steps(area);
  container->region_type = CONT_REGN;
  container->set_color(area.get_color());
  container->set_shape_flags(area.shape_flags());
  container->parent = &parent;
  parent.children.append_at_end(container);
  return *container;
}

bool AreaMatcher::match(DLIST<POLY_BASE>& level, const POLY_VECT& area) {
  std::vector<POLY_VECT*> same, inside;
  bool has_overlap = false;
  for (POLY_BASE* node : level) {
    if (node->kind == POLYT_STEP || !node->box.overlaps(area.box)) continue;
    auto& region = static_cast<POLY_VECT&>(*node);
    const AreaOverlap overlap = overlap_of(area, region);
    if (overlap.common == 0) continue;
    has_overlap = true;
    const POLY_REGN* as_regn = as_region(node);
    const bool can_be_same =
        !as_regn || (as_regn->region_type != NONBOX_REGN && as_regn->region_type != CONT_TABLE_REGN &&
                     as_regn->region_type != CONT_GR_REGN && as_regn->region_type != CONT_COL_REGN);
    if (!overlap.is_inside()) {
      constexpr float kLittle = 0.1f;
      // The area crosses the node. The node's children are tried while nothing else was found, but
      // the result is ignored and the search of this level goes on.
      if (same.empty() && inside.empty() && overlap.covered() > kLittle) match(node->children, area);
    } else if (overlap.likeness() >= least_likeness(overlap) && can_be_same) {
      same.push_back(&region);
    } else if (std::abs(region.area) > std::abs(area.area)) {
      if (match(node->children, area)) return true;
    } else {
      inside.push_back(&region);
    }
  }
  const std::size_t found = same.size() + inside.size();
  // Nothing here stands for the area although nodes overlap it, so the level above may deal with
  // it. Without any overlap the code goes on and may make an empty container.
  if (found == 0 && has_overlap) return false;
  if (same.size() == 1 && found == 1) {
    colour_region(*same.front(), area);
    return true;
  }
  std::vector<POLY_VECT*> members = same;
  members.insert(members.end(), inside.begin(), inside.end());
  POLY_BASE* parent = level.empty() ? nullptr : level.front()->parent;
  if (!can_hold_regions(area) || !parent) {
    for (POLY_VECT* member : members) fill_unset_colours(*member, area.get_color());
    return !members.empty();
  }
  POLY_REGN& container = make_container(area, *parent);
  for (POLY_VECT* member : members) {
    // Off the old level first, so that the member doesn't hang in two lists.
    level.remove(member);
    fill_unset_colours(*member, area.get_color());
    container.add_child(member);
  }
  const POLY_REGN* around = as_region(parent);
  // Inside a graphic, a container is listed only when it holds exactly one member.
  if (found == 1 || !around || !around->is_graphic()) append_once(others_, container);
  return true;
}

}  // namespace

void combine_parser_outlines(DLIST<POLY_BASE>& tree, ISLIST<POLY_REGN>& other_regions, ColourRegions& colours,
                             bool textual_pdf) {
  dump_regions("pout.out", tree);
  dump_outlines("cout.out", colours.outlines);
  if (!colours.outlines.empty()) {
    show_areas(*colours.outlines.front(), "color parse", cpparse_displaycolorregions, tree.front());
  }
  AreaMatcher(other_regions, textual_pdf).match_all(tree, colours.outlines);
  dump_regions("pout5.out", tree);
  // The areas are used up here, so they must be dumped, shown and matched before this.
  colours.outlines = {};
}

}  // namespace tevk
