/*
 * Brings the separators of a whole page into the map of one region, and turns the region's picture
 * cells into outlines. The separators inside the region are copied to a scratch map and corrected
 * by its child regions. Depending on the stage, they then either displace text marks or fill just
 * cells without text or lines. Outlines are made from the region's own map, so they show merged
 * separators if the merge has run before.
 */
#include "engine/decomp/maps/page_map_merge.h"

#include <algorithm>

#include "engine/decomp/maps/map_regions.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

/// Whether cells that aren't text lose that mark first where the page's map has none.
INT_THRESHOLD drops_old_marks{0};

constexpr uint8_t kNonText = cell::doubtful | cell::speck | cell::picture | cell::bridged;
constexpr uint8_t kNotNonText = static_cast<uint8_t>(~kNonText);

/// The page's separators inside the region, without those in its text regions.
void draw_separators(const CellMap& separators, const POLY_REGN& region, const CellMap& page) {
  POLY_SCAN scan(region);
  for (int y = region.box.top; y <= region.box.bottom; y += kCellSize) {
    const std::span<const int16_t> spans = scan.row_spans(y);
    for (std::size_t i = 0; i < spans.size(); i += 2) {
      // Spans come as pairs of first and last pixel. Both end cells are taken, even if they are
      // covered only in part.
      for (int x = spans[i] / kCellSize; x <= spans[i + 1] / kCellSize; ++x) {
        page.set(x, y / kCellSize, separators.at(x, y / kCellSize));
      }
    }
  }
  // Has to follow the copying, which would otherwise bring the picture marks back into the text
  // regions.
  draw_region_map(region, {.origin = {}, .classes = page, .scores = {}});
}

void merge_before_text(const CellMap& classes, const CellMap& page, I2COORD offset) {
  for (int y = 0; y < classes.height(); ++y) {
    for (int x = 0; x < classes.width(); ++x) {
      if ((page.at(offset.x + x, offset.y + y) & cell::speck) == 0) continue;
      classes.clear(x, y, cell::text | cell::text_area | cell::upright);
      classes.set(x, y, cell::picture);
    }
  }
}

/// Text and lines keep the cells around them free, those still ahead as well.
void merge_after_nontext(const CellMap& classes, const CellMap& page, I2COORD offset) {
  const int last_row = classes.height() - 2, last_column = classes.width() - 2;
  const int height = std::min(classes.height(), page.height() - offset.y);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < classes.width(); ++x) {
      uint8_t& cell = classes.row(y)[x];
      const auto is_separator = [&] { return (page.at(offset.x + x, offset.y + y) & cell::picture) != 0; };
      // The separator test is a function because the scratch map changes during the loop; a value
      // kept from here would be out of date at the end of the pass.
      if (drops_old_marks && (cell & kNonText) && !is_separator()) cell &= kNotNonText;
      if (cell & (cell::text | cell::line | cell::text_area)) {
        for (int row = std::max(y - 1, 0); row <= std::min(y + 1, last_row); ++row) {
          for (int column = std::max(x - 1, 0); column <= std::min(x + 1, last_column); ++column) {
            // Cells not yet passed will find the mark gone: text at column 5, row 5 keeps column 6
            // of its row and columns 4 to 6 of row 6 from becoming pictures.
            page.clear(offset.x + column, offset.y + row, cell::picture);
          }
        }
      }
      // Asks again after the clearing above. Any bit outside `kNonText`, a direction mark
      // included, keeps the cell from becoming a picture.
      if (is_separator() && (cell & kNotNonText) == 0) cell |= cell::picture;
    }
  }
}

}  // namespace

void merge_page_separators(const CellMap& separators, const POLY_REGN& region, const RegionMaps& maps,
                           MergeStage stage) {
  // The merge clears marks as it goes, so it works on a scratch map and leaves the page's
  // separators as they were.
  MapBuffer buffer(separators.width(), separators.height());
  const CellMap page = buffer.map();
  draw_separators(separators, region, page);
  // From here on offsets are in whole cells; an origin inside a cell is rounded to that cell.
  const I2COORD offset(maps.origin.x / kCellSize, maps.origin.y / kCellSize);
  (stage == MergeStage::before_text ? merge_before_text : merge_after_nontext)(maps.classes, page, offset);
}

void outlines_from_nontext_cells(POLY_REGN& region, const RegionMaps& maps) {
  if (region.region_type == CONT_GR_REGN || region.region_type == CONT_TABLE_REGN || region.region_type == CELL_REGN) {
    return;
  }
  OwnedNodes tree;
  trace_cells(maps.classes, cell::picture, tree);
  for (const POLY_BASE* outline : tree.front()->children) {
    const POLY_STEP* chain = as_chain(outline);
    // Just outlines with something inside them are kept, such as a frame around text; a solid
    // patch of picture cells gives none.
    if (!chain || chain->area <= 0 || chain->children.empty()) continue;
    POLY_VECT* polygon = new POLY_VECT;
    outline_to_region_polygon(*polygon, *chain, kCellSize);
    // The polygon is scaled to pixels first, since the origin added here is in pixels too.
    move_to_page(*polygon, maps);
    polygon->parent = &region;
    region.children.append_at_end(polygon);
  }
}

}  // namespace tevk
