/*
 * Turns region outlines into shapes, and tells for a host region which ground its records have to
 * keep off.
 */
#include "engine/pdf/tags/tag_records.h"

namespace tevk {
namespace {

TRGV_Shape outline_shape(const POLY_REGN& region) {
  // Steps are relative, so each corner builds on the one before: from 10, 10 a step of 5, 0 leads
  // to 15, 10.
  std::vector<I2COORD> corners{region.start};
  for (const I2COORD step : region.steps()) corners.push_back(corners.back() + step);
  corners.pop_back();  // the start again
  return TRGV_Shape::FromCorners(corners);
}

}  // namespace

TZ_REGION::TZ_REGION(POLY_REGN& of) : region(&of), user_zone(of.user_zone), shape(outline_shape(of)) {}

const TZ_CONTAINER* TZ_RECORD::live_container() const {
  return container && !container->discarded ? container : nullptr;
}

std::vector<TZ_REGION*> host_regions(TAGZONE_STATE& state) {
  std::vector<TZ_REGION*> hosts;
  for (TZ_REGION& holder : state.holders) hosts.push_back(&holder);
  // Without holders the page is listed even if unusable, so the result is never empty; root must
  // be filled by then.
  if (state.root_usable || hosts.empty()) hosts.push_back(&state.root.front());
  return hosts;
}

TRGV_Shape walls_of(const TAGZONE_STATE& state, const TZ_REGION& host) {
  if (&host == &state.root.front()) return state.holder_shape;
  // A rectangle leaves nothing here, an L-shaped region leaves its missing corner.
  TRGV_Shape walls(host.shape.GetBoundRectangle());
  walls.Remove(host.shape);
  return walls;
}

TRGV_Shape containers_around(const TAGZONE_STATE& state, const TZ_RECORD& record) {
  TRGV_Shape around = state.container_shape;
  if (const TZ_CONTAINER* own = record.live_container()) around.Remove(to_rect(own->box));
  return around;
}

}  // namespace tevk
