/*
 * Checks the steps that shape graphics made of boxes: splitting them into regions, cutting them
 * back where text stands, and fitting outlines to the content. Each table case builds a fresh
 * page, puts an iterator on the first of the page's other regions and hands it to the step. A step
 * may change both the list and the region, so results are read back from there, and the order of
 * boxes and corners counts.
 */
#include <gtest/gtest.h>

#include "engine/blocking/region_lines.h"
#include "engine/regions/outlines/box_shaping.h"
#include "engine/regions/outlines/outline_tightening.h"
#include "engine/regions/outlines/sibling_cuts.h"
#include "tests/engine/model/outlines/polygons.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

using Boxes = std::vector<I2BOX>;

// The region's box is the union of its lines; the content just adds outlines. add_region doesn't
// enter the region in the page's list, so that is done here.
POLY_REGN& add_graphic(TextPage& text, const Boxes& lines, const Boxes& content = {}) {
  I2BOX box;
  for (const I2BOX& line : lines) box |= line;
  POLY_REGN& region = add_region(text.root, GRAPHIC_REGN, box);
  for (const I2BOX& line : lines) add_plain_line(region, line);
  for (const I2BOX& part : content) add_outline(region, part);
  text.page.other_regions.append_at_end(&region);
  return region;
}

Boxes line_boxes(const POLY_REGN& region) {
  Boxes boxes;
  for (const TEXT_LINE* line : region.text_lines) boxes.push_back(line->box);
  return boxes;
}

/// The boxes of each region in the page's list.
std::vector<Boxes> all_boxes(const TextPage& text) {
  std::vector<Boxes> boxes;
  for (const POLY_REGN* region : text.page.other_regions) boxes.push_back(line_boxes(*region));
  return boxes;
}

TEST(BoxOutlinesTest, StripsRunsAndWingsBecomeRegions) {
  const I2BOX broad(0, 0, 1000, 500), below(0, 700, 1000, 1000);
  // Thin boxes that reach 500 down from the broad one become a region; those that reach 60 stay
  // with it. The thin box in the third case is 50 away from both neighbours and is dropped. In the
  // last case the bar is cut at x 400 and 600, the column's sides: its middle stays with the
  // column, its ends become regions.
  const struct {
    const char* what;
    Boxes boxes;
    std::vector<Boxes> regions;
  } cases[] = {
      {"a strip of thin boxes",
       {broad, {100, 500, 120, 540}, {110, 540, 130, 1000}},
       {{broad}, {{100, 500, 120, 540}, {110, 540, 130, 1000}}}},
      {"a short strip",
       {broad, {100, 500, 120, 530}, {110, 530, 130, 560}},
       {{broad, {100, 500, 120, 530}, {110, 530, 130, 560}}}},
      {"a thin box that hangs on nothing", {broad, {100, 550, 120, 650}, below}, {{broad}, {below}}},
      {"boxes apart", {below, {0, 1001, 1000, 1600}}, {{{0, 1001, 1000, 1600}}, {below}}},
      {"a column with wings",
       {{400, 0, 600, 400}, {100, 400, 900, 450}, {400, 450, 600, 1000}},
       {{{400, 0, 600, 400}, {400, 400, 600, 450}, {400, 450, 600, 1000}},
        {{100, 400, 400, 450}},
        {{600, 400, 900, 450}}}},
  };
  for (const auto& [what, boxes, regions] : cases) {
    TextPage text;
    add_graphic(text, boxes);
    ISLIST_ITERATOR<POLY_REGN> at(text.page.other_regions);
    at.begin();
    split_thin_strips_and_wings(at);
    EXPECT_EQ(all_boxes(text), regions) << what;
  }
}

TEST(BoxOutlinesTest, BoxesGiveWayToText) {
  const I2BOX box(300, 200, 800, 230);
  const struct {
    const char* what;
    I2BOX letters;
    int end;  // of the line
    Boxes left;
  } cases[] = {
      {"text over all of it", {100, 200, 1000, 230}, 1000, {}},
      {"a line that only runs across", {100, 200, 290, 230}, 1000, {box}},
      {"text over its start", {100, 200, 400, 230}, 400, {{400, 200, 800, 230}}},
      {"text over its end", {700, 200, 1000, 230}, 1000, {{300, 200, 700, 230}}},
      {"text below", {100, 230, 1000, 260}, 1000, {box}},
  };
  for (const auto& [what, letters, end, left] : cases) {
    TextPage text;
    const POLY_REGN& graphic = add_graphic(text, {box});
    POLY_REGN& paragraph = text.add_text({letters});
    TEXT_LINE& line = *paragraph.text_lines.front();
    // Stretches the line's box but not its letters. In the second case the letters end at 290, so
    // the line crosses the graphic's box, x 300 to 800, with no letter on it, and that box stays.
    line.box.right = static_cast<int16_t>(end);
    line.outer_left = line.aligned_left = line.box.left;
    line.outer_right = line.aligned_right = line.box.right;
    paragraph.set_box(line.box);
    ISLIST_ITERATOR<POLY_REGN> at(text.page.other_regions);
    at.begin();
    trim_boxes_by_text_siblings(at);
    EXPECT_EQ(line_boxes(graphic), left) << what;
    EXPECT_EQ(graphic.region_type, left.empty() ? NOISE_REGN : GRAPHIC_REGN) << what;
  }
}

TEST(BoxOutlinesTest, OutlinesLeaveRoomForTextBetweenTheirContent) {
  using Corners = std::vector<I2COORD>;
  const I2BOX left(0, 0, 300, 600), right(700, 0, 1000, 600), base(0, 600, 1000, 900);
  // The cut takes the whole room between the contents, x 300 to 700, not just the text's 400 to
  // 600, and goes down to the text's lower edge at 500. Text that passes the bottom, 610 against
  // 600, parts the graphic in two. Text that comes in from no side leaves the rectangle whole.
  const struct {
    const char* what;
    Boxes lines;
    Boxes content;
    I2BOX text;
    std::vector<Corners> outlines;
  } cases[] = {
      {"text from above",
       {{0, 0, 1000, 600}, base},
       {left, right, base},
       {400, -10, 600, 500},
       {{{0, 900}, {1000, 900}, {1000, 0}, {700, 0}, {700, 500}, {300, 500}, {300, 0}, {0, 0}}}},
      {"text all the way down",
       {{0, 0, 1000, 600}},
       {left, right},
       {400, -10, 600, 610},
       {{{700, 600}, {1000, 600}, {1000, 0}, {700, 0}}, {{0, 600}, {300, 600}, {300, 0}, {0, 0}}}},
      {"text inside",
       {{0, 0, 1000, 20}, {0, 20, 1000, 600}, base},
       {{0, 0, 1000, 20}, left, right, base},
       {400, 100, 600, 500},
       {{{0, 0}, {0, 900}, {1000, 900}, {1000, 0}}}},
  };
  for (const auto& [what, lines, content, text_box, outlines] : cases) {
    TextPage text;
    add_graphic(text, lines, content);
    POLY_REGN& paragraph = add_region(text.root, TEXT_REGN, text_box);
    add_plain_line(paragraph, text_box);
    ISLIST_ITERATOR<POLY_REGN> at(text.page.other_regions);
    at.begin();
    resolve_box_region_overlaps(at);
    std::vector<Corners> corners;
    for (const POLY_REGN* region : text.page.other_regions) corners.push_back(corners_of(*region));
    EXPECT_EQ(corners, outlines) << what;
  }
}

TEST(BoxOutlinesTest, HorizontalEdgesCloseUpOnTheContent) {
  TextPage text;
  // Level edges move to the content, such as 60 to 300 on the left and 800 to 600 on the right.
  // Upright edges stay at 450 and 1000 although the content ends at 400 and 900.
  POLY_REGN& region = add_graphic(text, {{0, 0, 1000, 1000}}, {{0, 300, 400, 1000}, {500, 40, 900, 600}});
  region.copy_steps(
      TestPolygon({{0, 60}, {0, 1000}, {450, 1000}, {450, 800}, {1000, 800}, {1000, 0}, {450, 0}, {450, 60}}));
  tighten_outline_to_children(region);
  EXPECT_EQ(corners_of(region),
            (std::vector<I2COORD>{
                {0, 300}, {0, 1000}, {450, 1000}, {450, 600}, {1000, 600}, {1000, 40}, {450, 40}, {450, 300}}));

  // With no outlines to fit to, the region must keep its rectangle.
  POLY_REGN& strip = add_graphic(text, {{1200, 0, 1220, 500}});  // its content stayed elsewhere
  tighten_outline_to_children(strip);
  EXPECT_EQ(strip.as_rectangle(), I2BOX(1200, 0, 1220, 500));
}

}  // namespace
}  // namespace tevk
