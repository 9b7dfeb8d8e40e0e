#include "engine/fcon/font_attributes.h"

namespace tevk {

RECERR pcon1(CPage&) { return 0; }

}  // namespace tevk
