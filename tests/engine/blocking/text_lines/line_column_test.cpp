/*
 * Checks that a LineColumn finds the first line, in list order, whose bottom lies below a given
 * row. The column is built over lines that already stand in the list, and every later change goes
 * through it, so that its answers keep up with the list. An insert, a grown line and a freed line
 * are tried in turn.
 */
#include "engine/blocking/text_lines/line_column.h"

#include <gtest/gtest.h>

#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

struct Lines : DLIST<TEXT_LINE> {
  ~Lines() { textline_list_clear(*this); }
  static TEXT_LINE* make(double bottom) {
    auto* line = new TEXT_LINE;
    auto bk_line = std::make_unique<BK_LINE>(line);
    bk_line->bottom = bottom;
    line->blocking_record = std::move(bk_line);
    return line;
  }
};

TEST(LineColumnTest, FindsTheFirstLineThatReachesBelowARow) {
  Lines lines;
  for (double bottom : {100, 300, 200, 400}) lines.append_at_end(Lines::make(bottom));
  LineColumn column(lines);
  const auto bottom_below = [&](double y) {
    const TEXT_LINE* line = column.first_below(y);
    return line ? bk_line_of(*line)->bottom : -1;
  };
  EXPECT_EQ(bottom_below(99), 100);
  EXPECT_EQ(bottom_below(100), 300);
  // A bottom equal to the row does not count, and the 200 that follows is passed over too, so 400
  // answers.
  EXPECT_EQ(bottom_below(300), 400);
  EXPECT_EQ(bottom_below(400), -1);

  TEXT_LINE* first = Lines::make(250);
  column.insert(first, lines.front());
  column.insert(Lines::make(500), nullptr);
  EXPECT_EQ(bottom_below(200), 250);
  EXPECT_EQ(bottom_below(400), 500);
  // The bottom changes first, then the column is told the old value, 250. The list now reads 350,
  // 100, 300, 200, 400, 500, so its first line answers for 300.
  bk_line_of(*first)->bottom = 350;
  column.line_has_grown(*first, 250);
  EXPECT_EQ(bottom_below(300), 350);
  column.free(first);
  EXPECT_EQ(bottom_below(99), 100);
  EXPECT_EQ(bottom_below(250), 300);
  EXPECT_EQ(lines.size(), 5u);
}

}  // namespace
}  // namespace tevk
