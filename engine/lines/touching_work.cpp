#include "engine/lines/line_records.h"
#include "host/image/image.h"

namespace tevk {

TOUCHCHAR_WORK::TOUCHCHAR_WORK(const PIXELS& page_image)
    : image(&page_image),
      row_bands((page_image.y_size() + kBandSize - 1) / kBandSize + 1),
      column_bands((page_image.x_size() + kBandSize - 1) / kBandSize + 1) {
  const bool fine = page_image.y_resolution() > 200;
  trace_tolerance = fine ? 2.25 : 2.5;
  cluster_distance = fine ? 3.0 : 3.5;
}

}  // namespace tevk
