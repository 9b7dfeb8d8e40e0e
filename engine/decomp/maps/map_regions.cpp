/*
 * Converts between class maps and regions. Cells with the wanted marks become a one-bit image
 * whose contours are traced into a tree, and chains from such a tree are scaled from cells to
 * pixels as regions. These count from the map's corner until they are moved to the page. In the
 * other direction, a region tree is walked to set or clear picture marks.
 */
#include "engine/decomp/maps/map_regions.h"

#include "engine/decomp/limits.h"
#include "engine/decomp/maps/cell_words.h"
#include "engine/decomp/maps/map_counts.h"
#include "engine/decomp/maps/map_drawing.h"
#include "engine/decomp/region_clip.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/regions/region.h"
#include "host/image/image.h"

namespace tevk {
namespace {

/// Answers null for what is no chain.
POLY_REGN* append_region(const POLY_BASE& outline, REGION_TYPE type, DLIST<POLY_REGN>& regions) {
  const POLY_STEP* chain = as_chain(&outline);
  if (!chain) return nullptr;
  POLY_REGN* region = new POLY_REGN;
  regions.append_at_end(region);
  region->region_type = type;
  outline_to_region_polygon(*region, *chain, kCellSize);
  return region;
}

void append_text_region(const POLY_BASE& outline, const CellMap& classes, DLIST<POLY_REGN>& regions) {
  POLY_REGN* region = append_region(outline, TEXT_REGN, regions);
  // The direction is read while the polygon still counts from the map's corner, as
  // `runs_vertically` expects. After `move_to_page` it would look at the wrong cells.
  if (region) region->set_flags(RegionFlag::vertical_text, runs_vertically(*region, classes));
}

// The three kinds handled here aren't entered; other regions are searched further until `levels`
// runs out. Children are drawn in list order, so where they overlap the later one decides.
void draw_regions(const POLY_BASE& node, const RegionMaps& maps, int levels) {
  if (levels == 0) return;
  for (const POLY_BASE* child : node.children) {
    const POLY_REGN* region = as_region(child);
    if (!region) continue;
    switch (region->region_type) {
      case TEXT_REGN:
      case CONT_REGN:
        fill_polygon_cells(*region, maps, cell::picture, CellChange::clear);
        break;
      case CONT_GR_REGN:
        fill_polygon_cells(*region, maps, cell::picture);
        break;
      default:
        draw_regions(*region, maps, levels - 1);
    }
  }
}

}  // namespace

void trace_cells(const CellMap& classes, uint8_t bits, DLIST<POLY_BASE>& tree) {
  CImage image(classes.width(), classes.height(), 1);
  for (int y = 0; y < classes.height(); ++y) {
    const uint8_t* cells = classes.row(y);
    uint8_t* pixels = image.row(y);
    for (int x = 0; x < classes.width(); x += kWordCells) {
      const uint64_t word = cells_from(cells, classes.width(), x);
      // The product puts the mark of each cell into the top byte, that of the first one highest.
      pixels[x / 8] = (cells_with(word, bits) & ~cells_with(word, cell::line)) * 0x8040201008040201 >> 56;
    }
  }
  // The root has to be in the tree before tracing; callers take the outlines from the children of
  // its front node.
  make_page_outline(image.x_size(), image.y_size(), tree);
  trace_block_contours(PIXELS(&image), tree, false);
}

void regions_from_map(const CellMap& classes, MapLevels levels, DLIST<POLY_REGN>& regions) {
  OwnedNodes tree;
  trace_cells(classes, cell::doubtful | cell::text_area, tree);
  for (const POLY_BASE* outer : tree.front()->children) {
    append_text_region(*outer, classes, regions);
    if (levels == MapLevels::outer) continue;
    // Goes no deeper than the holes: what lies inside a hole gets no region of its own.
    for (const POLY_BASE* hole : outer->children) append_text_region(*hole, classes, regions);
  }
}

void graphic_regions_for_outlines(const DLIST<POLY_BASE>& outlines, DLIST<POLY_REGN>& regions) {
  for (const POLY_BASE* root : outlines) {
    for_subtree(*root, [&regions](const POLY_BASE& node) {
      if (node.area > 0 && node.box.width() > 1 && node.box.height() > 1) append_region(node, GRAPHIC_REGN, regions);
    });
  }
}

void move_to_page(POLY_VECT& outline, const RegionMaps& maps) {
  // The last cells of a huge page may reach beyond the last coordinate.
  constexpr int kLastCoordinate = 32767;
  // Clipping comes before the shift, so no coordinate passes the limit on the way. With an origin
  // at 32000, 767 pixels remain.
  clip_outline_to_box(outline, {0, 0, kLastCoordinate - maps.origin.x, kLastCoordinate - maps.origin.y});
  outline.translate(maps.origin);
}

void draw_region_map(const POLY_BASE& node, const RegionMaps& maps) { draw_regions(node, maps, kDeepestRegions); }

}  // namespace tevk
