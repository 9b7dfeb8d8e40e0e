/*
 * Checks how a region judges the way its text is set from the left and right ends of its lines.
 * Paragraph builds a region by hand from Line entries, giving each line the groups and first word
 * it needs, and then runs line_statistics(). The tests only read the resulting alignment and
 * edges.
 */
#include <gtest/gtest.h>

#include "engine/model/regions/region.h"

namespace tevk {
namespace {

struct Line {
  int left;
  int right;
  // Negative means unset, because 0 is a real position that one of the tests uses.
  int top = -1;  // by default 20 below the line before
};

/// A region from x 0 to 400 whose words are 60 wide.
class Paragraph : public POLY_REGN {
 public:
  explicit Paragraph(const std::vector<Line>& lines) {
    set_box({0, 0, 400, 1000});
    // Starting from 0 puts a first line without a top of its own at 20.
    int top = 0;
    for (const Line& line : lines) {
      top = line.top >= 0 ? line.top : top + 20;
      add_line({line.left, top, line.right, top + 12});
    }
    // Runs after the last line is in the list, as the tests read the results straight after
    // construction.
    line_statistics();
  }

 private:
  void add_line(const I2BOX& box) {
    TEXT_LINE* line = new TEXT_LINE;
    line->box = box;
    line->x_height = 10;
    line->first_group = add_group(box);
    // A group without width at the right edge closes the line's range of groups.
    line->end_group = add_group({box.right, box.top, box.right, box.bottom});
    line->first_word = new WORD_GRAPH_NODE;
    line->first_word->box = {box.left, box.top, box.left + 60, box.bottom};
    graph_nodes.append_at_end(line->first_word);
    text_lines.append_at_end(line);
  }
  CHAR_GROUP* add_group(const I2BOX& box) {
    CHAR_GROUP* group = group_init();
    group->box = box;
    groups.append_at_end(group);
    return group;
  }
};

TEST(LineAlignmentTest, TellsHowTextIsSet) {
  // In the "left" case lines stop at most 55 short of 390, so none leaves room for a 60 wide word.
  // The "centred" lines all have their middle at 200, for example (60 + 340) / 2.
  struct {
    const char* name;
    std::vector<Line> lines;
    Alignment alignment;
  } cases[] = {
      {"no lines", {}, Alignment::too_few_lines},
      {"one pair", {{10, 390}, {10, 390}}, Alignment::too_few_lines},
      {"justified, short last line", {{10, 390}, {10, 391}, {11, 390}, {10, 390}, {10, 100}}, Alignment::both},
      {"left", {{10, 390}, {10, 345}, {11, 370}, {10, 350}, {10, 335}, {10, 360}}, Alignment::left},
      {"right", {{60, 390}, {20, 390}, {45, 390}, {30, 390}, {10, 390}, {55, 390}}, Alignment::right},
      {"centred", {{60, 340}, {20, 380}, {100, 300}, {40, 360}, {10, 390}, {80, 320}}, Alignment::centred},
      {"scattered", {{60, 390}, {20, 340}, {100, 395}, {40, 300}, {10, 350}, {80, 380}}, Alignment::none},
  };
  for (const auto& c : cases) EXPECT_EQ(Paragraph(c.lines).alignment, c.alignment) << c.name;
}

TEST(LineAlignmentTest, PartsOfALineCountTogether) {
  // The first two pieces share top 0, so five entries make four lines, and the piece that starts
  // at 200 must not disturb the left edge.
  Paragraph text({{10, 150, 0}, {200, 390, 0}, {10, 390, 20}, {10, 390, 40}, {10, 390, 60}});
  EXPECT_EQ(text.left_edge, 10);
  EXPECT_EQ(text.right_edge, 390);
  EXPECT_EQ(text.alignment, Alignment::both);
}

}  // namespace
}  // namespace tevk
