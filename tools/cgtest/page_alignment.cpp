/*
 * Supplies an align_pages that leaves the pages it is given untouched.
 */
#include "tools/cgtest/page_alignment.h"

namespace tevk {

void align_pages(PAGE_PAIR&) {}

}  // namespace tevk
