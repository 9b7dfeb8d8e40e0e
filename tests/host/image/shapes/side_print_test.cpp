/*
 * Prints level lines and labels turned by a quarter onto one page and checks that find_side_lines
 * reports the labels alone. The fixture holds the font and the page; a test prints first and
 * searches afterwards.
 */
#include "host/image/shapes/side_print.h"

#include <gtest/gtest.h>

#include "host/image/rotate.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

class SidePrint : public testing::Test {
 protected:
  void print_lines(std::initializer_list<std::u32string_view> lines, int distance) {
    int baseline = 100;
    for (const std::u32string_view line : lines) face_.draw(page_, 100, baseline += distance, line);
  }
  void print_label(std::u32string_view text, I2COORD place, int quarter_turns) {
    // The label is set level on an image of its own and turned as a whole, since its width becomes
    // its height on the page.
    CImage label(face_.width(text), 60, 1);
    face_.draw(label, 0, 40, text);
    const CImage turned = rotated(label, quarter_turns);
    page_.CopyRect(place, turned, {0, 0, turned.x_size(), turned.y_size()});
  }

  Face face_{kFontFolder + "liberation/LiberationSans-Regular.ttf", 40};
  CImage page_{1200, 1000, 1};
};

TEST_F(SidePrint, LabelsAreFoundWithTheirDots) {
  print_lines({U"Lines of text beside it", U"that lie as usual."}, 48);
  print_label(U"Price in pounds", {900, 300}, 3);
  print_label(U"Owner", {1000, 300}, 1);
  const std::vector<SideLine> lines = find_side_lines(page_);
  ASSERT_EQ(lines.size(), 2);
  // 13 letters and 5, without the spaces; the dot of an i counts with its stem. The sum does not
  // depend on which label comes first.
  EXPECT_EQ(lines[0].letters.size() + lines[1].letters.size(), 18);
  // The comparison serves as the index: it is 1 if the second line has more letters.
  const SideLine& longer = lines[lines[0].letters.size() < lines[1].letters.size()];
  CImage rest = page_;
  rest.ClearRect(longer.box);
  EXPECT_EQ(find_side_lines(rest).size(), 1);
  // Only columns 890 to 999 are left, where the longer label stood. Ink there would be a dot that
  // its box had missed.
  rest.ClearRect(tagRECT{0, 0, 890, 1000});
  rest.ClearRect(tagRECT{1000, 0, 1200, 1000});
  EXPECT_TRUE(std::ranges::all_of(rest.data(), [](uint8_t byte) { return byte == 0; }));
}

TEST_F(SidePrint, LinesAndColumnsThatLieAsUsualAreNone) {
  print_lines({U"HHHHHHHH 1", U"HHHHHHHH 2", U"HHHHHHHH 3", U"HHHHHHHH 4", U"HHHHHHHH 5", U"HHHHHHHH 6"}, 44);
  EXPECT_TRUE(find_side_lines(page_).empty());
}

}  // namespace
}  // namespace tevk
