/*
 * Checks the cuts made by spacing, by width, by sideways shifts and by rules. Each case builds
 * regions from plain line boxes, runs one split and compares the line counts in list order. That
 * order matters, because the parts must stand in the list, and in the tree, as they stood on the
 * page. Many cases come in pairs that differ in a single measure, so the pair shows where the
 * limit lies.
 */
#include <gtest/gtest.h>

#include "engine/regions/splits/rule_line_steps.h"
#include "engine/regions/splits/shape_splits.h"
#include "engine/regions/splits/spacing_split.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

using Counts = std::vector<int>;
using Boxes = std::vector<I2BOX>;

/// Lines of equal width at the given rows.
Boxes lines_at(const std::vector<int>& tops, int width = 900) {
  // With the default width a line runs from 100 to 1000 and has 36 letters, the last ending at
  // 995.
  Boxes lines;
  for (int top : tops) lines.push_back({100, top, 100 + width, top + kLetterHeight});
  return lines;
}

TEST(SpacingSplitTest, CutsWhereLinesDepartFromTheirSpacing) {
  const struct {
    const char* what;
    Boxes lines;
    // Pitches decide, not gaps alone: 40, 40, 90, 40, 40 is cut at the 90. Of two wide steps in a
    // row, 40, 40, 40, 80, 80, the cut falls at the later one. Steps of 60 that narrow to 48 are
    // no reason to cut.
    Counts counts;
  } cases[] = {
      {"even", lines_at({0, 40, 80, 120, 160, 200}), {6}},
      {"one wide gap", lines_at({0, 40, 80, 170, 210, 250}), {3, 3}},
      {"a wide gap before another", lines_at({0, 40, 80, 120, 200, 280}), {5, 1}},
      {"closer lines with room between them", lines_at({0, 60, 120, 180, 228, 276}), {6}},
      {"two lines", lines_at({0, 40}), {1, 1}},
      {"two lines of a narrow region", lines_at({0, 40}, 200), {2}},
      {"a heading", {{100, 0, 1000, 60}, {100, 90, 1000, 120}, {100, 130, 1000, 160}, {100, 170, 1000, 200}}, {1, 3}},
  };
  for (const auto& [what, lines, counts] : cases) {
    TextPage text;
    const POLY_REGN& region = text.add_text(lines);
    split_regions_by_spacing(text.page);
    EXPECT_EQ(text.line_counts(), counts) << what;
    // The original region keeps the lines at the end, and new regions for the earlier parts go in
    // before it.
    EXPECT_EQ(text.page.text_regions.back(), &region) << what;
    // The tree has the same order, and every part its own letters.
    const POLY_BASE* node = text.root.children.front();
    for (const POLY_REGN* part : text.page.text_regions) {
      EXPECT_EQ(node, part) << what;
      // Each letter has one outline among the region's children, so the numbers differ if a cut
      // moves the lines but not their outlines.
      EXPECT_EQ(part->children.size(), TextPage::letter_count(*part)) << what;
      node = text.root.children.next_of(node);
    }
  }
}

TEST(SpacingSplitTest, LeavesCaptionsAndHintedTextWhole) {
  TextPage text;
  text.add_text(lines_at({0, 40})).set_flags(RegionFlag::caption, true);
  text.add_text(lines_at({500, 540})).set_text_hint(Hint::yes);
  text.add_text(lines_at({1000, 1040}, 100)).set_flags(RegionFlag::narrow_column, true);
  split_regions_by_spacing(text.page);
  EXPECT_EQ(text.line_counts(), (Counts{2, 2, 2}));
  // Now the third region is cut although it is just 100 wide, while the caption and the hinted
  // text stay whole again.
  split_regions_by_spacing(text.page, SplitRegions::narrow_columns);
  EXPECT_EQ(text.line_counts(), (Counts{2, 2, 1, 1})) << "narrow columns need no width";
}

TEST(ShapeSplitTest, CutsWhereLinesGetWideAndFarApart) {
  const struct {
    const char* what;
    // The eighth narrow line starts at 280, so 320 continues the pitch of 40 and 340 makes a step
    // of 60.
    int jump_top;
    Counts counts;
  } cases[] = {{"at the usual pitch", 320, {12}}, {"further apart", 340, {8, 4}}};
  for (const auto& [what, jump_top, counts] : cases) {
    TextPage text;
    Boxes lines;
    for (int i = 0; i < 8; ++i) lines.push_back({0, i * 40, 600, i * 40 + 30});
    for (int i = 0; i < 4; ++i) lines.push_back({0, jump_top + i * 40, 1500, jump_top + i * 40 + 30});
    text.add_text(lines);
    split_regions_at_width_jumps(text.page);
    EXPECT_EQ(text.line_counts(), Counts{12}) << "nothing else stands there";
    // Lies to the right of the narrow lines but inside the box of the undivided region, which
    // gives a reason to cut. It is appended last, hence the 1 at the end of the expected counts.
    text.add_text({{700, 100, 1400, 130}});
    split_regions_at_width_jumps(text.page);
    Counts all = counts;
    all.push_back(1);
    EXPECT_EQ(text.line_counts(), all) << what;
  }
}

TEST(ShapeSplitTest, CutsBesideTheLinesBefore) {
  // The third line starts at 170, above the second line's bottom at 180, and wholly to its right.
  const Boxes halves = {{0, 0, 300, 30}, {0, 150, 300, 180}, {320, 170, 620, 200}, {320, 290, 620, 320}};
  TextPage text;
  text.add_text(halves);
  text.add_text({halves.begin() + 1, halves.end()});  // too few lines
  split_regions_at_side_shifts(text.page);
  EXPECT_EQ(text.line_counts(), (Counts{2, 2, 3}));
}

TEST(RuleSplitTest, OnlyRulesThatLeaveTheTextPartIt) {
  const struct {
    // The text starts at 100, so the rule sticks out by 20 pixels in the first case and by 21 in
    // the second. Its right end is flush with the lines, so one side is enough.
    int left;
    Counts counts;
  } cases[] = {{80, {6}}, {79, {3, 3}}};
  for (const auto& [left, counts] : cases) {
    TextPage text;
    text.add_text(lines_at({0, 40, 80, 130, 170, 210}));
    TextPage::add_rule(text.root, ClumpKind::row, {left, 115, 1000, 118});
    split_regions_at_rules(text.page);
    EXPECT_EQ(text.line_counts(), counts) << left;
  }
}

}  // namespace
}  // namespace tevk
