/*
 * Boxes with known marks are drawn in three sizes, and find_check_boxes must list them from left
 * to right and name their marks. Letters, a solid square, a square with a single upright stroke
 * and rows of close-set squares must not be taken for check boxes.
 */
#include "host/image/shapes/check_boxes.h"

#include <gtest/gtest.h>

#include "tools/typeset/face.h"

namespace tevk {
namespace {

void draw_square(CImage& page, const tagRECT& box, int line) {
  page.SetRect(box);
  page.ClearRect(tagRECT{box.left + line, box.top + line, box.right - line, box.bottom - line});
}

/// A pen's way from point to point.
void draw_stroke(CImage& page, I2COORD from, I2COORD to) {
  // A hundred steps are finer than a pixel for the boxes drawn here, so the stroke has no gaps.
  for (int i = 0; i <= 100; ++i) {
    const int x = from.x + (to.x - from.x) * i / 100, y = from.y + (to.y - from.y) * i / 100;
    page.SetRect(tagRECT{x - 1, y - 1, x + 2, y + 2});
  }
}

TEST(CheckBoxes, AreToldByTheirMarks) {
  for (const int side : {28, 40, 60}) {
    CImage page(600, 100, 1);
    for (const int x : {20, 120, 220, 320, 420}) draw_square(page, {x, 20, x + side, 20 + side}, 3);
    const auto at = [side](int x, double right, double down) {
      return I2COORD(x + static_cast<int>(right * side), 20 + static_cast<int>(down * side));
    };
    draw_stroke(page, at(120, 0.25, 0.25), at(120, 0.75, 0.75));
    draw_stroke(page, at(120, 0.25, 0.75), at(120, 0.75, 0.25));
    draw_stroke(page, at(220, 0.25, 0.5), at(220, 0.4, 0.75));
    draw_stroke(page, at(220, 0.4, 0.75), at(220, 0.8, 0.2));
    draw_stroke(page, at(320, 0.5, 0.2), at(320, 0.5, 0.8));  // a figure
    page.SetRect(tagRECT{420, 20, 420 + side, 20 + side});
    const std::vector<CheckBox> boxes = find_check_boxes(page);
    // The squares at 20, 120 and 220 count; those at 320 and 420 must be passed over.
    ASSERT_EQ(boxes.size(), 3) << side;
    EXPECT_EQ(boxes[0].mark, CheckMark::none);
    EXPECT_EQ(boxes[1].mark, CheckMark::cross);
    EXPECT_EQ(boxes[2].mark, CheckMark::tick);
  }
}

TEST(CheckBoxes, AreNeitherLettersNorPlacesForThem) {
  CImage page(2000, 1200, 1);
  int y = 100;
  for (const char* font : {"dejavu/DejaVuSansMono-Bold.ttf", "dejavu/DejaVuSans-Bold.ttf",
                           "liberation/LiberationSans-Regular.ttf", "liberation/LiberationSerif-Bold.ttf"}) {
    for (const int size : {30, 60}) Face(kFontFolder + font, size).draw(page, 20, y += 80, U"DOQGCUBR08EHNMZX[]oxnu");
  }
  // Squares of 40 at a pitch of 42 leave 2 pixels between them, like places for single letters on
  // a form.
  for (int x = 20; x < 400; x += 42) draw_square(page, {x, 20, x + 40, 60}, 2);
  EXPECT_TRUE(find_check_boxes(page).empty());
}

}  // namespace
}  // namespace tevk
