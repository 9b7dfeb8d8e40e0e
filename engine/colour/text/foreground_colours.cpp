#include "engine/colour/text/foreground_colours.h"

namespace tevk {

void foreground_colours_entry(CPage&, const CImage*, bool) {}

}  // namespace tevk
