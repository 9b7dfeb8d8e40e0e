/*
 * Supplies bodies that count nothing; judge_pair answers true for every pair.
 */
#include "tools/cgtest/err_count.h"

namespace tevk {

void ERR_COUNT::count_errors() {}
bool ERR_COUNT::judge_pair(DIFF_SPAN*, DIFF_SPAN&) { return true; }

}  // namespace tevk
