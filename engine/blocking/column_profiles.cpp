#include "engine/blocking/line_ops.h"

namespace tevk {

void line_build_profiles(BK_LINE&, int) {}
void line_mark_chops(BK_LINE&) {}

}  // namespace tevk
