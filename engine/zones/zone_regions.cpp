/*
 * Turns marked zones into regions and sorts them into a tree. A zone's type decides the region's
 * type and its hints for text, tables and graphics; the place in the tree follows from which
 * regions lie inside which. Callers pass the list of top regions, whose front one serves as the
 * parent of zones that can't hold others.
 */
#include "engine/zones/zone_regions.h"

#include "engine/model/regions/region.h"
#include "host/base/list_moves.h"
#include "host/page/page_descriptor.h"

namespace tevk {
namespace {

struct Content {
  REGION_TYPE type;
  Hint text;
  Hint table;
  Hint graphic;
};

Content content_of(ZONETYPE type) {
  constexpr uint32_t kFirstOwn = 128, kLastOwn = 255;  // kinds of pictures that hosts tell apart
  // The hosts' own picture types are treated as WT_GRAPHIC, so 130 gives a graphic region. Types
  // without a case become noise, in which nothing is looked for.
  switch (type >= kFirstOwn && type <= kLastOwn ? WT_GRAPHIC : type) {
    case WT_FLOW:
    case WT_FORM:
      return {TEXT_REGN, Hint::yes, Hint::no, Hint::no};
    case WT_TABLE:
      return {TABLE_REGN, Hint::undecided, Hint::yes, Hint::no};
    case WT_GRAPHIC:
      return {GRAPHIC_REGN, Hint::no, Hint::no, Hint::yes};
    case WT_AUTO:
      return {CONT_REGN, Hint::undecided, Hint::undecided, Hint::undecided};
    default:
      return {NOISE_REGN, Hint::no, Hint::no, Hint::no};
  }
}

void set_content(POLY_REGN& region, const Content& content) {
  region.region_type = content.type;
  region.set_text_hint(content.text);
  region.set_table_hint(content.table);
  region.set_graphic_hint(content.graphic);
}

/// What a page descriptor says of one kind of content.
Hint hint_of(uint32_t search) {
  // kNotSearched wins when both bits are set.
  return search & kNotSearched ? Hint::no : search & kSureContent ? Hint::yes : Hint::undecided;
}

POLY_REGN* first_around(const POLY_REGN& region, const DLIST<POLY_BASE>& nodes) {
  for (POLY_BASE* node : nodes) {
    POLY_REGN* around = as_region(node);
    if (around && region.inside(*around)) return around;
  }
  return nullptr;
}

/// Makes children of the regions that lie inside.
void take_regions_inside(POLY_REGN& region, DLIST<POLY_BASE>& nodes) {
  const auto is_inside = [&region](const POLY_BASE& node) {
    const POLY_REGN* other = as_region(&node);
    return other && other->inside(region);
  };
  take_matching(nodes, is_inside, [&region](POLY_BASE* node) { region.add_child(node); });
}

void describe(POLY_REGN& region, const ZoneRegion& zone) {
  set_content(region, content_of(zone.type));
  region.set_flags(RegionFlag::keeps_box, true);
  region.user_zone = zone.user_zone;
  region.zone_attribute = zone.attribute;
}

}  // namespace

void region_hints_from_zone_flags(POLY_REGN& region, uint32_t descriptor) {
  Content content{CONT_REGN, Hint::undecided, Hint::no, Hint::no};
  // With kNoBlockZones the hints for all three kinds are no.
  if (descriptor & kNoBlockZones) {
    content.text = Hint::no;
  } else if (!(table_search(descriptor) & kSureContent)) {
    content.text = hint_of(text_search(descriptor));
    content.table = hint_of(table_search(descriptor));
    content.graphic = hint_of(graphic_search(descriptor));
  }
  set_content(region, content);
}

void add_zone_region(POLY_REGN* region, const ZoneRegion& zone, DLIST<POLY_BASE>& regions) {
  describe(*region, zone);
  const bool may_hold_others = zone.type == WT_TABLE || zone.type == WT_AUTO || zone.type == WT_IGNORE;
  // Such a zone goes straight below the front region, without a search for a smaller one around
  // it. Only when the list is empty does it go on to be appended.
  if (!regions.empty() && !may_hold_others) return regions.front()->add_child(region);

  POLY_REGN* parent = nullptr;
  while (POLY_REGN* around = first_around(*region, parent ? parent->children : regions)) parent = around;
  // The loop above went down one level at a time until no region there held this one. Regions of
  // that level that lie inside must move before this one is added, so that it isn't itself among
  // those looked through.
  take_regions_inside(*region, parent ? parent->children : regions);
  if (parent) {
    parent->add_child(region);
  } else {
    regions.append_at_end(region);
  }
}

void add_zone_region_list(DLIST<POLY_BASE>& pieces, const ZoneRegion& zone, DLIST<POLY_BASE>& regions) {
  // Ends when the list is empty, or at the first node that isn't a region.
  while (POLY_REGN* piece = as_region(pieces.pop_front())) {
    for (POLY_BASE* hole : piece->children) {
      // Holes don't belong to the zone, so they're marked like an ignored zone.
      if (POLY_REGN* region = as_region(hole)) set_content(*region, content_of(WT_IGNORE));
    }
    describe(*piece, zone);
    if (regions.empty()) {
      // This piece is now the front one, so the pieces after it become its children.
      regions.append_at_end(piece);
    } else {
      regions.front()->add_child(piece);
    }
  }
}

}  // namespace tevk
