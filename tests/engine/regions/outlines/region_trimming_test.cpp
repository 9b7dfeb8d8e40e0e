/*
 * Checks two steps that settle what belongs to a graphic. Trimming hands letters under a picture's
 * edge to the picture and turns text that lies inside it into noise; rule absorption lets a
 * graphic take in rules near or inside it and grow to hold them. Both change regions in place, so
 * the table cases each build their own page.
 */
#include "engine/regions/outlines/region_trimming.h"

#include <gtest/gtest.h>

#include "engine/regions/graphics/rule_absorption.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

TEST(RegionTrimmingTest, PicturesInAColumnAreCutOutOfItsText) {
  // Each case after the first moves one value past its limit: 9 lines instead of 10, 4 lines
  // beside the picture instead of 3, or text that stands 31 instead of 30 in from the column's
  // left side.
  const struct {
    const char* what;
    int lines;
    int lines_beside;
    int column_left;
    bool is_cut;
  } cases[] = {
      {"a few words beside it", 10, 3, 170, true},
      {"a short column", 9, 3, 170, false},
      {"text along the picture", 10, 4, 170, false},
      {"an indented text", 10, 3, 169, false},
  };
  for (const auto& [what, line_count, lines_beside, column_left, is_cut] : cases) {
    TextPage text;
    std::vector<I2BOX> lines;
    for (int i = 0; i < line_count; ++i) {
      const int top = 200 + i * kPitch;
      lines.push_back({i < lines_beside ? 500 : 200, top, 995, top + kLetterHeight});
    }
    POLY_REGN& column = *new POLY_REGN;
    column.set_box({column_left, 200, 1000, 1000});
    text.page.margins.append_at_end(&column);
    const POLY_REGN& paragraph = text.add_text(lines);
    // Reaches over the first letter of each line beside it.
    const POLY_REGN& picture = text.add_other(PICTURE_REGN, {200, 100, 522, 200 + lines_beside * kPitch});
    const std::size_t letters = TextPage::letter_count(paragraph);
    EXPECT_EQ(trim_regions(text.page), is_cut) << what;
    const std::size_t cut = is_cut ? lines_beside : 0;
    EXPECT_EQ(letters - TextPage::letter_count(paragraph), cut) << what;
    // The picture starts with one outline, and the letters cut from the text, one a line, become
    // its children.
    EXPECT_EQ(picture.children.size(), 1 + cut) << what;
  }
}

TEST(RegionTrimmingTest, LabelsUnderAPictureAreNoText) {
  TextPage text;
  text.add_other(PICTURE_REGN, {500, 500, 900, 900});
  const POLY_REGN& label = text.add_text({{600, 600, 695, 630}});
  const POLY_REGN& paragraph = text.add_paragraph({500, 1000}, 895, 6);
  EXPECT_EQ(trim_regions(text.page), 1);
  EXPECT_EQ(label.region_type, NOISE_REGN);
  EXPECT_EQ(text.line_counts(), std::vector<int>{6});
  EXPECT_EQ(paragraph.region_type, TEXT_REGN);
  // A second run finds nothing left to change.
  EXPECT_EQ(trim_regions(text.page), 0);
}

TEST(RuleAbsorptionTest, GraphicsTakeInTheRulesAlongTheirEdges) {
  // The graphic starts at x 500. A rule that ends 15 before it is taken in and moves the edge to
  // 483; one that ends 25 before it is too far. A rule inside is taken in without moving the edge,
  // but one within the graphic's text stays with the root.
  const struct {
    const char* what;
    I2BOX rule;
    int left;
    std::size_t rules_left;
  } cases[] = {
      {"near its left edge", {483, 520, 485, 980}, 483, 0}, {"too far away", {473, 520, 475, 980}, 500, 1},
      {"beyond its corner", {483, 200, 485, 980}, 500, 1},  {"inside", {700, 520, 702, 980}, 500, 0},
      {"inside its text", {610, 615, 690, 617}, 500, 1},
  };
  for (const auto& [what, rule, left, rules_left] : cases) {
    TextPage text;
    POLY_REGN& graphic = text.add_other(GRAPHIC_REGN, {500, 500, 1000, 1000});
    text.add_text({{600, 600, 695, 630}}, &graphic);
    TextPage::add_rule(text.root, ClumpKind::column, rule);
    absorb_rule_lines_into_graphics(text.page);
    EXPECT_EQ(graphic.box.left, left) << what;
    EXPECT_EQ(text.root.rule_lines.size(), rules_left) << what;
  }
}

}  // namespace
}  // namespace tevk
