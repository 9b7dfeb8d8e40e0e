/*
 * Turns the sorted records into regions and hangs them into the tree, which takes them over with
 * add_child. number_tagged_zones has to run before the item and paragraph regions are made, as
 * these copy the order numbers. make_container_regions has to run before the others, as
 * region_around follows the region pointer of a container. Discarded records get no region.
 */
#include "engine/pdf/tags/tagged_regions.h"

#include <algorithm>
#include <memory>

#include "engine/pdf/tags/item_growth.h"

namespace tevk {
namespace {

// Finds the parent for a record's region: that of its live container if it has one, else that of
// its host. On the way, a record without a host is given the first root region for good.
POLY_REGN& region_around(TAGZONE_STATE& state, TZ_RECORD& record) {
  if (!record.host) record.host = &state.root.front();
  const TZ_CONTAINER* container = record.live_container();
  return container ? *container->region : *record.host->region;
}

void set_hints(POLY_REGN& region, Hint text, Hint table, Hint graphic) {
  region.set_text_hint(text);
  region.set_table_hint(table);
  region.set_graphic_hint(graphic);
}

/// In the outline of a record's first piece; null when it has none.
std::unique_ptr<POLY_REGN> region_of(const TZ_RECORD& record, REGION_TYPE type) {
  std::vector<I2COORD> corners = record.shape.GetNodeArray();
  if (corners.size() < 4) return nullptr;
  // The first corner stays and the direction turns: a, b, c, d becomes a, d, c, b.
  std::reverse(corners.begin() + 1, corners.end());  // outlines run down first
  auto region = std::make_unique<POLY_REGN>();
  region->region_type = type;
  region->set_corners(corners);
  region->set_flags(RegionFlag::protected_zone, true);
  region->zone_field = static_cast<uint16_t>(record.section);
  return region;
}

void add_item_region(POLY_REGN& parent, const TZ_ITEMS& items, const I2BOX& item) {
  auto* region = new POLY_REGN;
  region->region_type = TEXT_REGN;
  set_hints(*region, Hint::yes, Hint::no, Hint::no);
  region->set_flags(RegionFlag::cell, true);
  region->zone_field = static_cast<uint16_t>(items.section);
  region->order_index = items.order;
  region->set_box(item);
  parent.add_child(region);
}

}  // namespace

void number_tagged_zones(TAGZONE_STATE& state) {
  int number = 0;
  const auto number_those = [&number](auto& records, int order) {
    for (auto& record : records) {
      if (!record.discarded && record.order == order) record.order = ++number;
    }
  };
  // Orders still to be numbered are negative and count down from -1. Paragraphs at -1 and -3 and a
  // list at -2 become 1, 3 and 2. Records that share an order get a number each, items before
  // paragraphs. The new numbers are positive, so no later pass matches them again.
  for (int order = -1; order >= state.last_order; --order) {
    number_those(state.items, order);
    number_those(state.paragraphs, order);
  }
}

void make_container_regions(TAGZONE_STATE& state) {
  for (TZ_CONTAINER& container : state.containers) {
    if (container.discarded) continue;
    if (!container.host) container.host = &state.root.front();
    // The container keeps the pointer for region_around, while the region belongs to the tree.
    container.region = new POLY_REGN;
    container.region->region_type = BOX_REGN;
    container.region->set_flags(RegionFlag::protected_zone, true);
    container.region->set_box(container.box);
    container.host->region->add_child(container.region);
  }
}

void make_item_regions(TAGZONE_STATE& state) {
  ItemGrowth growth(state);
  for (TZ_ITEMS& items : state.items) {
    if (items.discarded) continue;
    // Must come before the boxes are read for the regions below.
    growth.grow(items);
    // Tables need this call too, although they hang below the host and not below this parent: it
    // fills in a missing host.
    POLY_REGN& parent = region_around(state, items);
    if (!items.is_table) {
      for (const I2BOX& item : items.items) add_item_region(parent, items, item);
      continue;
    }
    auto* table = new POLY_REGN;
    table->region_type = CONT_REGN;
    table->set_flags(RegionFlag::protected_zone, true);
    table->order_index = items.order;
    table->set_box(items.box);
    items.host->region->add_child(table);
    // A table is done with once it has its region, so create_zones_from_tags makes no zone for it;
    // a list stays and gets one.
    items.discarded = true;
    state.holder_shape.Insert(to_rect(items.box));
  }
}

void make_graphic_regions(TAGZONE_STATE& state) {
  for (TZ_GRAPHIC& graphic : state.graphics) {
    // An outline with fewer than four corners gives no region either.
    auto region = graphic.discarded ? nullptr : region_of(graphic, PICTURE_REGN);
    if (!region) continue;
    set_hints(*region, Hint::no, Hint::no, Hint::yes);
    region_around(state, graphic).add_child(region.release());
  }
}

void make_paragbox_regions(TAGZONE_STATE& state) {
  for (TZ_PARAGBOX& box : state.paragraphs) {
    auto region = box.discarded ? nullptr : region_of(box, TEXT_REGN);
    if (!region) continue;
    set_hints(*region, Hint::yes, Hint::no, Hint::no);
    region->set_flags(RegionFlag::whole_paragraph, box.intact);
    region->order_index = box.order;
    region_around(state, box).add_child(region.release());
  }
}

}  // namespace tevk
