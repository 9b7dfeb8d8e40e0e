
/*
 * Exercises two stages on whole pages: the one that trims regions and gives them polygons, and the
 * one that tidies the tree and the lists of regions. The first test follows the order of stages
 * through a hook, the second hangs a wrapper region beside the root and looks at where its child
 * ends up.
 */
#include <gtest/gtest.h>

#include "engine/regions/polygon_stage.h"
#include "engine/regions/region_tidy.h"
#include "engine/run/stage.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

// Shared with the hook, which can't capture anything; the test clears it before it installs the
// hook.
std::vector<std::string> finished_stages;

TEST(PolygonStageTest, AParagraphKeepsTheBoxOfItsLetters) {
  TextPage text;
  const POLY_REGN& paragraph = text.add_paragraph({100, 100}, 895, 5);
  POLY_REGN& noise = text.add_other(NOISE_REGN, {0, 3000, 9, 3009});
  POLY_REGN& kept = text.add_other(NOISE_REGN, {100, 3000, 109, 3009});
  kept.set_flags(RegionFlag::keep, true);
  finished_stages.clear();
  install_stage_hooks({.stage = [](int, const char* finished, const char*, StageStop) -> uint32_t {
    finished_stages.push_back(finished);
    return 0;
  }});
  trim_and_polygonize_regions(text.page);
  // Hooks outlast the page, so they are taken out before other tests run.
  install_stage_hooks({});
  EXPECT_EQ(paragraph.as_rectangle(), I2BOX(99, 99, 996, 291));
  // Text is trimmed twice, and both passes are reported.
  EXPECT_EQ(finished_stages, (std::vector<std::string>{"Cleanup Small", "Boxup", "Trim Boxes", "Trim Text", "Trim Text",
                                                       "Make Polygons"}));
  EXPECT_FALSE(text.page.other_regions.contains(&noise));
  EXPECT_EQ(noise.parent, &text.root);
  EXPECT_TRUE(text.page.other_regions.contains(&kept));
}

TEST(RegionTidyTest, RegionsOfNoKindDissolve) {
  TextPage text;
  const POLY_REGN& left = text.add_paragraph({100, 100}, 895, 5);
  const POLY_REGN& right = text.add_paragraph({1200, 100}, 895, 5);
  POLY_REGN* nonbox = new POLY_REGN;
  nonbox->region_type = NONBOX_REGN;
  nonbox->set_box({0, 3100, 2550, 3300});
  // Added to the tree alone, not to the page's list of other regions; the tidying has to enter it
  // there.
  POLY_REGN& picture = add_region(*nonbox, PICTURE_REGN, {0, 3100, 1000, 3300});
  text.page.tree.append_at_end(nonbox);
  tidy_regions(text.page);
  EXPECT_EQ(text.page.text_regions.front(), &left);
  EXPECT_EQ(text.page.text_regions.back(), &right);
  EXPECT_EQ(picture.parent, nullptr);
  // The root and the picture, which now stands at the top level without a parent.
  EXPECT_EQ(text.page.tree.size(), 2u);
  EXPECT_TRUE(text.page.other_regions.contains(&picture));
}

}  // namespace
}  // namespace tevk
