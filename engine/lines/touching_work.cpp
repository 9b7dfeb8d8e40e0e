#include "engine/lines/line_records.h"

namespace tevk {

TOUCHCHAR_WORK::TOUCHCHAR_WORK(const PIXELS& page_image)
    : image(&page_image), trace_tolerance(0), cluster_distance(0) {}

}  // namespace tevk
