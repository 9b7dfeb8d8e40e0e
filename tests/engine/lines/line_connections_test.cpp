/*
 * Tries when connect_line_clumps makes one line of two that follow each other. The first is in a
 * list, the second is offered to it; if they join, the listed line must take over the far end, the
 * outline of the second and the specks between them, and if not, it must stay as it was.
 */
#include "engine/lines/line_connections.h"

#include <gtest/gtest.h>

#include "engine/model/outlines/clump.h"
#include "tests/engine/decomp/region_trees.h"

namespace tevk {
namespace {

TEST(LineConnectionsTest, LinesGoOnInEachOther) {
  // A gap of 3 pixels is bridged with rows 1 apart but not 1.2. A gap of 20 needs specks in it:
  // two are enough, one is not.
  const struct {
    const char* what;
    int from;   // where the second line begins, the first one ends at 200
    float row;  // the first one's is 100
    std::vector<I2BOX> specks;
    bool joins;
  } cases[] = {
      {"short gap", 203, 101, {}, true},
      {"aside", 203, 101.2F, {}, false},
      {"long gap", 220, 100, {}, false},
      {"long gap with dots", 220, 100, {{203, 99, 208, 102}, {211, 99, 217, 102}}, true},
      {"long gap with too few dots", 220, 100, {{203, 99, 208, 102}}, false},
  };
  for (const auto& [what, from, row, specks, joins] : cases) {
    POLY_REGN page;
    page.set_box({0, 0, 500, 500});
    auto line_at = [&page](int left, int right, float y) {
      auto* line = new CLUMP;
      line->kind = ClumpKind::row;
      line->end_a = {static_cast<float>(left), y};
      line->end_b = {static_cast<float>(right), y};
      line->thickness = 3;
      line->length = static_cast<float>(right - left);
      line->box = I2BOX(left, static_cast<int>(y) - 1, right, static_cast<int>(y) + 2);
      POLY_STEP& outline = add_outline(page, line->box);
      outline.set_flag(NodeFlag::line_part, true);
      line->members.append_at_end(&outline);
      return line;
    };
    DLIST<CLUMP> lines;
    lines.append_at_end(line_at(100, 200, 100));
    // The second line stays in the hands of the test even when it was joined, since
    // connect_line_clumps takes a reference and this pointer frees it.
    const std::unique_ptr<CLUMP> next(line_at(from, 300, row));
    for (const I2BOX& speck : specks) add_outline(page, speck);
    EXPECT_EQ(connect_line_clumps(*next, lines), joins) << what;
    EXPECT_EQ(lines.front()->end_b.x, joins ? 300 : 200) << what;
    EXPECT_EQ(lines.front()->members.size(), joins ? 2 + specks.size() : 1) << what;
    delete_clump_list(lines);
  }
}

}  // namespace
}  // namespace tevk
