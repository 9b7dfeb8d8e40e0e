#include "engine/face/result_dumps.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/model/files/box_file.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

class ResultDumps : public testing::Test {
 protected:
  ResultDumps() : path(testing::TempDir() + "results"), first(u"ab_c"), second(u"d") {
    first.group(2).flags.set(GroupFlag::line_end_in_row);
    second.group(1).flags.set(GroupFlag::line_end);
    regions.append_at_end(&first);
    regions.append_at_end(&second);
  }
  ~ResultDumps() override { std::filesystem::remove(path); }

  std::string path;
  ReadLine first;
  ReadLine second;
  ISLIST<POLY_REGN> regions;
};

TEST_F(ResultDumps, BoxesTellWhatStandsBeforeACharacter) {
  collect_word_results(path, regions);
  const auto records = read_xy_file(path);
  ASSERT_TRUE(records && records->size() == 4);
  const XyBreak expected[] = {XyBreak::line_end, XyBreak::none, XyBreak::wide_gap, XyBreak::line_end};
  for (int i = 0; i < 4; ++i) {
    EXPECT_EQ((*records)[i].break_before(), expected[i]) << i;
    EXPECT_EQ((*records)[i].code, 'a' + i);
    EXPECT_EQ((*records)[i].zone, i / 3);
  }
}

}  // namespace
}  // namespace tevk
