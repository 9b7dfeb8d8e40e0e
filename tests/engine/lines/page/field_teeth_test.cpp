/*
 * Draws three teeth of 3 by 40 pixels and checks which of them match_searched_lines takes out of a
 * copy of the ink.
 */
#include "engine/lines/page/field_teeth.h"

#include <gtest/gtest.h>

#include "host/image/measures.h"
#include "host/page/page.h"

namespace tevk {
namespace {

TEST(FieldTeethTest, OnlyTeethThatStandAloneOnALineAreCleared) {
  CImage ink(1000, 400, 1);
  const tagRECT alone = {300, 160, 303, 200}, beside_letter = {500, 160, 503, 200}, above = {700, 60, 703, 100};
  for (const tagRECT& tooth : {alone, beside_letter, above}) ink.SetRect(tooth);
  // Ink 4 pixels to the right of the second tooth, which therefore does not stand alone.
  ink.SetRect(tagRECT{507, 165, 520, 190});
  ink.SetRect(tagRECT{100, 200, 900, 203});
  CPage page;
  RLINE line;
  line.x1 = 100, line.x2 = 900, line.y1 = line.y2 = 201, line.width = 3;
  line.flags = PageLineFlag::Horizontal;
  page.AppendLine(line);

  CImage target = ink;
  match_searched_lines(page, ink, target);
  // The tooth had 120 pixels; the 3 that stay are as many as one row of it.
  EXPECT_EQ(ImageHistogram(target, alone)[1], 3u) << "but for its foot";
  EXPECT_EQ(ImageHistogram(target, beside_letter)[1], 120u);
  EXPECT_EQ(ImageHistogram(target, above)[1], 120u);
}

}  // namespace
}  // namespace tevk
