/*
 * Keeps the life cycle of a test page and picks the reader for a reference by the end of its name.
 * Loading first empties the page, because the readers append to what is there. Failures are logged
 * in one place, whose constant false the readers pass on as their own result.
 */
#include "tools/cgtest/reference/test_page.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "host/base/log.h"
#include "tools/cgtest/reference/letter_reference.h"
#include "tools/cgtest/reference/text_reference.h"
#include "tools/cgtest/result_page.h"

namespace tevk {
namespace {

void clear(TEST_PAGE& page) {
  page.chars.clear();
  page.regions.clear();
  while (POLY_BASE* node = page.saved_tree.pop_front()) delete node;
  page.width = page.height = 0;
  page.laid_out = false;
}

}  // namespace

TEST_PAGE::~TEST_PAGE() { clear(*this); }

void TEST_PAGE::fit_size() {
  width = height = 0;
  for (const TEST_CHAR& character : chars) {
    width = std::max<int>(width, character.box.right);
    height = std::max<int>(height, character.box.bottom);
  }
}

bool load_ground_truth(TEST_PAGE& page, const std::string& path, NoiseWords noise) {
  clear(page);
  if (path.ends_with(".cg") || path.ends_with(".pcg")) return read_cg_file(page, path, noise);
  if (path.ends_with(".xy") || path.ends_with(".pxy")) return read_box_file(page, path);
  if (path.ends_with(".lcs")) return load_lcs_file(page, path);
  if (path.ends_with(".gtxt")) return read_gtxt_file(page, path);
  // Any other name, also one with its ending in capitals, is read as plain text.
  return read_txt_file(page, path);
}

bool log_reference_failure(const char* format, const std::string& path) {
  std::array<char, 1024> text;
  std::snprintf(text.data(), text.size(), format, path.c_str());
  // The path goes in as an argument, so a percent sign in it isn't taken for a format.
  log_text(LogModule::trace, 1, "gentxt", __LINE__, "%s", text.data());
  return false;
}

std::u16string copy_span_codes(const TEST_PAGE& page, int start, int end) {
  std::u16string codes;
  for (int i = start; i < end; ++i)
    if (page.chars[i].code != kLineEnd) codes += page.chars[i].code;
  return codes;
}

}  // namespace tevk
