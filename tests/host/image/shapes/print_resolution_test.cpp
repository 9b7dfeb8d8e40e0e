/*
 * Builds pages of a given size and letter height, lets them claim a resolution and checks which
 * one set_believable_resolution leaves on them. A claim stays if the page size or the height of
 * the print bears it out, and is replaced if both speak against it.
 */
#include "host/image/shapes/print_resolution.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

/// A page with lines of upright bars, all of one height.
CImage printed_page(int width, int height, int letter) {
  CImage page(width, height, 1);
  // A letter of 5000 pixels fails this test at once, which is how the page without print is made.
  for (int y = height / 10; y + letter < height * 9 / 10; y += 2 * letter) {
    for (int x = width / 10; x + letter < width * 9 / 10; x += letter) {
      page.SetRect(tagRECT{x, y, x + letter / 2, y + letter});
    }
  }
  return page;
}

TEST(PrintResolutionTest, FilesAreBelievedAsLongAsPageOrPrintAgree) {
  const struct {
    const char* what;
    int width, height, letter;  // pixels
    // A claim of 0 stands for none. At 235 dots an inch, 2000 x 2588 pixels are a sheet of 8.5 x
    // 11 inches, so the claimed 96 gives way.
    int claimed, expected;
  } cases[] = {
      {"a letter with small print", 2550, 3300, 8, 300, 300},
      {"a clipping", 1500, 700, 21, 300, 300},
      {"a clipping that claims too much", 1500, 700, 21, 1200, 300},
      {"a letter that claims the resolution of a screen", 2000, 2588, 17, 96, 235},
      {"a screen", 816, 1056, 7, 96, 96},
      {"a page that claims nothing", 1654, 2339, 14, 0, 200},
      {"a page without print", 3000, 2000, 5000, 1200, 1200},
  };
  for (const auto& c : cases) {
    CImage page = printed_page(c.width, c.height, c.letter);
    page.set_resolution(c.claimed, c.claimed);
    set_believable_resolution(page, [&] { return letter_height(page); });
    EXPECT_EQ(page.x_resolution(), c.expected) << c.what;
    EXPECT_EQ(page.y_resolution(), c.expected) << c.what;
  }
}

}  // namespace
}  // namespace tevk
