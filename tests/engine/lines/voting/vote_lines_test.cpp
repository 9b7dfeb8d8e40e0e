/*
 * Follows rule lines from the outline tree through VoteLines to the lines of the page and compares
 * all they carry: ends, width, style, kind and flags. The fixture is itself a page with a tree, so
 * tests add lines directly and call voted, which runs the vote and prints the result. Further
 * tests cover frames for boxes, colours, the boxes handed to hosts and a page without an image.
 */
#include "engine/lines/voting/vote_lines.h"

#include <gtest/gtest.h>

#include "engine/lines/page/tree_lines.h"
#include "tests/engine/lines/lined_page.h"

namespace tevk {
namespace {

class VoteLinesTest : public testing::Test, protected LinedPage {
 protected:
  // Numbers after the ends are the width (w), style (s), kind (k) and flags (f) of a line.
  std::string voted() {
    EXPECT_EQ(VoteLines(page, tree, regions, nullptr), 0);
    std::string text;
    for (const RLINE& line : page.Lines()) {
      text += std::to_string(line.x1) + "," + std::to_string(line.y1) + "-" + std::to_string(line.x2) + "," +
              std::to_string(line.y2) + " w" + std::to_string(line.width) + " s" +
              std::to_string(static_cast<int>(line.style)) + " k" + std::to_string(static_cast<int>(line.kind)) + " f" +
              std::to_string(line.flags.word()) + "\n";
    }
    return text;
  }
  // Stays empty except in the test of boxes without lines.
  ISLIST<POLY_REGN> regions;
};

TEST_F(VoteLinesTest, RuleLinesOfAllRegionsBecomeLinesOfThePage) {
  // Fractions are cut off, not rounded: 900.9 becomes 900, 51.8 becomes 51 and the width 2.4
  // becomes 2.
  add_line({100.7f, 50.2f}, {900.9f, 51.8f}, 2.4f);
  add_line({300, 100}, {300, 600}, 3, ClumpKind::cell_column).style = ClumpStyle::dotted;
  CLUMP* inner = new CLUMP;
  inner->end_a = {10, 700}, inner->end_b = {200, 700}, inner->kind = ClumpKind::leader;
  // This line hangs in a region below the root, so the vote has to go down the tree to find it.
  // Its thickness is not set, hence w0 in the result.
  add_region(root, TEXT_REGN, {0, 600, 500, 800}).rule_lines.append_at_end(inner);
  add_line({500, 500}, {700, 500}, 2, ClumpKind::none);
  EXPECT_EQ(voted(),
            "300,100-300,600 w3 s4 k5 f2\n"
            "10,700-200,700 w0 s1 k3 f1\n"
            "100,50-900,51 w2 s1 k0 f1\n")
      << "vertical ones first, and no junk";
}

TEST_F(VoteLinesTest, ARuleThatWasFoundInPiecesIsOneLine) {
  add_line({100, 300}, {500, 300});
  // The pieces are 6 pixels and one row apart. The whole line takes its start from the first and
  // its end from the second, and the underline kind is lost.
  add_line({506, 301}, {900, 301}, 2, ClumpKind::underline);
  EXPECT_EQ(voted(), "100,300-900,301 w2 s1 k0 f1\n");
}

TEST_F(VoteLinesTest, LinesCloseTogetherBecomeADoubleLine) {
  for (int apart : {10, 15, 16}) {
    LinedPage other;
    for (int y : {100, 100 + apart}) other.add_line({100, static_cast<float>(y)}, {900, static_cast<float>(y)});
    ASSERT_EQ(VoteLines(other.page, other.tree, regions, nullptr), 0);
    EXPECT_EQ(other.page.LineCount(), apart <= 15 ? 1 : 2) << apart;
  }
  // The double line lies halfway, at 405, and its width of 12 is the distance of 10 plus the 2 of
  // a single line.
  for (int x : {400, 410}) add_line({static_cast<float>(x), 100}, {static_cast<float>(x), 900});
  EXPECT_EQ(voted(), "405,100-405,900 w12 s2 k0 f2\n");
}

TEST_F(VoteLinesTest, BoxesWithoutLinesOfTheirOwnGetFrames) {
  POLY_REGN& box = add_region(root, BOX_REGN, {10, 20, 110, 220});
  regions.append_at_end(&box);
  // The flags are sums: 258 is 256 + 2 and 130 is 128 + 2, where 2 marks an upright line and the
  // rest the side of the box. The horizontal sides have 64 and 32 alone.
  EXPECT_EQ(voted(),
            "110,20-110,220 w0 s5 k0 f258\n"
            "10,20-10,220 w0 s5 k0 f130\n"
            "10,220-110,220 w0 s5 k0 f64\n"
            "10,20-110,20 w0 s5 k0 f32\n");
  // The frame of the first vote has to go, or it would still be on the page in the second. A box
  // with a frame_width gets no frame.
  page.DeleteLines();
  box.frame_width = 3;
  EXPECT_EQ(voted(), "");
}

TEST_F(VoteLinesTest, LinesHaveTheColourOfTheirInk) {
  POLY_STEP& ink = add_outline(root, {100, 50, 900, 52});
  ink.set_color(7);
  add_line({100, 50}, {900, 50}).members.append_at_end(&ink);
  Palette palette{};
  // A colour takes three bytes of the palette, so colour 7 begins at 7 * 3 = 21.
  palette[21] = 10, palette[22] = 20, palette[23] = 30;
  ASSERT_EQ(VoteLines(page, tree, regions, &palette), 0);
  const RLINE line = page.Line(0);  // its fields lie unaligned
  EXPECT_EQ(uint32_t{line.colour}, make_colour(10, 20, 30));
}

TEST_F(VoteLinesTest, OnDrawnPagesTheSoftEdgesOfALineAreNone) {
  page.Attach(kOriginalImage, std::make_unique<CImage>(*page.GetImage(kBilevelImage)));
  RLINE told;
  told.x1 = 100, told.x2 = 900, told.y1 = told.y2 = 50;
  told.width = 2;
  told.style = PageLineStyle::Simple;
  told.flags = PageLineFlag::Horizontal;
  page.AppendLine(told);
  // The line at 51 gives way to the page's own at 50, and 300 and 302 become one single line, not
  // a double one. The line at 400 has no neighbour and stays.
  for (float y : {51, 300, 302, 400}) add_line({100, y}, {900, y}, 1);
  EXPECT_EQ(voted(),
            "100,400-900,400 w1 s1 k0 f1\n"
            "100,300-900,300 w1 s1 k0 f1\n"
            "100,50-900,50 w2 s1 k0 f1\n");
}

TEST_F(VoteLinesTest, HostsGetTheBoxesOfHorizontalLines) {
  add_line({100, 50}, {900, 50}, 3);
  add_line({100, 50}, {100, 500});
  add_line({100, 500}, {900, 500}, 3);
  // The upright line is left out, and the thickness of 3 gives the height of each box.
  EXPECT_EQ(collect_hor_line_rects(tree), (std::vector<tagRECT>{{100, 50, 900, 53}, {100, 500, 900, 503}}));
}

TEST_F(VoteLinesTest, APageWithoutImageKeepsItsLines) {
  page.AppendLine({});
  page.Attach(kBilevelImage, nullptr);
  EXPECT_EQ(VoteLines(page, tree, regions, nullptr), kErrNoImage);
  EXPECT_EQ(page.LineCount(), 1);
}

}  // namespace
}  // namespace tevk
