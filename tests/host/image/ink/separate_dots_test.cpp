/*
 * Drawings are turned into pages of separate square dots. Those of letters must be joined into as
 * many parts as the letters had before, while shaded grounds and thin rules made of dots must be
 * left alone.
 */
#include "host/image/ink/separate_dots.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "host/image/shapes/ink_parts.h"
#include "host/page/page.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

/// Puts a dot for each pixel of a drawing.
CImage made_of_dots(const CImage& drawing, int dot, int pitch) {
  CImage page(drawing.x_size() * pitch, drawing.y_size() * pitch, 1);
  for (int y = 0; y < drawing.y_size(); ++y) {
    for (int x = 0; x < drawing.x_size(); ++x) {
      if (drawing.GetPixel(x, y)) page.SetRect(tagRECT{x * pitch, y * pitch, x * pitch + dot, y * pitch + dot});
    }
  }
  return page;
}

TEST(SeparateDotsTest, BecomeTheStrokesOfLetters) {
  const Face face(kFontFolder + "liberation/LiberationMono-Regular.ttf", 12);
  CImage text(240, 60, 1);
  for (int y = 12; y < 60; y += 14) face.draw(text, 4, y, U"NEEDLES PRINT ALL OF THIS");
  const std::size_t pieces = find_ink_parts(text).size();
  for (const int pitch : {3, 4, 5}) {
    // Gaps are 1, 1 and 2 pixels wide for pitches of 3, 4 and 5.
    CImage page = made_of_dots(text, pitch == 3 ? 2 : 3, pitch);
    ASSERT_GT(find_ink_parts(page).size(), 5 * pieces);
    // The page is loaded before join_separate_dots changes it in place, since is_dotted is asked
    // of the dots.
    CPage loaded;
    loaded.load(page);
    EXPECT_TRUE(loaded.is_dotted()) << pitch;
    EXPECT_TRUE(join_separate_dots(page));
    EXPECT_EQ(find_ink_parts(page).size(), pieces) << pitch;
  }
}

TEST(SeparateDotsTest, OfShadesAndRulesStayApart) {
  CImage shade(60, 60, 1);
  shade.SetRect();
  CImage rules(400, 60, 1);
  for (int y = 5; y < 60; y += 20) rules.SetRect(tagRECT{0, y, 400, y + 1});
  for (const CImage& drawing : {shade, rules}) {
    // Dots of 3 pixels at a pitch of 6 leave gaps as wide as the dots.
    const CImage before = made_of_dots(drawing, 3, 6);
    CImage page = before;
    EXPECT_FALSE(join_separate_dots(page));
    EXPECT_TRUE(std::ranges::equal(page.data(), before.data())) << drawing.x_size();
  }
}

}  // namespace
}  // namespace tevk
