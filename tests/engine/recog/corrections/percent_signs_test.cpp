/*
 * Lays out a line of four characters so that the last three stand like the parts of a percent
 * sign, runs fix_percent_signs on it and checks whether they became one % or were left alone.
 */
#include "engine/recog/corrections/percent_signs.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

void make_ring(CHAR_GROUP& group, POLY_REGN& region) {
  // The inner rectangle lies 3 pixels inside the box on each side, so a ring of 10 by 10 gets a
  // hole of 4 by 4. The outer outline goes both under the region and into the group's list.
  const I2BOX& box = group.box;
  POLY_STEP* outline = make_rectangle(box).release();
  region.add_child(outline);
  outline->add_child(make_rectangle({box.left + 3, box.top + 3, box.right - 3, box.bottom - 3}).release());
  group.outlines.append_at_end(outline);
}

TEST(PercentSigns, BecomeOneCharacter) {
  struct Case {
    std::u16string text;
    int right_top = 90;
    bool has_rings = true;
    bool is_sign = true;
  };
  const Case cases[] = {
      {u"5'/."},
      {u"50/o"},
      {u"50/0", 80, true, false},   // a row of codes
      {u"5'/.", 90, false, false},  // dust beside a slash
      {u"54/9", 90, true, false},   // a fraction
      {u"50l0", 90, true, false},
  };
  for (const auto& [text, right_top, has_rings, is_sign] : cases) {
    ReadLine line(text);
    line.group(1).box = {10, 80, 20, 90};
    line.group(2).box = {16, 80, 28, 100};
    // A top of 90 puts the second ring in rows 90 to 100, below the first one in 80 to 90. A top
    // of 80 puts both in the same rows.
    line.group(3).box = {24, right_top, 34, right_top + 10};
    if (has_rings)
      for (const int i : {1, 3}) make_ring(line.group(i), line);
    fix_percent_signs(line);
    // Four characters give five groups, as one more closes the line. Joining three of them into
    // one leaves three.
    EXPECT_EQ(line.groups.size(), is_sign ? 3u : 5u) << testing::PrintToString(text);
    EXPECT_EQ(choice_codes(*line.result(1).choices.front()), is_sign ? u"%" : text.substr(1, 1));
  }
}

}  // namespace
}  // namespace tevk
