/*
 * Hangs a NONBOX_REGN wrapper with a picture in it beside the root, and checks that tidying
 * dissolves the wrapper but keeps the picture.
 */
#include "engine/regions/region_tidy.h"

#include <gtest/gtest.h>

#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

TEST(RegionTidyTest, RegionsOfNoKindDissolve) {
  TextPage text;
  const POLY_REGN& left = text.add_paragraph({100, 100}, 895, 5);
  const POLY_REGN& right = text.add_paragraph({1200, 100}, 895, 5);
  POLY_REGN* nonbox = new POLY_REGN;
  nonbox->region_type = NONBOX_REGN;
  nonbox->set_box({0, 3100, 2550, 3300});
  POLY_REGN& picture = add_region(*nonbox, PICTURE_REGN, {0, 3100, 1000, 3300});
  // The page's tree now has two top entries, the root and the wrapper. Afterwards it again has
  // two, because the picture moves up to the top level.
  text.page.tree.append_at_end(nonbox);
  tidy_regions(text.page);
  EXPECT_EQ(text.page.text_regions.front(), &left);
  EXPECT_EQ(text.page.text_regions.back(), &right);
  EXPECT_EQ(picture.parent, nullptr);
  EXPECT_EQ(text.page.tree.size(), 2u);
  EXPECT_TRUE(text.page.other_regions.contains(&picture));
}

}  // namespace
}  // namespace tevk
