/*
 * Sizes the bands of slope data for a page, picks tolerances by its resolution and, when
 * debugging, opens a window for each quarter turn of the page. slope() then reads the band that
 * covers a place.
 */
#include <algorithm>

#include "engine/lines/line_records.h"
#include "engine/params/lines.h"
#include "host/image/debug_window.h"
#include "host/image/rotate.h"

namespace tevk {

// The division rounds up and one more band is added: a page 2.5 bands high gets 4.
TOUCHCHAR_WORK::TOUCHCHAR_WORK(const PIXELS& page_image)
    : image(&page_image),
      row_bands((page_image.y_size() + kBandSize - 1) / kBandSize + 1),
      column_bands((page_image.x_size() + kBandSize - 1) / kBandSize + 1) {
  const bool fine = page_image.y_resolution() > 200;
  trace_tolerance = fine ? 2.25 : 2.5;
  cluster_distance = fine ? 3.0 : 3.5;
  if (touchline_touchchar_DisplayDebugWin) {
    const CImage page = copy_of(page_image);
    for (int turns = 0; turns < 4; ++turns) {
      CImage turned = rotated(page, turns);
      pass_windows[turns] =
          MANWIN::create_over(PIXELS(&turned), "Improving touching characters (" + std::to_string(turns) + ")");
    }
  }
}

TOUCHCHAR_WORK::~TOUCHCHAR_WORK() {
  for (const std::unique_ptr<MANWIN>& window : pass_windows) {
    if (window) window->update();
  }
}

float TOUCHCHAR_WORK::slope(Direction d, float place) const {
  const std::vector<F4COORD>& all = bands(d);
  const int last = static_cast<int>(all.size()) - 1;
  // A place beyond either end takes the nearest band.
  const F4COORD& band = all[std::clamp(static_cast<int>(place / kBandSize), 0, last)];
  // A band whose y is 0 can't be divided by and counts as slope 0.
  return band.y == 0 ? 0 : band.x / band.y;
}

}  // namespace tevk
