#include "engine/blocking/line_ops.h"

namespace tevk {

void line_add_component(BK_LINE&, CHAR_GROUP*) {}
void line_add_component_fitted(BK_LINE&, CHAR_GROUP*, const FittedMember&) {}
void line_remove_component(BK_LINE&, CHAR_GROUP*) {}
void line_count_alnum(BK_LINE&) {}
void line_drop_empty_members(BK_LINE&) {}
void line_rotate_right(BK_LINE&, I2COORD) {}
void line_rotate_left(BK_LINE&, I2COORD) {}
void rebuild_component_infos(BK_LINE&) {}
COMPONENT_INFO* line_find_info(const BK_LINE&, const CHAR_GROUP&) { return nullptr; }
void line_reposition_info(BK_LINE&, COMPONENT_INFO&) {}

}  // namespace tevk
