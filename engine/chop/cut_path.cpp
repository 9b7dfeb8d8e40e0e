#include "engine/chop/cut_path.h"

namespace tevk {

std::optional<CutPath> find_cut_path(VP_BITMAP&, uint32_t, int) { return std::nullopt; }

}  // namespace tevk
