/*
 * Writes recognition results to files and reads them back as one record for each character, to
 * check its code, zone, box and what stands before it. The results come from lines of words, from
 * a list of letters and from a saved tree. The fixture holds two lines, "ab_c" and "d", linked as
 * two regions, and one path that the tests write to and the destructor removes.
 */
#include "engine/face/result_dumps.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/model/files/box_file.h"
#include "engine/model/files/tree_file.h"
#include "engine/model/fonts/font_record.h"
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
  // Declared last, so the list ends before the lines that are linked in it.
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
    // The first three records belong to the first region and the fourth to the second: i / 3 gives
    // 0, 0, 0, 1.
    EXPECT_EQ((*records)[i].zone, i / 3);
  }
}

TEST_F(ResultDumps, LettersBecomeBoxesToo) {
  CLetterCont letters;
  for (const char16_t code : std::u16string_view(u"ab c")) {
    LETTER letter;
    letter.set_box({100, 50, 110, 70});
    letter.code = code;
    letters.AddLetter(letter);
  }
  // The mark on "a" shows up as the break before "b". The space gets no record of its own and
  // becomes the break before "c", so four letters give three records.
  letters.GetText()[0].ends = LetterEnd::Line;
  xy_records_from_letters(path, letters.GetText(), {0, 0}, 0.1);
  const auto records = read_xy_file(path);
  ASSERT_TRUE(records && records->size() == 3);
  const XyBreak expected[] = {XyBreak::none, XyBreak::line_end, XyBreak::space};
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ((*records)[i].code, 'a' + i);
    EXPECT_EQ((*records)[i].break_before(), expected[i]) << i;
    // The corner (100, 50) goes to about 100 - 0.1 * 50 = 95 and 50 + 0.1 * 100 = 60; the box
    // keeps its size of 10 by 20.
    EXPECT_EQ((*records)[i].box(), I2BOX(95, 60, 105, 80)) << "turned round the page's corner";
  }
}

TEST_F(ResultDumps, ATreeFileGivesItsReferenceTextFirst) {
  first.region_type = TEXT_REGN;
  first.set_box({0, 80, 40, 100});
  // The second character gets "x" as its reference, so the file must give "axc" although "b" was
  // read.
  choice_list_insert(choice_new(choice_init_single(CHOICE_SOURCE::GTRUTH, 0, u'x')), first.result(1).choices);
  classind_alloc(page_fonts().classes, 0);
  DLIST<POLY_BASE> tree;
  tree.append_at_end(&first);
  EXPECT_TRUE(save_outline_tree(path, tree));
  // The region is a member of the fixture, so it is taken out before the list ends.
  tree.remove(&first);

  const auto records = xy_records_from_tree_file(path);
  // The fonts are shared, so they are cleared before the ASSERT, which could leave the test early.
  fonttab_clear(page_fonts());
  ASSERT_TRUE(records && records->size() == 3);
  for (int i = 0; i < 3; ++i) EXPECT_EQ((*records)[i].code, "axc"[i]);
  EXPECT_FALSE(xy_records_from_tree_file("/no/such/file"));
}

}  // namespace
}  // namespace tevk
