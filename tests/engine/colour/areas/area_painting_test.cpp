/*
 * Paints nested outlines into an 8-bit image, and removes outlines that are too small or too thin
 * for an image. Both tests use plain boxes, so the expected pixels and areas can be counted by
 * hand.
 */
#include "engine/colour/areas/area_painting.h"

#include <gtest/gtest.h>

#include "engine/colour/areas/area_limits.h"

namespace tevk {
namespace {

POLY_VECT* area(const I2BOX& box, int colour) {
  auto* made = new POLY_VECT;
  made->set_box(box);
  made->set_color(colour);
  return made;
}

TEST(AreaPainting, LaysWhatIsInsideOnTop) {
  OwnedNodes areas;
  areas.append_at_end(area({10, 10, 60, 50}, 7));
  POLY_VECT* const inner = area({20, 20, 30, 30}, 9);
  areas.front()->add_child(inner);
  CImage image(80, 60, 8);
  const auto pixels = [&image] {
    return std::array{image.GetPixel(5, 25), image.GetPixel(10, 25), image.GetPixel(25, 25)};
  };
  paint_outline_tree(areas, image);
  EXPECT_EQ(pixels(), (std::array{0u, 7u, 9u}));
  fill_outline_colour(*inner, image, true);
  // The inner box has taken the colour of the one around it.
  EXPECT_EQ(pixels(), (std::array{0u, 7u, 7u}));
  rasterise_outline_tree(areas, image);
  // Numbers replace the colours here, 1 for the outer box and 2 for the inner one.
  EXPECT_EQ(pixels(), (std::array{0u, 1u, 2u}));
  // The right side is exclusive: the outer box ends with column 59.
  EXPECT_EQ(image.GetPixel(60, 25), 0u);
}

TEST(AreaLimits, LeaveWhatIsLarge) {
  const AreaLimits limits(CImage(300, 300, 8, 75, 75));  // 1125 pixels
  const auto leaves = [&limits](const I2BOX& box, auto remove, auto... strict) {
    POLY_VECT page;
    page.add_child(area(box, 1));
    page.children.front()->set_flag(NodeFlag::pattern, true);  // a hole that nothing fills
    remove(page, limits, strict...);
    return !page.children.empty();
  };
  // These hold 1600, 400 and 900 pixels. The bar outlasts the removal of small outlines although
  // it is below 1125, so area alone does not decide there, while the small square goes.
  constexpr I2BOX kLarge(0, 0, 40, 40), kBar(0, 0, 80, 5), kSmall(0, 0, 30, 30);
  EXPECT_TRUE(leaves(kLarge, remove_small_outlines));
  EXPECT_TRUE(leaves(kBar, remove_small_outlines));
  EXPECT_FALSE(leaves(kSmall, remove_small_outlines));
  EXPECT_TRUE(leaves(kLarge, remove_thin_outlines, false));
  EXPECT_FALSE(leaves(kBar, remove_thin_outlines, false));
  EXPECT_FALSE(leaves(kLarge, remove_thin_outlines, true));
}

}  // namespace
}  // namespace tevk
