#include "engine/face/images/image_clumps.h"

namespace tevk {

RECERR segment_image_clumps(CImage&, const std::optional<tagRECT>&, const std::function<bool(const tagRECT&, bool)>&) {
  return 0;
}
RECERR remove_incomplete_objects(CImage&, const tagRECT&, uint32_t) { return 0; }

}  // namespace tevk
