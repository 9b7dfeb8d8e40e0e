#include "tools/cgtest/result_page.h"

namespace tevk {

void test_page_from_regions(TEST_PAGE&, const ISLIST<POLY_REGN>&, NoiseWords) {}
void refresh_regions(const ISLIST<POLY_REGN>&) {}
void fill_test_chars(TEST_PAGE&, int, int, const WORD_CHOICE&, WORD_ARC&) {}

}  // namespace tevk
