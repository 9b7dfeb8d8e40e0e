/*
 * Sorts out what is graphics and what is text among the children of a region. Boxes and tables
 * with little text ink become graphic regions when drawn content outweighs the text, regions with
 * a share of text become text regions, and large straight-edged outlines are wrapped in new
 * picture regions. The functions don't call each other; what they share is the region, whose child
 * list they edit in place, so the position of the iterator matters after each removal.
 */
#include "engine/decomp/pdf_graphics.h"

#include <algorithm>

#include "engine/decomp/maps/map_drawing.h"
#include "engine/decomp/region_edits.h"
#include "engine/decomp/region_stats.h"
#include "engine/model/outlines/clump.h"
#include "engine/model/regions/region.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD text_ink_share{0.04};  // of a box that is there for its text
INT_THRESHOLD line_length_factor{10};
constexpr double kLineWeight = 0.4;

bool is_box_of_graphics(const SubtreeStats& stats) {
  return stats.solid_area + stats.line_art_area + kLineWeight * stats.line_kind_area >= stats.text_ink_area;
}

bool is_table_of_graphics(const SubtreeStats& stats, const I2BOX& box) {
  const uint64_t drawn = stats.solid_area + stats.line_art_area;
  // A table 400 by 300 with enough drawn ink stays a table only if its lines add up to at least
  // 7000 pixels and the drawn area is at most 12000.
  if (drawn < stats.text_ink_area / 2) return false;
  // Long rules with hardly anything else make a table.
  const unsigned half_perimeter = box.width() + box.height();
  const unsigned area = box.width() * box.height();
  return half_perimeter * line_length_factor > stats.line_length || drawn * line_length_factor > area;
}

void open_hints(POLY_REGN& region) {
  region.set_text_hint(Hint::undecided);
  region.set_table_hint(Hint::undecided);
  region.set_graphic_hint(Hint::undecided);
}

}  // namespace

void pdf_nontext_cleanup(POLY_REGN& region, const RegionMaps& maps) {
  if (region.text_hint() == Hint::no) return;
  for (POLY_BASE* node : region.children) {
    POLY_REGN* child = as_region(node);
    if (!child || (child->region_type != BOX_REGN && child->region_type != TABLE_REGN)) continue;
    const SubtreeStats stats = child_type_stats(*child);
    const double area = static_cast<double>(child->box.width()) * child->box.height();
    // A box of 1000 by 500 is left alone from 20000 pixels of text ink on.
    if (stats.text_ink_area >= static_cast<unsigned>(area * text_ink_share)) continue;

    if (child->region_type == BOX_REGN && is_box_of_graphics(stats)) {
      // The limit passed is one above the score of the whole box.
      retype_weak_text_regions(child->children, stats.text_score + 1);
      mark_line_outlines_in_node(region, *child, maps);
    } else if (child->region_type == TABLE_REGN && is_table_of_graphics(stats, child->box)) {
      open_hints(*child);
      demote_text_regions(child->children);
      draw_polygon_cells(*child, maps, cell::picture);
    } else {
      continue;
    }
    child->region_type = CONT_GR_REGN;
    // The flag goes to the parent region, not to the child that was retyped.
    region.set_flags(RegionFlag::own_outline, true);
  }
}

void retype_text_like_graphics(POLY_REGN& region, POLY_REGN& area) {
  const bool is_text_among_lines = area.region_type == NONBOX_REGN;
  // Among lines, the walk goes over the area's own children, and those that turn out to be text
  // move up to the region. Otherwise they are in the region already and only change their type.
  DLIST_ITERATOR<POLY_BASE> at(is_text_among_lines ? area.children : region.children);
  for (POLY_BASE* node = at.begin(); node;) {
    POLY_REGN* graphic = as_region(node);
    const bool is_text =
        graphic && has_text_share(*graphic) && (is_text_among_lines || area.box.contains(graphic->box));
    if (is_text) graphic->region_type = TEXT_REGN;
    if (is_text && is_text_among_lines) {
      // Removal leaves the iterator on the next node, so it must not be advanced again.
      region.add_child(at.remove());
      node = *at;
    } else {
      node = at.next();
    }
  }
}

void make_pictures_of_outlines(POLY_REGN& region, int resolution) {
  DLIST_ITERATOR<POLY_BASE> at(region.children);
  for (POLY_BASE* node = at.begin(); node; node = at.next()) {
    const int tag = node->get_tag();
    const bool is_rule = ClumpKind{tag} == ClumpKind::row || ClumpKind{tag} == ClumpKind::column;
    if (node->kind != POLYT_STEP || node->test_flag(NodeFlag::clump)) continue;
    if (tag != kStraightEdges && !is_rule) continue;
    // At 300 dpi the shorter side must be over 25 pixels, which leaves thin rules alone.
    if (std::min(node->box.width(), node->box.height()) <= resolution / 12) continue;

    POLY_REGN* picture = new POLY_REGN;
    picture->region_type = PICTURE_REGN;
    picture->set_box(node->box);
    picture->parent = &region;
    // The picture is put behind the outline before that is removed, so the iterator lands on the
    // picture and the loop's `next` steps past it. The outline has to be out of the region's list
    // before it becomes the picture's child.
    at.append_after(picture);
    at.remove();
    DLIST<POLY_BASE> inside;
    picture->nest_list(region.children, inside, picture);
    picture->add_child(node);
    picture->adopt_children(inside);
  }
}

}  // namespace tevk
