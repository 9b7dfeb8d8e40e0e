/*
 * Runs the trimming and polygon stage over a paragraph and two specks of noise, while a hook
 * records the name of each stage as it finishes.
 */
#include "engine/regions/polygon_stage.h"

#include <gtest/gtest.h>

#include "engine/run/stage.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

// Stands at file level because the hook is a lambda without captures.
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
  install_stage_hooks({});
  // Five lines from 100 end at 100 + 4 * 40 + 30 = 290, and the polygon runs one pixel outside the
  // letters on all four sides.
  EXPECT_EQ(paragraph.as_rectangle(), I2BOX(99, 99, 996, 291));
  EXPECT_EQ(finished_stages, (std::vector<std::string>{"Cleanup Small", "Boxup", "Trim Boxes", "Trim Text", "Trim Text",
                                                       "Make Polygons"}));
  EXPECT_FALSE(text.page.other_regions.contains(&noise));
  // Noise leaves the list but keeps its parent, so it is still freed with the tree.
  EXPECT_EQ(noise.parent, &text.root);
  EXPECT_TRUE(text.page.other_regions.contains(&kept));
}

}  // namespace
}  // namespace tevk
