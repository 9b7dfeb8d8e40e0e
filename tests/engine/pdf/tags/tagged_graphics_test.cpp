/*
 * Checks how clean_graphics tidies the shapes of tagged graphics: it drops thin parts, levels
 * small steps at the sides and splits shapes that fall apart. The shapes are inserted as
 * rectangles into a TAGZONE_STATE and read back from it after the call.
 */
#include "engine/pdf/tags/tagged_graphics.h"

#include <gtest/gtest.h>

#include "host/page/page.h"

namespace tevk {
namespace {

TEST(TaggedGraphics, LoseSliversAndSmallSteps) {
  // A width of 10 or a height of 5 is dropped. A step of 10 is levelled towards the narrower side,
  // so that the left edge becomes 10 and not 0, while a step of 11 stays.
  const struct {
    const char* what;
    std::vector<tagRECT> drawn, left;
  } cases[] = {
      {"a sliver", {{0, 0, 10, 100}}, {}},
      {"a thin band", {{0, 0, 100, 5}}, {}},
      {"a small step on the left", {{10, 0, 100, 50}, {0, 50, 100, 100}}, {{10, 0, 100, 100}}},
      {"a small step on the right", {{0, 0, 90, 50}, {0, 50, 100, 100}}, {{0, 0, 90, 100}}},
      {"a step that is meant", {{11, 0, 100, 50}, {0, 50, 100, 100}}, {{11, 0, 100, 50}, {0, 50, 100, 100}}},
      {"a thin band above", {{0, 0, 50, 5}, {0, 5, 100, 100}}, {{0, 5, 100, 100}}},
  };
  for (const auto& c : cases) {
    CPage page;
    TAGZONE_STATE state(page);
    TZ_GRAPHIC& graphic = state.graphics.emplace_back();
    for (const tagRECT& rect : c.drawn) graphic.shape.Insert(rect);
    clean_graphics(state);
    // A graphic that has lost everything stays in the list and is marked as discarded; its shape
    // is not looked at further.
    EXPECT_EQ(graphic.discarded, c.left.empty()) << c.what;
    if (graphic.discarded) continue;
    const std::span<const tagRECT> rects = graphic.shape.GetRectArray();
    EXPECT_EQ(std::vector<tagRECT>(rects.begin(), rects.end()), c.left) << c.what;
  }
}

TEST(TaggedGraphics, BecomeSeveralWhenTheyFallApart) {
  CPage page;
  TAGZONE_STATE state(page);
  TZ_GRAPHIC& graphic = state.graphics.emplace_back();
  graphic.section = 3;
  graphic.shape.Insert({0, 0, 100, 100});
  graphic.shape.Insert({200, 0, 300, 100});
  clean_graphics(state);
  ASSERT_EQ(state.graphics.size(), 2u);
  EXPECT_EQ(state.graphics[0].box, I2BOX(0, 0, 100, 100));
  EXPECT_EQ(state.graphics[1].box, I2BOX(200, 0, 300, 100));
  // The part that was split off gets the section of the graphic it came from.
  EXPECT_EQ(state.graphics[1].section, 3);
}

}  // namespace
}  // namespace tevk
