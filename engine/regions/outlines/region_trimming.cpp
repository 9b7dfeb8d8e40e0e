// Where text and a graphic share a place, and the graphic belongs there, the text gives way.
#include "engine/regions/outlines/region_trimming.h"

#include <cstdlib>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_lines.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/regions/region.h"
#include "engine/regions/graphics/text_tests.h"
#include "engine/regions/outlines/region_boxes.h"
#include "engine/regions/outlines/text_polygon.h"
#include "host/image/image.h"

namespace tevk {
namespace {

using RegionIterator = ISLIST_ITERATOR<POLY_REGN>;

constexpr int kMostLinesBeside = 3;  // of a text that a graphic is cut out of

bool is_at_least(const I2BOX& box, int size) { return box.width() >= size && box.height() >= size; }

/// Whether a graphic stands in a long column with hardly any text in its rows.
bool is_inset_in_column(const POLY_REGN& text, const I2BOX& graphic, const POLY_BASE* column, int resolution) {
  constexpr std::size_t kFewestLines = 10;
  constexpr int kMostMembersInside = 10;
  const I2BOX& box = text.box;
  if (!column || !is_at_least(graphic, resolution / 2) || !is_at_least(box, resolution) ||
      graphic.right > box.right - box.width() / 3 || graphic.bottom > box.bottom - box.height() / 3 ||
      text.text_lines.size() < kFewestLines || std::abs(box.left - column->box.left) > resolution / 10) {
    return false;
  }
  int lines = 0, members = 0;
  for (const TEXT_LINE* line : text.text_lines) {
    if (!line->box.overlaps(graphic) || 0.8 * line->box.height() > line->box.v_overlap(graphic)) continue;
    if (line->box.left < box.left + resolution / 2) return false;
    ++lines;
    for (const CHAR_GROUP* member : bk_line_of(*line)->members) members += graphic.contains(member->box);
    if (members > kMostMembersInside) return false;
  }
  return lines <= kMostLinesBeside;
}

/// Whether a text is a part of the graphic that it stands in, as all other text there.
bool is_label_in(const POLY_REGN& graphic, const POLY_REGN& text, const BlockingPage& page) {
  const int resolution = page.image.y_resolution();
  I2BOX reach = graphic.box;
  reach.outset(resolution / 30, resolution / 30);
  if (!is_at_least(graphic.box, resolution) || !region_not_text_like(text) || !reach.contains(text.box)) return false;
  for (const POLY_REGN* other : page.text_regions) {
    if (other == &text || !other->box.overlaps(reach) || graphic.contains_box(other->box)) continue;
    const bool is_label = reach.contains(other->box) && other->text_hint() != Hint::yes && region_not_text_like(*other);
    if (!is_label) return false;
  }
  return true;
}

/// Whether a graphic covers all that its box has in common with a text that hardly looks like one.
bool covers(const POLY_REGN& graphic, const POLY_REGN& text, int resolution) {
  const I2BOX &box = graphic.box, &other = text.box;
  return is_at_least(box, resolution) && region_not_text_like(text) &&
         graphic.box_overlap_area(other) == box.v_overlap(other) * box.h_overlap(other);
}

bool belongs_in_place_of(const POLY_REGN& graphic, const POLY_REGN& text, const BlockingPage& page) {
  const int resolution = page.image.y_resolution();
  return is_inset_in_column(text, graphic.box, find_enclosing_zone(text, page), resolution) ||
         is_label_in(graphic, text, page) || covers(graphic, text, resolution);
}

/// Whether the text would lose more than a few letters to the box.
bool has_much_text_in(const POLY_REGN& text, const I2BOX& box) {
  constexpr int kMostMembers = 5;
  constexpr int kSpeckSize = 4;  // pixels
  int lines = 0, members = 0;
  for (const TEXT_LINE* line : text.text_lines) {
    if (!line->box.overlaps(box)) continue;
    if (++lines > kMostLinesBeside) return true;
    for (const CHAR_GROUP* member : bk_line_of(*line)->members) {
      members += box.contains(member->box) && member->box.width() > kSpeckSize && member->box.height() > kSpeckSize;
    }
  }
  return members > kMostMembers;
}

/// Calls `drop` with an iterator on each group that lies in the box; whether there was one.
template <class Drop>
bool drop_groups_in(const I2BOX& box, DLIST<CHAR_GROUP>& groups, Drop drop) {
  const std::size_t count = groups.size();
  DLIST_ITERATOR<CHAR_GROUP> at(groups);
  at.begin();
  while (const CHAR_GROUP* group = *at) {
    if (box.contains(group->box)) {
      drop(at);
    } else {
      at.next();
    }
  }
  return groups.size() < count;
}

bool drop_members_in(const I2BOX& box, POLY_REGN& text) {
  bool has_dropped = false;
  for (const TEXT_LINE* text_line : text.text_lines) {
    if (!text_line->box.overlaps(box)) continue;
    BK_LINE& line = *bk_line_of(*text_line);
    for (DLIST<CHAR_GROUP>* members : {&line.members, &line.held_out, &line.set_aside}) {
      has_dropped |= drop_groups_in(box, *members, [&line](auto& at) { drop_member(line, at); });
    }
  }
  for (DLIST<CHAR_GROUP>* groups : {&text.groups, &text.loose_groups}) {
    has_dropped |= drop_groups_in(box, *groups, [](auto& at) { group_free(at.remove()); });
  }
  return has_dropped;
}

std::vector<POLY_BASE*> nodes_inside(const POLY_REGN& graphic, const POLY_REGN& text) {
  std::vector<POLY_BASE*> nodes;
  for (POLY_BASE* node : text.children) {
    if (graphic.box.contains(node->box) && !lies_in(graphic, *node)) nodes.push_back(node);
  }
  return nodes;
}

/// Cuts the graphic's box out of the text that the iterator stands on. False when that leaves it as it was.
bool cut_out(BlockingPage& page, POLY_REGN& graphic, RegionIterator& at) {
  POLY_REGN& text = **at;
  if (has_much_text_in(text, graphic.box)) return false;
  const std::vector<POLY_BASE*> nodes = nodes_inside(graphic, text);
  if (!drop_members_in(graphic.box, text) && nodes.empty()) return false;

  const bool has_text_left = box_region_lines(text, page.text_regions);
  move_nodes(nodes, graphic);
  if (has_text_left) {
    for (POLY_REGN* split_off : polygon_from_lines(text, page.skew)) at.insert(split_off);
  } else {
    text.region_type = NOISE_REGN;
  }
  return true;
}

int cut_out_of_text(BlockingPage& page, POLY_REGN& graphic) {
  int count = 0;
  RegionIterator at(page.text_regions);
  at.begin();
  while (const POLY_REGN* text = *at) {
    const bool is_cut = text->text_hint() != Hint::yes && text->box_overlap_area(graphic.box) != 0 &&
                        belongs_in_place_of(graphic, *text, page) && cut_out(page, graphic, at);
    count += is_cut;
    if (is_cut && text->region_type == NOISE_REGN) {
      at.remove();
    } else {
      at.next();
    }
  }
  return count;
}

}  // namespace

POLY_BASE* find_enclosing_zone(const POLY_REGN& region, const BlockingPage& page) {
  const int margin = page.image.y_resolution() / 20;
  for (POLY_BASE* column : page.margins) {
    I2BOX reach = column->box;
    reach.outset(margin, margin);
    if (reach.contains(region.box)) return column;
  }
  return nullptr;
}

int trim_regions(BlockingPage& page) {
  int count = 0;
  for (POLY_REGN* region : page.other_regions) {
    const int cuts = region->is_graphic() ? cut_out_of_text(page, *region) : 0;
    if (cuts > 0) region_single_line(*region);
    count += cuts;
  }
  return count;
}

}  // namespace tevk
