/*
 * Draws frames with letters in them and checks which frames remove_small_frames takes away. A
 * frame that goes leaves its letters as direct children of the root, while one that stays is the
 * root's single child. Drawing has to come before trace(), because the removal works on the traced
 * tree and not on the pixels.
 */
#include "engine/decomp/outlines/small_frames.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

struct Framed {
  const char* what;
  int width, height, line;  // of the frame
  int letters;
  bool stands_free;
};

TEST(SmallFramesTest, LettersInSmallThickFramesStandFree) {
  const Framed cases[] = {
      {"a short word", 96, 56, 6, 3, true},
      {"sides long enough for lines", 400, 56, 3, 3, false},
      {"a check box with its mark", 50, 50, 4, 1, false},
      {"an empty frame", 96, 56, 6, 0, false},
  };
  for (const auto& [what, width, height, line, letters, stands_free] : cases) {
    TracedPage page(600, 200);
    page.frame(50, 50, width, height, line);
    for (int i = 0; i < letters; ++i) page.ink(66 + 22 * i, 62, 12, 30);
    const POLY_REGN& root = page.trace();
    remove_small_frames(page.tree);
    // Three letters without their frame give 3 children; a frame that stays gives 1, however many
    // letters it holds.
    EXPECT_EQ(root.children.size(), stands_free ? letters : 1u) << what;
    for (const POLY_BASE* node : root.children) EXPECT_EQ(node->parent, &root) << what;
  }
}

TEST(SmallFramesTest, AWordWithOneTallLetterIsNoMarkOfACheckBox) {
  TracedPage page(300, 300);
  page.frame(50, 50, 110, 91, 8);
  // All three letters end at y = 109 (85 + 24 and 78 + 31), so the last one differs only at its
  // top.
  for (int i = 0; i < 3; ++i) page.ink(75 + 22 * i, i == 2 ? 78 : 85, 12, i == 2 ? 31 : 24);
  const POLY_REGN& root = page.trace();
  remove_small_frames(page.tree);
  EXPECT_EQ(root.children.size(), 3u);
}

TEST(SmallFramesTest, RingsStayWhole) {
  TracedPage page(200, 200);
  for (int y = -30; y < 30; ++y) {
    for (int x = -30; x < 30; ++x) {
      const int square = x * x + y * y;
      // Keeps radii from about 25 to 30, a closed band that the two strokes below don't touch.
      if (square < 900 && square > 620) page.ink(100 + x, 100 + y, 1, 1);
    }
  }
  page.ink(86, 88, 10, 24);
  page.ink(102, 88, 10, 24);
  const POLY_REGN& root = page.trace();
  remove_small_frames(page.tree);
  EXPECT_EQ(root.children.size(), 1u);
}

}  // namespace
}  // namespace tevk
