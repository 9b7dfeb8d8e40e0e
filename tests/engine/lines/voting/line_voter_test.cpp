/*
 * Runs VoteLines on pages whose lines come from two sources, the page's own and the rule lines of
 * the outline tree, and compares the ends of what is left. The tests give the sources gaps,
 * overlaps, words and zones that decide whether lines are joined, cut, split or dropped.
 */
#include <gtest/gtest.h>

#include "engine/lines/voting/vote_lines.h"
#include "tests/engine/lines/lined_page.h"

namespace tevk {
namespace {

/// A page that is nothing but a text layer of a PDF file, with lines of its own.
struct PdfPage : LinedPage {
  PdfPage() { page.SetPdfInfo(std::make_unique<PdfPageInfo>()); }

  void add_page_line(int x1, int y1, int x2, int y2, int width = 2) {
    RLINE line;
    line.x1 = x1, line.y1 = y1, line.x2 = x2, line.y2 = y2;
    line.width = static_cast<uint16_t>(width);
    line.style = PageLineStyle::Simple;
    // Equal extents count as vertical.
    line.flags = x2 - x1 > y2 - y1 ? PageLineFlag::Horizontal : PageLineFlag::Vertical;
    page.AppendLine(line);
  }

  /// What is left of the lines, without their styles.
  std::string voted() {
    EXPECT_EQ(VoteLines(page, tree, {}, nullptr), 0);
    std::string text;
    for (const RLINE& line : page.Lines()) {
      text += std::to_string(line.x1) + "," + std::to_string(line.y1) + "-" + std::to_string(line.x2) + "," +
              std::to_string(line.y2) + " ";
    }
    return text;
  }
};

TEST(LineVoterTest, LinesEndWhereTheyWouldRunIntoAWord) {
  struct {
    const char* word;
    // The word covers 255 to 295, so the line from 270 would begin inside it and is cut back to
    // the upright line at 300. Without the word its first 30 pixels stay.
    const char* lines;
  } cases[] = {{"ab", "300,50-300,400 300,100-900,100 "}, {"", "300,50-300,400 270,100-900,100 "}};
  for (const auto& c : cases) {
    PdfPage page;
    page.add_text(1000, 1000, "far away");
    if (*c.word) page.add_text(255, 115, c.word);
    page.add_page_line(270, 100, 900, 100);
    page.add_page_line(300, 50, 300, 400);
    EXPECT_EQ(page.voted(), c.lines) << c.word;
  }
}

TEST(LineVoterTest, EngineLinesLengthenThoseOfThePageAndAddOthers) {
  PdfPage page;
  // The engine's line from 100 overlaps this one and the one from 505 follows after 5 pixels, so
  // together they reach from 100 to 700.
  page.add_page_line(200, 100, 500, 100);
  page.add_line({100, 101}, {260, 101});
  page.add_line({505, 101}, {700, 101});
  page.add_line({100, 300}, {159, 300});  // a fifth of an inch is 60 pixels
  // These two pieces are 30 pixels long and too short alone, but joined over their gap of 5 they
  // make 65. Length must be judged after joining.
  page.add_line({100, 400}, {130, 400});
  page.add_line({135, 400}, {165, 400});
  page.add_line({100, 500}, {400, 500}, 2, ClumpKind::underline);
  EXPECT_EQ(page.voted(), "100,400-165,400 100,101-700,101 ");
}

TEST(LineVoterTest, ABandAroundWordsBecomesItsTwoEdges) {
  PdfPage page;
  page.add_text(500, 110, "in");
  // The band is 60 wide and the word's rows, 80 to 110, lie within it. Its edges come out 26 rows
  // to either side of 95, at 69 and 121.
  page.add_page_line(400, 95, 700, 95, 60);
  page.add_line({100, 1000}, {900, 1000});
  EXPECT_EQ(page.voted(), "100,1000-900,1000 400,121-700,121 400,69-700,69 ");
}

TEST(LineVoterTest, LinesOnBothSidesOfAZoneBorderStayApart) {
  for (bool has_zone : {false, true}) {
    PdfPage page;
    // The zone ends at 450, between the two lines. Their gap of 10 pixels is bridged when no
    // border lies in it.
    if (has_zone) page.add_zone({0, 50, 450, 300});
    page.add_page_line(100, 100, 445, 100);
    page.add_line({455, 100}, {700, 100});
    EXPECT_EQ(page.voted(), has_zone ? "455,100-700,100 100,100-445,100 " : "100,100-700,100 ");
  }
}

}  // namespace
}  // namespace tevk
