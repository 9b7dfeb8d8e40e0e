// The reading order that the regions of a PDF page keep.
#include "engine/regions/pdf_region_order.h"

#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// By their numbers, equal ones by their place. Places may stand in a circle.
int compare_region_order(const POLY_REGN* a, const POLY_REGN* b) {
  if (a->order_index != b->order_index) return a->order_index < b->order_index ? -1 : 1;
  if (a->box.top > b->box.bottom) return 1;
  if (a->box.bottom < b->box.top) return -1;
  if (a->box.left > b->box.right) return 1;
  if (a->box.right < b->box.left) return -1;
  return a->box.top - b->box.top;
}

}  // namespace

void sort_regions_by_order(const ISLIST<POLY_REGN>& regions) {
  ISLIST<POLY_REGN> sorted;
  for (POLY_REGN* region : regions) sorted.append_at_end(region);
  sorted.sort(compare_region_order);
  int number = 0;
  for (POLY_REGN* region : sorted) region->order_index = number++;
}

}  // namespace tevk
