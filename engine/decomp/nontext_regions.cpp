/*
 * Cuts the non-text parts of a region out into regions of their own. The map's non-text cells are
 * traced to areas, white bands that cross them are opened, and the map is traced again. Each area
 * then collects groups and outlines from the region, and take_content decides by their ink whether
 * it stays; if not, dissolve hands its content back. ChildPlaces is an index of the region's
 * children, so every move of a child has to be repeated in it.
 */
#include "engine/decomp/nontext_regions.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/decomp/box_types.h"
#include "engine/decomp/child_places.h"
#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/decomposition_views.h"
#include "engine/decomp/gaps/gap_cutting.h"
#include "engine/decomp/maps/map_regions.h"
#include "engine/decomp/maps/page_map_merge.h"
#include "engine/decomp/pdf_graphics.h"
#include "engine/decomp/region_groups.h"
#include "engine/decomp/region_stats.h"
#include "engine/decomp/text_region_absorb.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/params/decomp.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

constexpr uint8_t kNonText = cell::doubtful | cell::speck | cell::picture;

INT_THRESHOLD least_content{400};        // pixels of all kinds
DOUBLE_THRESHOLD line_kind_weight{1.0};  // of the area of lines against the others
constexpr double kPdfLineShare = 0.8;

/// Takes the mark of bridged gaps from the white bands that cross an area.
class BandClearer {
 public:
  // Both maps are views: clearing changes the caller's map, and occupied_ points into cells_,
  // which therefore has to be declared before it.
  explicit BandClearer(const CellMap& classes)
      : classes_(classes), cells_(classes.width(), classes.height()), occupied_(cells_.map()) {}

  void clear_in(const POLY_REGN& area) {
    // The area must still be in pixels from the map's corner, as copy_map_to_regions makes it, and
    // not yet moved to the page.
    const I2BOX box(area.box.left / kCellSize, area.box.top / kCellSize, area.box.right / kCellSize,
                    area.box.bottom / kCellSize);
    // Wipes what an earlier area left behind. Cells in the box but outside the outline stay 0, so
    // they count as empty when gaps are looked for.
    for (int y = box.top; y < box.bottom; ++y) std::fill_n(occupied_.row(y) + box.left, box.width(), uint8_t{0});
    for_cells(area, box, [](uint8_t cell, uint8_t& occupied) { occupied = (cell & kNonText) != 0; });
    cut_map_gaps(classes_, kNonText, box, occupied_);
    for_cells(area, box, [](uint8_t& cell, uint8_t occupied) {
      if (occupied == kGapCell) cell &= static_cast<uint8_t>(~cell::bridged);
    });
  }

 private:
  /// Calls `visit` with the class and the occupied mark of each cell inside the outline.
  template <class Visit>
  void for_cells(const POLY_REGN& area, const I2BOX& box, Visit visit) {
    POLY_SCAN scan(area);
    for (int y = box.top; y < box.bottom; ++y) {
      // One pixel below the cells' top edge, so the scan runs inside the row and not along a
      // border that two rows share.
      const std::span<const int16_t> spans = scan.row_spans(kCellSize * y + 1);
      for (std::size_t i = 0; i < spans.size(); i += 2) {
        for (int x = spans[i] / kCellSize; x < spans[i + 1] / kCellSize; ++x) {
          visit(classes_.row(y)[x], occupied_.row(y)[x]);
        }
      }
    }
  }

  CellMap classes_;
  MapBuffer cells_;
  CellMap occupied_;
};

// The first tracing only serves to find the bands. Once their bridged marks are gone, parts that
// hung together by nothing else come out of the second tracing as separate areas.
DLIST<POLY_REGN> nontext_areas(const CellMap& classes) {
  BandClearer bands(classes);
  DLIST<POLY_REGN> whole = copy_map_to_regions(classes);
  while (POLY_REGN* area = whole.pop_front()) {
    bands.clear_in(*area);
    delete_poly(area);
  }
  DLIST<POLY_REGN> areas = copy_map_to_regions(classes);
  areas.sort(compare_area_desc);
  return areas;
}

/// Lets an area take what lies inside it from the region, and types it by that. False, and the region keeps what
/// matters, when it holds hardly anything but lines.
bool take_content(const DecompositionRun& run, POLY_REGN& region, ChildPlaces& places, POLY_REGN& area) {
  DLIST<POLY_BASE> inside;
  area.nest_nodes(places.find_in(area.box), region.children, inside);
  places.remove(inside);
  SubtreeStats stats;
  for (const POLY_BASE* node : area.children) stats += child_type_stats(*node);
  for (const POLY_BASE* node : inside) stats += child_type_stats(*node);

  const unsigned drawn = stats.solid_area + stats.line_art_area;
  const unsigned content = drawn + stats.text_ink_area;
  const double lines = stats.line_kind_area * line_kind_weight * (run.textual_pdf ? kPdfLineShare : 1.0);
  // Take 300 of drawn area, 200 of text ink and 600 of lines, at a weight of 1. Normally 600 > 500
  // refuses the area and all goes back. With textual PDF the lines weigh 480, which passes here
  // but exceeds the 300 drawn, so the next branch takes over.
  if (lines > content || content + stats.line_kind_area < static_cast<unsigned>(least_content)) {
    // The index comes first, because splice_front empties the list.
    places.add_front(inside);
    region.children.splice_front(inside);
    return false;
  }
  if (lines > drawn || (inside.empty() && area.children.empty())) {
    // Only nodes with non-text in them return to the region; the others are deleted for good.
    while (POLY_BASE* node = inside.pop_front()) {
      if (subtree_has_nontext(*node)) {
        region.children.append_at_end(node);
        places.add_back(node);
      } else {
        delete_poly(node);
      }
    }
    return false;
  }
  area.adopt_children(inside);
  type_nontext_region(run, stats, area);
  return true;
}

/// Gives an area's groups and outlines back to the region.
void dissolve(POLY_REGN& area, POLY_REGN& region, ChildPlaces& places, OPEN_GROUPS& groups) {
  // The index has to read the children before adopt_children takes them away, and the groups must
  // leave before the area is deleted.
  for (POLY_BASE* node : area.children) places.add_back(node);
  region.adopt_children(area.children);
  groups.put_behind(area.groups);
  delete_poly(&area);
}

}  // namespace

void extract_map_regions(const DecompositionRun& run, POLY_REGN& region, const RegionMaps& maps) {
  // A region that is already known to be graphic is typed as a whole and not split.
  if (region.graphic_hint() == Hint::yes && region.region_type != GRAPHIC_REGN) region.region_type = PICTURE_REGN;
  if (region.graphic_hint() != Hint::undecided) return;
  if (!run.separators.is_empty()) outlines_from_nontext_cells(region, maps);

  DLIST<POLY_REGN> areas = nontext_areas(maps.classes);
  if (areas.empty()) return;
  OPEN_GROUPS groups(region.groups, region.box);
  std::optional<ChildPlaces> places;  // not before the first area, often the only one, has taken its share
  while (POLY_REGN* area = areas.pop_front()) {
    if (run_is_cancelled()) {
      // This area has taken nothing yet and can be deleted. Further down it may hold groups of the
      // region, so a cancelled run adds it to the region instead.
      delete_poly(area);
      continue;
    }
    move_to_page(*area, maps);
    if (run.textual_pdf) absorb_small_text_regions(region.children, *area, run.image->y_resolution());
    collect_region_groups(groups, *area, SmallGroups::accept);
    if (run_is_cancelled()) {
      region.add_child(area);
      continue;
    }
    if (places) {
      // What the area took along with its groups has left the region, so the index must forget it.
      // An index built only now never had it.
      places->remove(area->children);
    } else {
      places.emplace(region);
    }
    const bool is_content = take_content(run, region, *places, *area);
    if (run.textual_pdf && (!is_content || area->region_type == NONBOX_REGN)) {
      retype_text_like_graphics(region, *area);
      // Retyping may change the region's children, so the index is built afresh, before the area
      // or its content is added to it below.
      places.emplace(region);
    }
    if (is_content) {
      region.add_child(area);
      places->add_back(area);
    } else {
      dissolve(*area, region, *places, groups);
    }
  }
}

DLIST<POLY_REGN> copy_map_to_regions(const CellMap& classes) {
  OwnedNodes tree;
  trace_cells(classes, kNonText | cell::bridged, tree);
  if (pparse_display_clumps) show_map_outlines(tree, I2COORD(classes.width(), classes.height()));
  DLIST<POLY_REGN> regions;
  // Only outlines directly below the root become regions; what is nested deeper isn't visited.
  // Their type is provisional until take_content sets it.
  for (const POLY_BASE* outline : tree.front()->children) {
    const POLY_STEP* chain = as_chain(outline);
    if (!chain || chain->area <= 0) continue;
    POLY_REGN* region = new POLY_REGN;
    regions.append_at_end(region);
    region->region_type = GRAPHIC_REGN;
    outline_to_region_polygon(*region, *chain, kCellSize);
  }
  return regions;
}

}  // namespace tevk
