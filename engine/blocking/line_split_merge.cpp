#include "engine/blocking/line_ops.h"

namespace tevk {

std::unique_ptr<BK_LINE> line_split_at(BK_LINE&, CHAR_GROUP*, double) { return nullptr; }
void line_merge(BK_LINE&, BK_LINE&, int) {}
int line_take_from(BK_LINE&, BK_LINE&) { return 0; }
int line_take_overlapping(BK_LINE&, BK_LINE&) { return 0; }
int line_take_all_flagged(BK_LINE&, Flags<GroupFlag>, BK_LINE&) { return 0; }

}  // namespace tevk
