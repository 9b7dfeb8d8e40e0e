/*
 * Decides for each rule line whether it separates text or belongs to a picture, and marks its
 * cells accordingly. The fixture holds a region, its lines and an empty map; a test adds lines,
 * fills in text cells, calls mark() and reads the new kinds from the same line objects. A test
 * that tries several arrangements calls clear() between them, which also ends the life of the
 * lines added before.
 */
#include "engine/decomp/maps/rule_line_cells.h"

#include <gtest/gtest.h>

#include "engine/decomp/decomposition_run.h"
#include "host/image/image.h"
#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

/// A region over a whole page of 800 x 800 pixels, 300 dpi. Text beside a line is looked for in ten cells.
class RuleLineCellsTest : public testing::Test {
 protected:
  RuleLineCellsTest() {
    region_.set_box({0, 0, 800, 800});
    run_.image = &pixels_;
  }
  ~RuleLineCellsTest() override { delete_clump_list(region_.rule_lines); }

  // Makes a line with a single outline as its member. The region's list holds the line until
  // clear() or the destructor deletes it, while the outline belongs to outlines_.
  CLUMP& add(ClumpKind kind, const I2BOX& box) {
    auto* line = new CLUMP;
    line->kind = kind;
    line->box = box;
    line->end_a = box.top_left();
    // The first kind of a pair runs from left to right along the top of its box, the other from
    // top to bottom along the left side.
    line->end_b = clump_is_first_of_pair(kind) ? I2COORD(box.right, box.top) : I2COORD(box.left, box.bottom);
    line->members.append_at_end(outlines_.emplace_back(make_rectangle(box)).get());
    region_.rule_lines.append_at_end(line);
    return *line;
  }

  // Takes cells, not pixels, with right and bottom exclusive; an empty box changes nothing.
  void fill(const I2BOX& cells, uint8_t code) {
    for (int row = cells.top; row < cells.bottom; ++row) {
      for (int column = cells.left; column < cells.right; ++column) map_.maps().classes.set(column, row, code);
    }
  }
  // Takes pixels, unlike fill().
  uint8_t at(int x, int y) { return map_.maps().classes.at(x / kCellSize, y / kCellSize); }

  // Outlines of the region and the settings of the run are kept.
  void clear() {
    delete_clump_list(region_.rule_lines);
    map_ = PictureMap(kEmptyMap);
  }

  void mark() { mark_line_cells(run_, region_, map_.maps()); }

  CImage image_{800, 800, 1};
  PIXELS pixels_{&image_};
  DecompositionRun run_;
  POLY_REGN region_;
  // Declared before map_, which is initialized from it. It has two cells more each way than the
  // 100 that the region covers.
  const Picture kEmptyMap = Picture(102, std::string(102, '.'));
  PictureMap map_{kEmptyMap};
  std::vector<std::unique_ptr<POLY_STEP>> outlines_;
};

TEST_F(RuleLineCellsTest, LinesAreJudgedByTheTextAlongThem) {
  // The same arrangement is tested lying and standing, with the coordinates exchanged.
  for (bool upright : {false, true}) {
    SCOPED_TRACE(upright);
    const ClumpKind separator = upright ? ClumpKind::column : ClumpKind::row;
    const ClumpKind of_picture = upright ? ClumpKind::grid_column : ClumpKind::grid_row;
    auto line_at = [&](ClumpKind kind, int place) -> CLUMP& {
      return upright ? add(kind, {place, 80, place + 4, 640}) : add(kind, {80, place, 640, place + 4});
    };
    auto text_at = [&](int place, int length) {  // five cells thick
      // Text starts in the cell of the given pixel: 340 gives cell 42, two beyond the line at cell
      // 40.
      const int line = place / kCellSize;
      fill(upright ? I2BOX(line, 10, line + 5, 10 + length) : I2BOX(10, line, 10 + length, line + 5),
           cell::text | cell::text_area | cell::dense_area);
    };
    clear();
    CLUMP& bare = line_at(separator, 160);
    CLUMP& beside_little = line_at(separator, 320);
    // Seven of 71 cells are just under a tenth, the eight below just over, and the verdict changes
    // between them.
    text_at(340, 7);  // of the 71 cells along it
    CLUMP& in_text = line_at(of_picture, 560);
    text_at(600, 8);
    // At cell 5, with fewer than the ten cells of the search between it and the edge. It has no
    // text beside it either, yet keeps its kind.
    CLUMP& at_edge = line_at(separator, 40);
    mark();
    EXPECT_EQ(bare.kind, of_picture);
    EXPECT_EQ(beside_little.kind, of_picture);
    EXPECT_EQ(in_text.kind, separator);
    EXPECT_EQ(at_edge.kind, separator) << "left alone";
    // The new kind is also written to the tags of the line's outlines.
    EXPECT_EQ(bare.members.front()->get_tag(), static_cast<int>(of_picture));
    EXPECT_EQ(upright ? at(160, 400) : at(400, 160), cell::picture);
    EXPECT_EQ(upright ? at(560, 400) : at(400, 560), cell::line);
  }
}

TEST_F(RuleLineCellsTest, UnderlinesOfWholeTextsStayWhatTheyAre) {
  struct Case {
    const char* what;
    I2BOX text;  // right above the line of the cells 10 to 80
    ClumpKind expected;
  };
  // The line lies in row 40. Text over 34 of its 71 cells makes it a separator, text over five a
  // picture line. The last case ends at row 29, eleven rows above, and counts as no text.
  const Case cases[] = {
      {"none", {0, 0, 0, 0}, ClumpKind::underline},
      {"from end to end", {11, 37, 80, 39}, ClumpKind::underline},
      {"over its left half", {11, 37, 45, 39}, ClumpKind::row},
      {"over its right end", {76, 37, 81, 39}, ClumpKind::grid_row},
      {"too high", {11, 20, 45, 30}, ClumpKind::underline},
  };
  for (const Case& c : cases) {
    for (bool tree_given : {false, true}) {
      clear();
      run_.tree_given = tree_given;
      const CLUMP& line = add(ClumpKind::underline, {80, 320, 640, 322});
      fill(c.text, cell::text | cell::text_area | cell::dense_area);
      mark();
      // With a given tree no underline is changed, whatever stands above it.
      EXPECT_EQ(line.kind, tree_given ? ClumpKind::underline : c.expected) << c.what;
    }
  }
}

TEST_F(RuleLineCellsTest, AnyTextWillDoBetweenTheLinesOfWritingPaper) {
  // With the last line at 480 the gaps are 80 and 80 pixels; at 560 they are 80 and 160, the lines
  // are no longer evenly spaced, and plain text isn't enough.
  for (int last_line : {480, 560}) {
    clear();
    fill({10, 30, 80, 60}, cell::text);  // no dense area
    add(ClumpKind::row, {80, 320, 640, 322});
    const CLUMP& middle = add(ClumpKind::row, {82, 400, 642, 402});
    add(ClumpKind::row, {80, last_line, 640, last_line + 2});
    mark();
    EXPECT_EQ(middle.kind, last_line == 480 ? ClumpKind::row : ClumpKind::grid_row);
  }
}

TEST_F(RuleLineCellsTest, OnPdfPagesOnlyLinesThatTouchOutlinesAreOfPictures) {
  run_.textual_pdf = true;
  const CLUMP& free = add(ClumpKind::grid_row, {80, 20, 640, 22});
  const CLUMP& touched = add(ClumpKind::row, {80, 400, 640, 402});
  // The outline begins at 402, exactly where the line ends. There is no text on the map, so
  // contact alone decides, and both lines change their kind.
  region_.add_child(make_rectangle({100, 402, 110, 420}).release());
  mark();
  EXPECT_EQ(free.kind, ClumpKind::row);
  EXPECT_EQ(touched.kind, ClumpKind::grid_row);
}

}  // namespace
}  // namespace tevk
