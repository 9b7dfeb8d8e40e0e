// Small graphics become parts of larger ones beside them.
#include "engine/regions/graphics/graphic_absorption.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/regions/region.h"
#include "engine/regions/graphics/enclosing_graphic.h"
#include "engine/regions/outlines/band_outlines.h"
#include "engine/regions/outlines/sibling_trimming.h"
#include "engine/regions/splits/region_row_bands.h"
#include "host/image/image.h"

namespace tevk {
namespace {

/// Whether some lines of the two are as near as that, along the rows and along the columns.
bool has_lines_within(int distance, const POLY_REGN& a, const POLY_REGN& b) {
  for (const TEXT_LINE* line : a.text_lines) {
    for (const TEXT_LINE* other : b.text_lines) {
      if (std::min(line->box.h_overlap(other->box), line->box.v_overlap(other->box)) >= -distance) return true;
    }
  }
  return false;
}

bool may_merge(const POLY_REGN& graphic, const POLY_REGN& part, int resolution) {
  return graphic.graphic_hint() != Hint::yes && part.graphic_hint() != Hint::yes && part.parent &&
         !part.test_flags(RegionFlag::vertical_text) && std::abs(graphic.area) > std::abs(part.area) &&
         part.box.touches(graphic.box) && has_lines_within(resolution, graphic, part);
}

}  // namespace

bool trim_graphics(BlockingPage& page) {
  bool has_merged = false;
  Neighbourhood neighbourhood;
  ISLIST_ITERATOR<POLY_REGN> at(page.other_regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    POLY_REGN* graphic = find_enclosing_graphic(*region, neighbourhood, page);
    if (!graphic || !may_merge(*graphic, *region, page.image.y_resolution())) {
      at.next();
      continue;
    }
    // A piece that was split off from a graphic has no content. Merged again, it would be split off again.
    if (!region->children.empty()) {
      region->region_type = CONT_GR_REGN;
      graphic->merge(*region);
      lines_to_row_bands(*graphic);
      for (POLY_REGN* piece : outline_from_lines(*graphic)) at.append(piece);
      mark_if_crowded(*graphic);
      has_merged = true;
    }
    at.remove();
    destroy_region(page, region);
    neighbourhood.forget();
  }
  return has_merged;
}

}  // namespace tevk
