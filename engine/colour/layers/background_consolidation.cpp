#include "engine/colour/layers/background_consolidation.h"

namespace tevk {

CImage consolidate_background(CPage&, int, const CImage& background, int) { return background; }

}  // namespace tevk
