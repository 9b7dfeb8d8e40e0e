/*
 * Gives a region its pair of cell maps on first use and hands out views of them, which a later
 * set_size makes stale.
 */
#include "engine/decomp/maps/region_maps.h"

#include "engine/model/regions/region.h"

namespace tevk {

void TTBK_INFO::set_size(int width, int height) {
  width_ = width;
  height_ = height;
  classes_.assign(static_cast<std::size_t>(width) * height, 0);
  scores_.assign(static_cast<std::size_t>(width) * height, 0);
}

RegionMaps maps_of(POLY_REGN& region) {
  if (!region.cell_maps) {
    auto maps = std::make_unique<TTBK_INFO>();
    // The division drops a cell that is only begun; the two extra ones make up for that.
    maps->set_size(region.box.width() / kCellSize + 2, region.box.height() / kCellSize + 2);
    region.cell_maps = std::move(maps);
  }
  auto& maps = static_cast<TTBK_INFO&>(*region.cell_maps);
  return {region.box.top_left(), maps.class_map(), maps.score_map()};
}

}  // namespace tevk
