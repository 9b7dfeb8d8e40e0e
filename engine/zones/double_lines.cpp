/*
 * Answers zero for any page and leaves its lines untouched.
 */
#include "engine/zones/double_lines.h"

namespace tevk {

int find_and_create_double_lines(CPage&) { return 0; }

}  // namespace tevk
