/*
 * Hands the background back unchanged; the page and both numbers are ignored.
 */
#include "engine/colour/background_layer.h"

namespace tevk {

CImage consolidate_background(CPage&, int, const CImage& background, int) { return background; }

}  // namespace tevk
