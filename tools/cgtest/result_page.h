#pragma once
// What was read, as a test page.
#include <string>

#include "tools/cgtest/reference/test_page.h"

namespace tevk {

/// Fills the page with what was read in the regions.
void test_page_from_regions(TEST_PAGE& page, const ISLIST<POLY_REGN>& regions, NoiseWords noise);
/// Ranks the words of the regions anew and finds the best way through them.
void refresh_regions(const ISLIST<POLY_REGN>& regions);
/// Reads all characters of a region again.
void classify_again(POLY_REGN& region);
/// Takes the regions of an outline-tree file, with their words ranked anew. False, and a line in the log, for a file
/// that can't be read.
bool read_cg_file(TEST_PAGE& page, const std::string& path, NoiseWords noise);

/// Puts a word in the place of the characters from `start` up to `end`; what is left of them gets the code 0.
void fill_test_chars(TEST_PAGE& page, int start, int end, const WORD_CHOICE& word, WORD_ARC& arc);

}  // namespace tevk
