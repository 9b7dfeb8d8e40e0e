/*
 * Writes character records to a file and reads them back, and makes such records from recognition
 * results. The file has a header of 90 bytes and then 36 bytes for a record. The fixture gives
 * access to the raw bytes in both directions, so the layout can be compared literally and damaged
 * files can be made by hand. The last test needs no file and turns a choice into records, one call
 * at a time.
 */
#include "engine/model/files/box_file.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"

namespace tevk {
namespace {

class BoxFileTest : public testing::Test {
 protected:
  ~BoxFileTest() override { std::remove(path_.c_str()); }

  std::string written(std::span<const XY_RECORD> records) {
    EXPECT_TRUE(write_xy_record_list(path_, records));
    std::ifstream file(path_, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  std::optional<std::vector<XY_RECORD>> read(const std::string& bytes) {
    // The stream is a temporary and is closed at the end of this statement, so all bytes are in
    // the file before it is read.
    std::ofstream(path_, std::ios::binary) << bytes;
    return read_xy_file(path_);
  }

  const std::string path_ = testing::TempDir() + "box_file";
};

TEST_F(BoxFileTest, RecordsLieInTheFileAsOtherToolsExpectThem) {
  XY_RECORD record{.left = 0x0102, .right = -2, .second_row = 5, .attributes_a = 0x21, .attributes_b = 0x13};
  record.code = 226;
  record.flags = Flags(XyFlag::marked) | XyFlag::underlined;
  record.kind = 0x8003;
  record.zone = 3;
  record.reserved = {1, 2, 3, 4, 5, 6, 7, 8};
  const std::string bytes = written({{record}});
  ASSERT_EQ(bytes.size(), 126u);
  // The lengths are spelled out because the literals contain zero bytes, which would otherwise end
  // the string early.
  EXPECT_EQ(bytes.substr(0, 22), std::string("This is an xy file\n\0\2\0", 22));
  EXPECT_EQ(bytes.substr(30, 4), std::string("\0\0\0\1", 4));
  EXPECT_EQ(bytes.substr(54, 4), std::string("\0\0\0\1", 4));
  // Numbers lie with the high byte first: 0x0102 gives 1, 2 and the right edge -2 gives FF, FE.
  // Code 226 appears as 0, E2, and the last byte, 10, is octal for 8.
  EXPECT_EQ(bytes.substr(90), std::string("\1\2\xFF\xFE\0\0\0\0\0\0\0\0\0\0\0\5"
                                          "\x82\x91\0\xE2\0\x24\xC0\x08\0\0\0\3\1\2\3\4\5\6\7\10",
                                          36));
  EXPECT_EQ(read(bytes), std::vector{record});
}

TEST_F(BoxFileTest, OnlyTheLengthOfAFileMatters) {
  const std::string empty = written({});
  EXPECT_EQ(empty.size(), 90u);
  EXPECT_EQ(read(empty), std::vector<XY_RECORD>());
  EXPECT_EQ(read(empty.substr(1)), std::nullopt);
  // The content of the header is not looked at, and 20 bytes are too few for a third record, so
  // they are ignored.
  EXPECT_EQ(read(std::string(90 + 2 * 36 + 20, 'x'))->size(), 2u);
  EXPECT_EQ(read_xy_file("/no/such/file"), std::nullopt);
  EXPECT_FALSE(write_xy_record_list("/no/such/folder/file", {}));
  // This Linux device can be opened but refuses the data, so the failure has to be noticed while
  // writing.
  EXPECT_FALSE(write_xy_record_list("/dev/full", {}));
}

TEST_F(BoxFileTest, MarkedRecordsGetTheirDistanceToTheNext) {
  std::vector<XY_RECORD> records(5);
  for (int i = 0; i < 5; ++i) {
    records[i].left = static_cast<int16_t>(10 * i * i);
    records[i].flags.set(XyFlag::marked, i != 1);
    records[i].advance = 99;
  }
  records[3].kind = static_cast<uint16_t>(XyBreak::space);
  const auto again = read(written(records));
  ASSERT_TRUE(again);
  std::vector<int> advances;
  for (const XY_RECORD& record : *again) advances.push_back(record.advance);
  // The left edges are 0, 10, 40, 90 and 160. Record 0 gets 10 - 0 and record 3 gets 160 - 90 =
  // 70. Record 2 stands before the one with a space and gets 0 instead of 50. Record 1 is unmarked
  // and record 4 has no successor, so both keep 99.
  EXPECT_EQ(advances, (std::vector{10, 99, 0, 70, 99}));
}

TEST(XyRecord, AChoiceGivesARecordForEachCharacter) {
  CHAR_GROUP* group = group_init();
  group->rows = {.base = 40, .second = 47, .mean = 20, .top = 10};
  group->flags = GroupFlag::pitch_cell;
  const CHAR_RESULT* result = result_init_span(group, nullptr, {5, 12, 25, 41}, 1, 0);
  const CHOICE choice = choice_init_codes(CHOICE_SOURCE::CSEL, 0, u"aff");

  int position = 0;
  const XY_RECORD a = make_xy_record(*result, XyBreak::line_end, &choice, position);
  EXPECT_EQ(position, 1);
  // Right and bottom are inclusive, 25 and 41 less one. The rows count from the top of the box at
  // 12: the base row is 40 - 12 = 28, and the top row 10 - 12 = -2.
  EXPECT_EQ(a, (XY_RECORD{.left = 5,
                          .right = 24,
                          .top = 12,
                          .bottom = 40,
                          .top_row = -2,
                          .mean_row = 8,
                          .base_row = 28,
                          .second_row = 35,
                          .code = u'a',
                          .flags = XyFlag::marked,
                          .kind = 3}));
  // The rest of the text, ff, fits one code and is taken in one go; position -1 then says that
  // nothing is left.
  EXPECT_EQ(make_xy_record(*result, XyBreak::none, &choice, position).code, 226);
  EXPECT_EQ(position, -1);

  CHOICE rejected = choice_init_single(CHOICE_SOURCE::CSEL, 0, u'a');
  rejected.flags.set(ChoiceFlag::rejected);
  for (const CHOICE* none : std::initializer_list<const CHOICE*>{&rejected, nullptr}) {
    position = 0;
    EXPECT_EQ(make_xy_record(*result, XyBreak::none, none, position).code, kRejectCode);
    EXPECT_EQ(position, -1);
  }
}

}  // namespace
}  // namespace tevk
