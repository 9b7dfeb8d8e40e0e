/*
 * Leaves the span as it is, whatever the link or rank.
 */
#include "tools/cgtest/diff_span.h"

namespace tevk {

void span_insert_link_ranked(DIFF_SPAN&, const DIFF_LINK&, int) {}

}  // namespace tevk
