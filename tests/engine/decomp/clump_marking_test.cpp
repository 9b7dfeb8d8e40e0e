/*
 * Checks which outlines of a traced page are marked as clumps, the candidates for characters.
 * Outlines nest, ink holding holes and holes holding ink, and marking has to choose the right
 * level: a frame or a solid bar is passed over in favour of what lies inside it. The page must be
 * traced before `mark` runs, since marking works on the tree.
 */
#include "engine/decomp/clump_marking.h"

#include <gtest/gtest.h>

#include "engine/model/page_options.h"
#include "tests/engine/decomp/traced_page.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

constexpr uint32_t kPlain = 0;
constexpr uint32_t kThorough = page_option::rotated_text;

bool is_clump(const POLY_BASE& node) { return node.test_flag(NodeFlag::clump); }

void mark(TracedPage& page, uint32_t options = kPlain) {
  find_clumps_in_outline_tree(nullptr, page.tree, page.pixels(), options);
}

Face serif(int pixels) { return Face(kFontFolder + "dejavu/DejaVuSerif.ttf", pixels); }

TEST(ClumpMarkingTest, LettersAreClumpsAndFramesAreOpened) {
  TracedPage page(1500, 800);
  const Face face = serif(50);
  face.draw(page.image, 20, 80, U"Beside the frame");
  page.frame(100, 200, 1200, 500, 4);
  face.draw(page.image, 200, 300, U"inside of it good old text");
  page.ink(200, 400, 900, 100);
  for (int i = 0; i < 12; ++i) page.paper(250 + 60 * i, 420, 20, 50);
  const POLY_REGN& root = page.trace();
  mark(page);

  const POLY_STEP& frame = page.at(100, 200);
  const POLY_STEP& bar = page.at(200, 400);
  for (const POLY_BASE* node : root.children) {
    EXPECT_EQ(is_clump(*node), node != &frame) << node->box.left;
    for (const POLY_BASE* hole : node->children) EXPECT_FALSE(is_clump(*hole));
  }
  // The frame's first child is its inner edge, so the letters are two levels below the frame. In
  // the bar the white letters are holes, one level down.
  for (const POLY_BASE* node : frame.children.front()->children) EXPECT_EQ(is_clump(*node), node != &bar);
  for (const POLY_BASE* white_letter : bar.children) EXPECT_TRUE(is_clump(*white_letter));
}

TEST(ClumpMarkingTest, ADotCountsOnlyWhereThereIsRoomForLetters) {
  TracedPage page(1000, 300);
  for (int width : {140, 240}) {
    const int left = 2 * width;
    page.frame(left, 20, width, 200, 4);
    for (int i = 0; i < 4; ++i) {  // three rings make a container of each
      page.frame(left + 30, 30 + 40 * i, 30, 30, 4);
    }
    // Three strips make a dot of 11 by 11 pixels with its corners cut. To its right the narrow
    // frame leaves 140 - 4 - 91 = 45 pixels, and the wide one 145.
    page.ink(left + 81, 100, 9, 2);
    page.ink(left + 80, 102, 11, 7);
    page.ink(left + 81, 109, 9, 2);
  }
  page.trace();
  for (int left : {280, 480}) page.at(left + 80, 100).set_tag(0);
  mark(page);
  EXPECT_FALSE(is_clump(page.at(280 + 80, 100)));
  EXPECT_TRUE(is_clump(page.at(480 + 80, 100)));
}

}  // namespace
}  // namespace tevk
