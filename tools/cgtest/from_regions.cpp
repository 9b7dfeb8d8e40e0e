/*
 * Accepts calls about test pages and regions and leaves their arguments unchanged.
 */
#include "tools/cgtest/test_page.h"

namespace tevk {

void test_page_from_regions(TEST_PAGE&, const ISLIST<POLY_REGN>&, NoiseWords) {}
void refresh_regions(const std::vector<POLY_REGN*>&) {}
void fill_test_chars(TEST_PAGE&, int, int, WORD_CHOICE&, WORD_ARC&) {}

}  // namespace tevk
