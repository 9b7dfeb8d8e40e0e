/*
 * Draws letters from rows of '#' and checks what is measured in them: ink, stroke width, edges,
 * gaps and the point where an outline begins. The expected numbers can be counted by hand in the
 * rows. Some measures depend on the letter's code too, so the same drawing may have no answer
 * under another code.
 */
#include "engine/fcon/shapes/run_measures.h"

#include <gtest/gtest.h>

#include <string_view>

namespace tevk {
namespace {

/// A letter drawn in rows of '#', with a margin of 2 pixels around it.
struct Drawn {
  // The first row gives the width, so there must be one, and the others must be no shorter. Behind
  // the margin the image has room for 58 columns and rows.
  Drawn(char code, const std::vector<std::string_view>& rows) : image(60, 60, 1) {
    letter.code = static_cast<uint8_t>(code);
    letter.left = letter.top = 2;
    letter.width = static_cast<int>(rows[0].size());
    letter.height = static_cast<int>(rows.size());
    for (int y = 0; y < letter.height; ++y) {
      for (int x = 0; x < letter.width; ++x) {
        if (rows[y][x] == '#') image.SetRect(tagRECT{x + 2, y + 2, x + 3, y + 3});
      }
    }
  }

  CImage image;
  FCON_LETTER letter;
};

// Six rows of 3 + 2 and two of 8 make 46 black pixels of 64, which is 71.9 and rounds to 72
// percent.
const std::vector<std::string_view> kH{
    "###...##",  //
    "###...##",  //
    "###...##",  //
    "########",  //
    "########",  //
    "###...##",  //
    "###...##",  //
    "###...##",
};

TEST(RunMeasures, TellInkAndStrokes) {
  const struct {
    char code;
    int stroke_width;
  } cases[] = {
      {'H', 3},  // two stems of 3 and 2 pixels; the bar doesn't count
      {'M', 0},  // its strokes run aslant
      {'e', 0},
  };
  for (const auto& [code, stroke_width] : cases) {
    Drawn drawn(code, kH);
    measure_letter_ink(drawn.letter, drawn.image);
    EXPECT_EQ(drawn.letter.black_pixels, 46) << code;
    EXPECT_EQ(drawn.letter.ink_percent, 72) << code;
    EXPECT_EQ(drawn.letter.stroke_width, stroke_width) << code;
  }
  Drawn stroke('l', std::vector<std::string_view>(20, "###"));
  measure_letter_ink(stroke.letter, stroke.image);
  EXPECT_EQ(stroke.letter.stroke_width, 3);
  // 58 + 3 is 61, past the 60 columns. The 60 pixels counted before must give way to 0.
  stroke.letter.left = 58;  // reaches out of the image
  measure_letter_ink(stroke.letter, stroke.image);
  EXPECT_EQ(stroke.letter.black_pixels, 0);
}

TEST(RunMeasures, CountTheEdgesOfStrokes) {
  const struct {
    std::vector<std::string_view> rows;
    int ink;
    int edge;
  } cases[] = {{std::vector<std::string_view>(4, "####"), 16, 12},
               {std::vector<std::string_view>(5, "#"), 5, 5},
               {std::vector<std::string_view>(3, "########################################"), 120, 82}};
  // The square of 4 by 4 has 2 by 2 pixels inside, so 16 - 4 = 12 are edge; the bar of 40 by 3 has
  // 38 inside, so 120 - 38 = 82.
  for (const auto& [rows, ink, edge] : cases) {
    const Drawn drawn('l', rows);
    const InkAndEdge count = letter_ink_and_edge_count(drawn.letter, drawn.image);
    EXPECT_EQ(count.ink, ink);
    EXPECT_EQ(count.edge, edge);
  }
}

TEST(RunMeasures, CompareWhiteWithInk) {
  const Drawn drawn('H', kH);
  // The gap is 3 wide in six rows: 18 white to 46 black is 39 percent. Along the columns, the
  // white above and below the bar has ink on one side only and doesn't count.
  EXPECT_EQ(letter_stroke_ratio(drawn.letter, drawn.image, GapDirection::along_rows), 39);
  EXPECT_EQ(letter_stroke_ratio(drawn.letter, drawn.image, GapDirection::along_columns), 0);
  const Drawn white('H', {"..", ".."});
  EXPECT_EQ(letter_stroke_ratio(white.letter, white.image, GapDirection::along_rows), std::nullopt);
}

TEST(RunMeasures, TellTheLeftStroke) {
  Drawn drawn('n', std::vector<std::string_view>(20, "###..##"));
  EXPECT_EQ(letter_line_width(drawn.letter, drawn.image), 3);
  drawn.letter.code = 'H';  // isn't asked for it
  EXPECT_EQ(letter_line_width(drawn.letter, drawn.image), std::nullopt);
  const Drawn small('l', std::vector<std::string_view>(7, "###"));
  EXPECT_EQ(letter_line_width(small.letter, small.image), std::nullopt);
}

TEST(RunMeasures, FindWhereOutlinesBegin) {
  Drawn drawn('J', {"..##", "..##", "####"});
  // The J begins in its top row, the 7 in its bottom row, both at the first ink behind white:
  // column 2 + 2. The extra parentheses keep the macro from splitting its arguments at the comma.
  EXPECT_EQ(contour_start_point(drawn.letter, drawn.image), (I2COORD{4, 2}));
  Drawn low('7', {"####", "..##", "..##"});
  EXPECT_EQ(contour_start_point(low.letter, low.image), (I2COORD{4, 4}));
  const Drawn full('H', kH);
  EXPECT_EQ(contour_start_point(full.letter, full.image), std::nullopt);
  drawn.letter.left = 0;
  EXPECT_EQ(contour_start_point(drawn.letter, drawn.image), std::nullopt);
}

}  // namespace
}  // namespace tevk
