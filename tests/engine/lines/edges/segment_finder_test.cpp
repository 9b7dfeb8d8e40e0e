/*
 * Draws shapes, traces them and runs find_line_segments on the outline of the root's first child.
 * The lines are filed by direction: a horizontal stroke gives one each in EAST and WEST, an
 * upright one in SOUTH and NORTH, so a case needs one count for both lists of a pair. FoundEdges
 * keeps the lines for as long as a test looks at them.
 */
#include "engine/lines/edges/segment_finder.h"

#include <gtest/gtest.h>

#include <functional>
#include <vector>

#include "engine/lines/edges/outline_vertex.h"
#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

// Members are built in the order of their declaration, so pixels must stay ahead of work, which is
// built from it. The destructor frees the segment lines; pointers to them must not outlive this
// object.
struct FoundEdges {
  explicit FoundEdges(TracedPage& page, POLY_STEP& outline) : pixels(page.pixels()), work(pixels) {
    find_line_segments(work, outline, {40, 0, nullptr}, lines);
  }
  ~FoundEdges() {
    for (DLIST<SEGMENT_LINE>& list : lines) free_segment_line_list(list);
  }

  PIXELS pixels;
  TOUCHCHAR_WORK work;
  SegmentLines lines;
};

TEST(SegmentFinderTest, StrokesHaveTheirEdgesInPairs) {
  const struct {
    const char* what;
    std::function<void(TracedPage&)> draw;
    std::size_t horizontal;
    std::size_t vertical;
  } cases[] = {
      {"rule", [](TracedPage& page) { page.ink(100, 100, 600, 4); }, 1, 0},
      {"upright rule", [](TracedPage& page) { page.ink(100, 100, 4, 600); }, 0, 1},
      {"frame", [](TracedPage& page) { page.frame(100, 100, 600, 400, 4); }, 2, 2},
      {"slanted rule",
       [](TracedPage& page) {
         // Twelve pieces, each one row lower than the last, fall 11 rows over 600 columns and must
         // still count as one line.
         for (int i = 0; i < 12; ++i) page.ink(100 + 50 * i, 100 + i, 50, 4);
       },
       1, 0},
      {"rule with letters on it",
       [](TracedPage& page) {
         page.ink(100, 150, 600, 4);
         // The letters end where the rule begins, at row 150, and so break its upper edge in eight
         // places.
         for (int i = 0; i < 8; ++i) page.ink(120 + 70 * i, 100, 8, 50);
       },
       1, 0},
      {"short bar", [](TracedPage& page) { page.ink(100, 100, 40, 2); }, 0, 0},
      {"black block", [](TracedPage& page) { page.ink(100, 100, 600, 300); }, 0, 0},
  };
  for (const auto& [what, draw, horizontal, vertical] : cases) {
    TracedPage page(800, 800);
    draw(page);
    POLY_REGN& root = page.trace();
    const FoundEdges found(page, *as_chain(root.children.front()));
    EXPECT_EQ(found.lines[EAST].size(), horizontal) << what;
    EXPECT_EQ(found.lines[WEST].size(), horizontal) << what;
    EXPECT_EQ(found.lines[SOUTH].size(), vertical) << what;
    EXPECT_EQ(found.lines[NORTH].size(), vertical) << what;
    // Offsets grow downwards, and the edge that runs east is the lower one of its pair.
    for (const SEGMENT_LINE* lower : found.lines[EAST]) EXPECT_GT(lower->offset, lower->partner->offset) << what;
    for (const DLIST<SEGMENT_LINE>& lines : found.lines) {
      for (const SEGMENT_LINE* line : lines) {
        for (const LINE_SEGMENT* run : line->segments) EXPECT_TRUE(line_segment_path_closes(*run)) << what;
      }
    }
  }
}

TEST(SegmentFinderTest, UprightRulesEndWhereTheInkDoes) {
  // Two rules in a frame, one above the other.
  TracedPage page(800, 800);
  // The inside of the frame reaches from row 104 to 696. The upper rule hangs from its top and
  // ends freely at 354, the lower one starts freely at 450 and stands on its bottom.
  page.frame(100, 100, 600, 600, 4);
  page.ink(400, 104, 3, 250);
  page.ink(400, 450, 3, 246);
  POLY_REGN& root = page.trace();
  const FoundEdges found(page, *as_chain(root.children.front()));
  std::vector<int> rows;
  for (const SEGMENT_LINE* edge : found.lines[SOUTH]) {
    // Column 400 is the left side of both rules; this leaves out the edges of the frame.
    if (edge->start.x == 400) rows.insert(rows.end(), {edge->start.y, edge->end.y});
  }
  EXPECT_EQ(rows, (std::vector<int>{104, 354, 450, 696}));
}

}  // namespace
}  // namespace tevk
