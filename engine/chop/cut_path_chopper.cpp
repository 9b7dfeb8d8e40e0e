#include "engine/chop/cut_path_chopper.h"

namespace tevk {

std::optional<ChopperCut> vpchop_chop_blob(const ChopperInput&, const PIXELS&) { return {}; }

}  // namespace tevk
