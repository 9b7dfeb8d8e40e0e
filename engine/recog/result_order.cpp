#include "engine/recog/result_order.h"

namespace tevk {

void sort_group_results(SLIST<CHAR_RESULT>&) {}

}  // namespace tevk
