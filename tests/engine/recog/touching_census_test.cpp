/*
 * Counts the characters in groups that are too wide for one and checks the width the region gets
 * from them.
 */
#include "engine/recog/touching_census.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

TEST(TouchingCensus, MeasuresLettersThatRunTogetherAsSeveral) {
  ReadLine line(u"abc");
  for (const int i : {0, 1, 2}) {
    // 70 pixels over five letters make 14.
    line.group(i).box.right = line.group(i).box.left + 70;
    line.result(i).box = line.group(i).box;
  }
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&line);
  count_touching_characters(regions);
  EXPECT_EQ(line.char_width, 14) << "five to a group, as wide as they are high";
}

}  // namespace
}  // namespace tevk
