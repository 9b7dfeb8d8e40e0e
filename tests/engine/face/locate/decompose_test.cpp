/*
 * Feeds drawn pages to the step that parts ink into regions, and checks what becomes text,
 * picture, graphic or box. A test draws on page_, calls decompose() and then reads the region tree
 * and the two lists, one for text and one for everything else. Regions put into the tree
 * beforehand limit the search, and a callback can take the clumps in place of regions. The cancel
 * flag is global, so the test that sets it clears it as well.
 */
#include "engine/face/locate/decompose.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <vector>

#include "engine/model/page_options.h"
#include "engine/run/run_state.h"
#include "tests/engine/decomp/traced_page.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

class DecomposeTest : public testing::Test {
 protected:
  void decompose(DecompositionInput input = {}) {
    // The input holds only a pointer to this local, so it is valid no longer than the call below.
    // The page's image has to be complete by then.
    const PIXELS image = page_.pixels();
    input.image = &image;
    decomp_image_entry(input, {page_.tree, texts_, others_});
  }

  /// Lines of print one below the other.
  void print(int x, int y, int lines, std::u32string_view text = U"Good old text in many words") {
    for (int i = 0; i < lines; ++i) face_.draw(page_.image, x, y + 50 * i, text);
  }

  /// Soft dark and light patches, as a scanned photograph has them.
  void photograph(int left, int top, int size) {
    // The fixed seed gives the same dots in every run.
    std::minstd_rand random(1);
    for (int y = 0; y < size; ++y) {
      for (int x = 0; x < size; ++x) {
        // The share of black runs from 0.1 to 0.9. Where x is 0 the sine is 0 and half of the
        // pixels are inked; a pixel is black when its random number falls below the share.
        const double dark = 0.5 + 0.4 * std::sin(x / 50.0) * std::cos(y / 37.0);
        if (static_cast<double>(random()) < dark * random.max()) page_.ink(left + x, top + y, 1, 1);
      }
    }
  }

  TracedPage page_{2000, 1500};
  Face face_{kFontFolder + "dejavu/DejaVuSerif.ttf", 40};
  ISLIST<POLY_REGN> texts_;
  ISLIST<POLY_REGN> others_;
};

TEST_F(DecomposeTest, ABlankPageIsOneEmptyRegion) {
  decompose();
  ASSERT_EQ(page_.tree.size(), 1u);
  EXPECT_EQ(page_.tree.front()->box, I2BOX(0, 0, 2000, 1500));
  EXPECT_TRUE(page_.tree.front()->children.empty());
  EXPECT_TRUE(texts_.empty());
  EXPECT_TRUE(others_.empty());
}

TEST_F(DecomposeTest, TextAndPicturesPart) {
  print(100, 200, 4);
  photograph(1200, 600, 400);
  print(100, 1000, 4);
  decompose();
  ASSERT_EQ(texts_.size(), 2u);
  for (const POLY_REGN* text : texts_) {
    // Both blocks print the same words four times, so they must have the same number of groups,
    // whatever that number is.
    EXPECT_EQ(text->groups.size(), texts_.front()->groups.size());
    EXPECT_EQ(text->parent, page_.tree.front());
    // Outlines must hang below the text region they were given to, no longer below the page.
    for (const CHAR_GROUP* group : text->groups) EXPECT_EQ(group->outlines.front()->parent, text);
  }
  EXPECT_GT(texts_.front()->groups.size(), 80u);
  ASSERT_EQ(others_.size(), 1u);
  EXPECT_EQ(others_.front()->region_type, PICTURE_REGN);
  EXPECT_NEAR(others_.front()->box.left, 1200, 16);
  EXPECT_NEAR(others_.front()->box.bottom, 1000, 16);
}

TEST_F(DecomposeTest, ABarChartKeepsItsInkBesideItsLabels) {
  page_.ink(300, 200, 4, 900);  // axes
  page_.ink(300, 1100, 900, 4);
  for (int i = 0; i < 6; ++i) {
    // The heights go 200, 300, 400, 500 and then 200 and 300 again, and each label is drawn 20
    // above its bar.
    const int height = 200 + 100 * (i % 4);
    page_.ink(350 + 140 * i, 1100 - height, 70, height);
    face_.draw(page_.image, 360 + 140 * i, 1080 - height, U"42");
  }
  decompose();
  ASSERT_EQ(others_.size(), 1u);
  EXPECT_EQ(others_.front()->region_type, PICTURE_REGN);
  // From the upper end of the upright axis to the right end of the level one: 300 + 900 is 1200
  // and 1100 + 4 is 1104. Bars and axes must thus be one picture.
  EXPECT_TRUE(others_.front()->box.contains(I2BOX(300, 200, 1200, 1104)));
}

TEST_F(DecomposeTest, ACircuitOfThinLinesIsAGraphic) {
  for (int x = 0; x < 900; ++x) {
    // Climbs from 0 to 99 and falls from 100 to 1, over and over. The second line is the mirror
    // image, so the two cross where the slope is 75, at y 375, and with the three upright strokes
    // they make one connected net.
    const int slope = x % 200 < 100 ? x % 100 : 100 - x % 100;
    page_.ink(300 + x, 300 + slope, 4, 4);
    page_.ink(300 + x, 450 - slope, 4, 4);
  }
  for (int x : {400, 700, 1000}) page_.ink(x, 300, 4, 150);
  print(300, 1000, 4);
  decompose();
  ASSERT_EQ(others_.size(), 1u);
  EXPECT_EQ(others_.front()->region_type, GRAPHIC_REGN);
  EXPECT_TRUE(others_.front()->box.contains(I2BOX(300, 300, 1203, 454)));
}

TEST_F(DecomposeTest, ABlackPictureIsNoFrame) {
  page_.ink(200, 200, 800, 600);
  print(1100, 200, 6);
  decompose();
  ASSERT_EQ(others_.size(), 1u);
  EXPECT_EQ(others_.front()->region_type, PICTURE_REGN);
  // The block must stay one solid piece of ink; taken for a frame, it would be a box with
  // contents.
  EXPECT_EQ(others_.front()->children.size(), 1u);
}

TEST_F(DecomposeTest, WhiteInABlackBoxIsTextWhenItStandsInLines) {
  page_.ink(100, 100, 800, 600);
  // Twelve white patches, from 8 by 5 to 19 by 27, at heights that jump about: 150, 233, 482, 397
  // and so on. They are about as large as letters but stand in no line, so that box must stay a
  // picture.
  for (int i = 0; i < 12; ++i) page_.paper(150 + 57 * i, 150 + i * i * 83 % 500, 8 + i, 5 + 2 * i);
  print(1050, 200, 6);
  // Inverting after printing makes white letters on black; these do stand in lines and give a box
  // with text.
  page_.image.InvertRect(tagRECT{1000, 100, 1800, 700});
  decompose();
  ASSERT_EQ(texts_.size(), 1u);
  EXPECT_GT(texts_.front()->box.left, 1000);
  ASSERT_EQ(others_.size(), 2u);
  EXPECT_EQ(others_.front()->region_type, PICTURE_REGN);
  EXPECT_EQ(others_.back()->region_type, BOX_REGN);
}

TEST_F(DecomposeTest, AFrameBecomesABoxRoundItsText) {
  page_.frame(100, 100, 1000, 500, 5);
  print(150, 200, 6);
  print(150, 900, 4);
  decompose();
  ASSERT_EQ(texts_.size(), 2u);
  const POLY_REGN* box = as_region(texts_.front()->parent);
  EXPECT_EQ(box->region_type, BOX_REGN);
  // The frame reaches from 100 to 1100 and to 600, and the box runs inside its 5 pixel sides: 3 in
  // from the left and top, 2 from the right and bottom.
  EXPECT_EQ(box->as_rectangle(), I2BOX(103, 103, 1098, 598));
  EXPECT_EQ(texts_.back()->parent, page_.tree.front());
}

TEST_F(DecomposeTest, OnlyRegionsThatMayHoldTextAreSearched) {
  print(100, 200, 4);
  print(100, 1000, 4);
  // The root is made before the run and its hints rule out text, tables and graphics, so only the
  // zone added below may be searched. It holds the print that starts at 1000 but not the one at
  // 200.
  POLY_REGN& root = make_page_outline(2000, 1500, page_.tree);
  for (auto set : {&POLY_REGN::set_text_hint, &POLY_REGN::set_table_hint, &POLY_REGN::set_graphic_hint}) {
    (root.*set)(Hint::no);
  }
  POLY_REGN* zone = new POLY_REGN;
  zone->set_box({50, 900, 1900, 1300});
  zone->region_type = TEXT_REGN;
  zone->set_text_hint(Hint::yes);
  zone->set_table_hint(Hint::no);
  zone->set_graphic_hint(Hint::no);
  root.add_child(zone);
  decompose();
  ASSERT_EQ(texts_.size(), 1u);
  // The zone itself must be filled and listed; a new region in its place would lose the link to
  // what the caller put in.
  EXPECT_EQ(texts_.front(), zone);
  EXPECT_GT(zone->groups.size(), 80u);
  EXPECT_EQ(zone->children.size(), zone->groups.size());
}

TEST_F(DecomposeTest, ClumpsCanBeHandedOutInsteadOfRegions) {
  print(100, 200, 1, U"abc");
  std::vector<I2BOX> boxes;
  decompose({.on_clump = [&](const I2BOX& box, bool vertical) {
    EXPECT_FALSE(vertical);
    boxes.push_back(box);
    // False at the second clump ends the run, so of the three letters only two are handed out, and
    // no region is made.
    return boxes.size() < 2;
  }});
  EXPECT_EQ(boxes.size(), 2u);
  EXPECT_TRUE(texts_.empty());
}

TEST_F(DecomposeTest, ACancelledRunHandsOutNothing) {
  print(100, 200, 4);
  cancel_run();
  decompose();
  // Without this the tests that follow would start out cancelled.
  clear_cancel();
  EXPECT_TRUE(texts_.empty());
}

TEST_F(DecomposeTest, APageMayReachToTheLastCoordinate) {
  // 32767 is the largest signed 16-bit number. The second print ends right at that edge, where a
  // coordinate one higher would no longer fit.
  page_.image = CImage(32767, 400, 1);
  print(100, 100, 4);
  print(32767 - face_.width(U"Good old text"), 100, 4, U"Good old text");
  decompose();
  ASSERT_EQ(texts_.size(), 2u);
  EXPECT_LT(texts_.front()->box.right, 1000);
  EXPECT_GT(texts_.back()->box.left, 32000);
  EXPECT_GT(texts_.back()->groups.size(), 40u);
}

TEST_F(DecomposeTest, RingsMayNestAsDeepAsTheyLike) {
  for (int i = 0; i < 750; i += 1) {
    const tagRECT ring{i, i, 2000 - i, 1500 - i};
    // Paints rings one pixel wide, black and white in turn, each inside the last, down to {749,
    // 749, 1251, 751}. Code that called itself once for each level would go 750 deep here.
    i % 2 ? page_.image.ClearRect(ring) : page_.image.SetRect(ring);
  }
  decompose({.options = page_option::rotated_text});
  EXPECT_TRUE(texts_.empty());
}

}  // namespace
}  // namespace tevk
