#include "tools/cgtest/page_text.h"

namespace tevk {

void draw_page_text(const TEST_PAGE&, const SpanList&, MANWIN&) {}
void draw_span_text(const TEST_PAGE&, const DIFF_SPAN&, MANWIN&, SpanPlace, int) {}

}  // namespace tevk
