/*
 * Sweeps places from top to bottom to split them into rows, and joins chosen rows again in that
 * order.
 */
#include "engine/model/regions/order/place.h"

#include <algorithm>

namespace tevk {

I2BOX box_of(const Places& places) {
  I2BOX box;
  for (const Place* place : places) box |= place->box;
  return box;
}

std::vector<Places> rows_of(Places places) {
  std::ranges::stable_sort(places, {}, [](const Place* place) { return place->box.top; });
  std::vector<Places> rows;
  int reach = 0;
  for (const Place* place : places) {
    if (rows.empty() || place->box.top >= reach) {
      rows.emplace_back();
      reach = place->box.bottom;
    }
    rows.back().push_back(place);
    // A short place must not lower the reach: after 0..50 and 10..20, one from 30 still joins the
    // row.
    reach = std::max<int>(reach, place->box.bottom);
  }
  return rows;
}

// Row `end` is left out, so equal bounds give no places.
Places joined_rows(const std::vector<Places>& rows, std::size_t begin, std::size_t end) {
  Places places;
  for (std::size_t i = begin; i < end; ++i) places.insert(places.end(), rows[i].begin(), rows[i].end());
  return places;
}

}  // namespace tevk
