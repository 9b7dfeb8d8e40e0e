/*
 * Settles the room between regions under the same parent. For one region at a time,
 * trim_neighbours either moves the neighbours it runs into below it, as parts of a graphic, or
 * cuts and limits the lines of those that overlap it. The Neighbourhood that lists them has to
 * forget its list after such a move. Parts stay in the page's lists, marked CONT_GR_REGN, until
 * drop_parts_of_graphics runs.
 */
#include "engine/regions/outlines/sibling_trimming.h"

#include <algorithm>
#include <iterator>

#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_lines.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/regions/region.h"
#include "engine/regions/graphics/text_tests.h"
#include "engine/regions/outlines/line_cutting.h"
#include "engine/regions/outlines/region_boxes.h"
#include "engine/run/run_state.h"
#include "host/base/list_moves.h"

namespace tevk {
namespace {

/// Takes into a graphic what its box lies over, and what that lies over, and leaves the other neighbours in `open`.
/// False when something has to stay apart.
bool take_in_neighbours(POLY_REGN& region, std::vector<POLY_REGN*>& open, Neighbourhood& neighbourhood,
                        BlockingPage& page) {
  std::vector<POLY_REGN*> taken;
  for (POLY_REGN* neighbour : open) {
    // Lines are cut before they are tested against the reach below. The cuts remain even when the
    // answer is false.
    if (is_drawn(*neighbour) && neighbour->region_type != CONT_TABLE_REGN) cut_lines_at_box(*neighbour, region.box);
  }
  I2BOX reach = region.box;
  // Each part taken widens the reach, so the rest is tested again until a pass takes nothing. With
  // 3 open, count starts at 4 to let the first pass run; if one goes, 2 < 3 brings another.
  for (std::size_t count = open.size() + 1; open.size() < count;) {
    count = open.size();
    for (POLY_REGN*& neighbour : open) {
      if (!has_line_in(*neighbour, reach)) continue;
      if (!region.is_graphic() || !graphic_may_absorb(region, *neighbour, page)) return false;
      if (page.textual_pdf && neighbour->region_type == TEXT_REGN) return false;
      reach |= neighbour->box;
      taken.push_back(std::exchange(neighbour, nullptr));
    }
    std::erase(open, nullptr);
  }
  // Nothing is moved until no neighbour objects, so a false answer leaves the tree and the types
  // alone.
  for (POLY_REGN* part : taken) {
    part->region_type = CONT_GR_REGN;
    siblings_of(page, *part).remove(part);
    region.add_child(part);
  }
  if (taken.empty()) return true;
  neighbourhood.forget();
  region_single_line(region);
  return true;
}

/// Keeps the reach of the lines beside a box out of it.
void limit_lines_at(const I2BOX& box, const DLIST<TEXT_LINE>& lines) {
  for (TEXT_LINE* line : lines) {
    if (line->box.v_overlap(box) <= 0 || line->box.right <= line->box.left) continue;
    // With a box from 100 to 200, a line from 20 to 90 that reaches to 150 is limited to 100. A
    // line ending at 120 gets 120, as the limit isn't set inside the line itself.
    if (line->box.right < box.right && box.left < line->outer_right) {
      line->outer_right = std::max(box.left, line->box.right);
    }
    if (box.left < line->box.left && line->outer_left < box.right) {
      line->outer_left = std::min(box.right, line->box.left);
    }
  }
}

}  // namespace

std::vector<POLY_REGN*> neighbours_of(const POLY_REGN& region) { return Neighbourhood().of(region); }

std::vector<POLY_REGN*> Neighbourhood::of(const POLY_REGN& region) {
  if (!region.parent) return {};
  if (region.parent != parent_) {
    parent_ = region.parent;
    regions_.clear();
    for (POLY_BASE* node : parent_->children) {
      if (POLY_REGN* inner = as_region(node)) regions_.push_back(inner);
    }
  }
  std::vector<POLY_REGN*> neighbours;
  // Noise is left out at each call and not when the list is built, since a type may change while
  // the list is kept.
  std::ranges::copy_if(regions_, std::back_inserter(neighbours), [&region](const POLY_REGN* other) {
    return other != &region && other->region_type != NOISE_REGN;
  });
  return neighbours;
}

bool is_drawn(const POLY_REGN& region) {
  return region.is_graphic() || region.region_type == NONBOX_REGN || region.region_type == CONT_TABLE_REGN;
}

void trim_neighbours(POLY_REGN& region, Neighbourhood& neighbourhood, BlockingPage& page) {
  end_if_cancelled();
  const bool is_open = region.test_flags(RegionFlag::trimming) && region.region_type != CONT_GR_REGN;
  std::vector<POLY_REGN*> neighbours = is_open ? neighbourhood.of(region) : std::vector<POLY_REGN*>();
  if (!is_open || !take_in_neighbours(region, neighbours, neighbourhood, page)) {
    region.set_flags(RegionFlag::trimming, false);
    return;
  }
  for (POLY_REGN* neighbour : neighbours) {
    if (!neighbour->box.overlaps(region.box)) continue;
    if (is_drawn(*neighbour)) cut_lines_at_text(*neighbour, region.text_lines);
    limit_lines_at(region.box, neighbour->text_lines);
    // The neighbour has given way and doesn't trim in its turn while the flag is off.
    neighbour->set_flags(RegionFlag::trimming, false);
  }
}

void drop_parts_of_graphics(BlockingPage& page) {
  const auto is_part = [](const POLY_REGN& region) { return region.region_type == CONT_GR_REGN; };
  for (ISLIST<POLY_REGN>* regions : {&page.other_regions, &page.text_regions}) {
    // The callback frees nothing: the parts live on in the tree below their graphic.
    take_matching(*regions, is_part, [](POLY_REGN*) {});
  }
}

}  // namespace tevk
