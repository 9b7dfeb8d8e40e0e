/*
 * Puts single regions and rectangular outlines into a tree and returns references, so that tests
 * can nest further nodes or check them later.
 */
#pragma once
// Region trees for tests. A node's parent owns it.
#include "engine/model/regions/region.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {

inline POLY_REGN& add_region(POLY_BASE& parent, REGION_TYPE type, const I2BOX& box) {
  POLY_REGN* region = new POLY_REGN;
  region->region_type = type;
  region->set_box(box);
  parent.add_child(region);
  return *region;
}

inline POLY_STEP& add_outline(POLY_BASE& parent, const I2BOX& box, int tag = kUnevenEdges) {
  // Released because the parent takes over the ownership.
  POLY_STEP* outline = make_rectangle(box).release();
  outline->set_tag(tag);
  parent.add_child(outline);
  return *outline;
}

}  // namespace tevk
