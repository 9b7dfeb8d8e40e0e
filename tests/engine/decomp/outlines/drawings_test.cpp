/*
 * Draws rows of upright strokes on a page, traces them and checks whether they are taken for a bar
 * code. Marking the strokes and listing the gaps between them are separate calls that have to
 * agree.
 */
#include "engine/decomp/outlines/drawings.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

TEST(DrawingsTest, BarCodesAreDrawnAndUprightStrokesOfTextArent) {
  const struct {
    const char* what;
    int bars, height, gap;
    // Each later case differs from the first in one number only: count, height or gap.
    bool is_drawn;
  } cases[] = {
      {"bar code", 30, 100, 6, true},
      {"few strokes", 8, 100, 6, false},
      {"letters", 30, 20, 6, false},
      {"strokes far apart", 30, 100, 50, false},
  };
  for (const auto& [what, bars, height, gap, is_drawn] : cases) {
    TracedPage page(2000, 300);
    for (int i = 0, x = 50; i < bars; ++i) {
      // Widths go through 3, 6 and 9 pixels, and tops alternate by one, so the bars are neither
      // equal nor perfectly level.
      const int width = 3 + i % 3 * 3;
      page.ink(x, 100 + i % 2, width, height);
      x += width + gap;
    }
    const POLY_REGN& root = page.trace();
    mark_drawings(page.tree, page.pixels());
    for (const POLY_BASE* bar : root.children) EXPECT_EQ(bar->test_flag(NodeFlag::drawn), is_drawn) << what;
    // Thirty bars leave 29 gaps; strokes that aren't a bar code give none.
    EXPECT_EQ(gaps_between_bars(root.children, page.pixels()).size(), is_drawn ? bars - 1 : 0u) << what;
  }
}

}  // namespace
}  // namespace tevk
