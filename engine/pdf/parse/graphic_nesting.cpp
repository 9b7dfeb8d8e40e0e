/*
 * Hangs graphics found apart from the outline tree, and regions made from user zones, into that
 * tree, and then redraws the loose outlines of each graphic as one. Found graphics go to the
 * innermost region that holds nearly all of them and take along the nodes of that region that lie
 * in them; those that no region holds are freed. User zones pass through place_region, which picks
 * the holder or deletes the region. The last step works on a small image of its own, so outlines
 * are shifted to its origin and back.
 */
#include "engine/pdf/parse/graphic_nesting.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

#include "engine/lines/cutting/outline_point.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/outline_ink.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/pdf/parse/outline_regions.h"
#include "host/base/list_moves.h"
#include "host/base/parameter.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

INT_THRESHOLD pparse_PDF_displayunion{0};

void show_union(CImage& ink) {
  if (!pparse_PDF_displayunion) return;
  if (const auto window = MANWIN::create_over(PIXELS(&ink), "union_poly_steps")) window->update();
}

/// Moves the children of a region that stand in a new one below it.
void adopt_nodes_inside(POLY_REGN& region, POLY_REGN& inner) {
  constexpr int kFringe = 10;  // pixels
  const I2BOX around = widened(inner.box, kFringe);
  const auto is_inside = [&](const POLY_BASE& node) {
    if (!around.contains(node.box)) return false;
    const POLY_STEP* const chain = as_chain(&node);
    // An outline counts by a point on itself, since the centre of the box of a ring or an L may
    // lie outside its ink; other nodes count by the centre of their box.
    return inner.contains_point(chain ? outline_mid_height_point(*chain) : node.box.centre()) != 0;
  };
  DLIST<POLY_BASE> inside;
  take_matching(region.children, is_inside, [&inside](POLY_BASE* node) { inside.append_at_end(node); });
  // The box is kept over the adoption, because nodes may reach up to 10 pixels beyond it and must
  // not change it.
  const I2BOX box = inner.box;
  inner.adopt_children(inside);
  inner.box = box;
}

// Outlines with children, and those flagged as part of a rule line, are left as they are.
bool is_piece(const POLY_BASE& node) {
  return node.kind == POLYT_STEP && node.children.empty() && !node.test_flag(NodeFlag::line_part);
}

void unite_pieces(POLY_REGN& graphic) {
  OwnedNodes pieces;
  take_matching(graphic.children, is_piece, [&pieces](POLY_BASE* piece) { pieces.append_at_end(piece); });
  if (pieces.empty()) return;
  I2BOX area;
  for (const POLY_BASE* piece : pieces) area |= piece->box;
  const I2COORD corner = area.top_left();
  // The pieces move to the origin so that the image need only be as large as the area they cover;
  // the new outlines are moved back by the same corner below.
  for (POLY_BASE* piece : pieces) piece->translate(-corner);
  CImage ink = ink_of_chains(pieces, CImage(area.width(), area.height(), 1), [](const POLY_BASE&) { return true; });
  show_union(ink);
  OwnedNodes united;
  POLY_REGN& root = make_page_outline(ink.x_size(), ink.y_size(), united);
  trace_block_contours(PIXELS(&ink), united, false);
  for (POLY_BASE* outline : root.children) outline->translate(corner);
  graphic.adopt_children(root.children);
}

struct ZoneContent {
  REGION_TYPE type;
  Hint text;
  Hint table;
  Hint graphic;
};

/// Nothing for text and tables, whose regions come from the zones found.
std::optional<ZoneContent> content_of(const CZone& zone) {
  constexpr int kOtherReader = 4;
  switch (zone.type) {
    case WT_GRAPHIC:
      return ZoneContent{GRAPHIC_REGN, Hint::no, Hint::no, Hint::yes};
    case WT_AUTO:
      return ZoneContent{CONT_REGN, Hint::undecided, Hint::undecided, Hint::undecided};
    case WT_IGNORE:
    case WT_FORM:
      return ZoneContent{NOISE_REGN, Hint::no, Hint::no, Hint::no};
    case WT_FLOW:
      // Only this filling turns a flow zone into noise; other flow zones give nothing, like text.
      if (zone.filling == kOtherReader) return ZoneContent{NOISE_REGN, Hint::no, Hint::no, Hint::no};
      return {};
    default:
      return {};
  }
}

}  // namespace

void nest_graphic_regions(DLIST<POLY_BASE>& tree, DLIST<POLY_BASE>& graphics) {
  const std::vector<POLY_REGN*> regions = regions_of(tree);
  for (POLY_REGN* region : regions | std::views::reverse) {  // the innermost first
    const auto is_inside = [region](const POLY_BASE& node) {
      // With an area of 5000, at least 4950 must be shared. The area is signed, hence abs.
      return 100 * common_area(*region, *as_region(&node)) >= 99 * int64_t{std::abs(node.area)};
    };
    // A match leaves the list at once, so regions further out, which come later in this loop,
    // can't claim it too.
    take_matching(graphics, is_inside, [region](POLY_BASE* node) {
      adopt_nodes_inside(*region, *as_region(node));
      region->add_child(node);
    });
  }
  delete_poly_list(graphics);
}

void add_user_zone_regions(DLIST<POLY_BASE>& tree, const CPage& page) {
  for (int i = 0; i < page.UserZoneCount(); ++i) {
    const CZone& zone = page.UserZone(i);
    const std::optional<ZoneContent> content = content_of(zone);
    if (!content) continue;
    DLIST<POLY_BASE> pieces = outlines_of(zone);
    while (POLY_REGN* region = as_region(pieces.pop_front())) {
      region->region_type = content->type;
      region->set_text_hint(content->text);
      region->set_table_hint(content->table);
      region->set_graphic_hint(content->graphic);
      region->user_zone = i;
      region->zone_attribute = zone.attribute;
      // All fields are set before this call, since it deletes the region when no tree takes it.
      place_region(tree, region, Holders::no_text);
    }
  }
}

void unite_graphic_outlines(DLIST<POLY_BASE>& tree) {
  for (POLY_REGN* region : regions_of(tree)) {
    if (region->is_graphic()) unite_pieces(*region);
  }
}

}  // namespace tevk
