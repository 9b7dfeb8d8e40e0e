/*
 * Gives test pages their cleanup and span copying while refusing every reference; it defines the
 * same functions as the full test page, so a program can link just one of them.
 */
#include "tools/cgtest/test_page.h"

namespace tevk {

TEST_PAGE::~TEST_PAGE() {
  while (POLY_BASE* node = saved_tree.pop_front()) delete node;
}

bool load_ground_truth(TEST_PAGE&, const std::string&, NoiseWords) { return false; }

std::u16string copy_span_codes(const TEST_PAGE& page, int start, int end) {
  std::u16string codes;
  for (int i = start; i < end; ++i)
    if (page.chars[i].code != kLineEnd) codes += page.chars[i].code;
  return codes;
}

}  // namespace tevk
