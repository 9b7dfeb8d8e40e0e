/*
 * Draws letters, frames, meshes and rules, traces them into an outline tree and checks which nodes
 * get the clump flag. Ink and paper alternate from level to level: an ink outline has its holes as
 * children, and these have the ink inside them. A page must be drawn before trace(), and flags or
 * tags set by hand go on between trace() and mark(). The last test weighs ink instead of looking
 * for groups.
 */
#include "engine/decomp/groups/group_marking.h"

#include <gtest/gtest.h>

#include "engine/decomp/groups/text_marking.h"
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

  // Among the children of the root just the frame is opened, so it is no clump itself while the
  // text inside it is. The bar with its twelve holes is opened as well, and there the paper holes
  // are the letters.
  const POLY_STEP& frame = page.at(100, 200);
  const POLY_STEP& bar = page.at(200, 400);
  for (const POLY_BASE* node : root.children) {
    EXPECT_EQ(is_clump(*node), node != &frame) << node->box.left;
    for (const POLY_BASE* hole : node->children) EXPECT_FALSE(is_clump(*hole));
  }
  for (const POLY_BASE* node : frame.children.front()->children) EXPECT_EQ(is_clump(*node), node != &bar);
  for (const POLY_BASE* white_letter : bar.children) EXPECT_TRUE(is_clump(*white_letter));
}

// The two frames differ in width, 140 against 240, and hold the same dot, tagged kUnevenEdges. It
// becomes a clump in the wide one alone.
TEST(ClumpMarkingTest, ADotCountsOnlyWhereThereIsRoomForLetters) {
  TracedPage page(800, 300);
  for (int left : {100, 400}) {
    const int width = left == 100 ? 140 : 240;
    page.frame(left, 20, width, 200, 4);
    for (int i = 0; i < 4; ++i) page.frame(left + 30, 30 + 40 * i, 30, 30, 4);  // so that the frame is opened
    page.ink(left + 80, 100, 10, 10);
  }
  page.trace();
  for (int left : {100, 400}) page.at(left + 80, 100).set_tag(kUnevenEdges);
  mark(page);
  EXPECT_FALSE(is_clump(page.at(180, 100)));
  EXPECT_TRUE(is_clump(page.at(480, 100)));
}

// A mesh has ten by five cells with walls `line` thick. Walls of 2 let the cells become clumps;
// walls of 1 do not, nor does a mesh with walls of 2 whose outline is flagged line_part.
TEST(ClumpMarkingTest, FineMeshAndRuleLinesAreLeftAlone) {
  TracedPage page(1500, 300);
  auto draw_mesh = [&page](int left, int line) {
    page.ink(left, 20, 400 + line, 200 + line);
    for (int i = 0; i < 50; ++i) page.paper(left + line + i % 10 * 40, 20 + line + i / 10 * 40, 40 - line, 40 - line);
  };
  draw_mesh(20, 2);
  draw_mesh(520, 1);
  draw_mesh(1020, 2);
  page.trace();
  page.at(1020, 20).set_flag(NodeFlag::line_part, true);
  mark(page);
  for (const POLY_BASE* mesh : page.tree.front()->children) {
    EXPECT_FALSE(is_clump(*mesh));
    for (const POLY_BASE* cell : mesh->children) EXPECT_EQ(is_clump(*cell), mesh->box.left == 20);
  }
}

TEST(ClumpMarkingTest, ATickedBoxIsOneClumpInAThoroughSearch) {
  for (const uint32_t options : {kPlain, kThorough}) {
    TracedPage page(200, 200);
    page.frame(20, 20, 100, 100, 20);
    page.ink(50, 50, 40, 40);
    page.trace();
    mark(page, options);
    // The outer frame is taken whole with kThorough. With kPlain it is opened, and its paper hole
    // at 40, 40 becomes the clump in its stead.
    EXPECT_EQ(is_clump(page.at(20, 20)), options == kThorough);
    EXPECT_EQ(is_clump(page.at(40, 40)), options == kPlain);  // the paper in it
  }
}

TEST(ClumpMarkingTest, CharactersGrownToALineAreOneClump) {
  const struct {
    const char* what;
    std::u32string_view text;
    int line;  // above the base line
    bool is_clump;
  } cases[] = {
      {"underlined", U"the hills are much nearer than the houses in the town", 1, true},
      {"struck out", U"the hills are much nearer than the houses in the town", 16, true},
      {"rule", U"", 1, false},
  };
  for (const auto& [what, text, line, is_marked] : cases) {
    TracedPage page(1600, 120);
    serif(50).draw(page.image, 20, 80, text);
    page.ink(15, 80 - line, 1500, 5);
    const POLY_REGN& root = page.trace();
    mark(page);
    // The line is 1500 wide, so the widest child of the root is the line together with whatever
    // letters it touches.
    const POLY_BASE* longest = nullptr;
    for (const POLY_BASE* node : root.children) {
      if (!longest || node->box.width() > longest->box.width()) longest = node;
    }
    EXPECT_EQ(is_clump(*longest), is_marked) << what;
    EXPECT_EQ(longest->test_flag(NodeFlag::line_with_text), is_marked) << what;
  }
}

// The block is the same in the three rounds. Four neighbours of about its size make it a clump
// when they stand to its left and right or above and below it; the row of four moved up by 150
// does not.
TEST(ClumpMarkingTest, ALetterFullOfThingsIsKnownByItsNeighbours) {
  enum Place { row, column, loose };
  for (const Place place : {row, column, loose}) {
    TracedPage page(800, 800);
    // Two counters with two things in each.
    page.ink(300, 300, 100, 100);
    for (int top : {312, 356}) {
      page.paper(312, top, 76, 32);
      page.ink(320, top + 10, 12, 12);
      page.ink(360, top + 10, 12, 12);
    }
    for (int at : {20, 160, 440, 580}) {
      if (place == row) page.ink(at, 300, 90, 100);
      if (place == column) page.ink(302, at, 96, 90);
      if (place == loose) page.ink(at, 150, 90, 100);
    }
    page.trace();
    mark(page, kThorough);
    EXPECT_EQ(is_clump(page.at(300, 300)), place != loose) << place;
  }
}

TEST(TextMarkingTest, ThinInkMustOutweighTheSolidInkInside) {
  // The frame holds 200 * 100 - 196 * 96 = 1184 pixels of ink, from which the block is taken off:
  // 784 are left with a block of 20, -416 with one of 40. A hole of 2 by 2 makes the block's 400
  // count three times, which gives -16 and so no text_like flag.
  const struct {
    int block;  // side of what lies in the frame
    int hole;
    int balance;
  } cases[] = {{20, 0, 1184 - 400}, {40, 0, 1184 - 1600}, {20, 2, 1184 - 3 * 400}};
  for (const auto& [block, hole, balance] : cases) {
    TracedPage page(300, 200);
    page.frame(20, 20, 200, 100, 2);
    page.ink(50, 50, block, block);
    page.paper(55, 55, hole, hole);
    page.trace();
    POLY_STEP& frame = page.at(20, 20);
    EXPECT_EQ(mark_text_outlines(frame), balance);
    EXPECT_EQ(frame.test_flag(NodeFlag::text_like), balance > 0);
    EXPECT_FALSE(page.at(50, 50).test_flag(NodeFlag::text_like));
  }
}

}  // namespace
}  // namespace tevk
