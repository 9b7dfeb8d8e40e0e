/*
 * Sends records with nested lists through a bit file, and reads files whose field tables differ
 * from those of the program. One transfer function for a type names its members in table order and
 * serves both the writer and the reader. The file carries its own tables, and the reader matches
 * them against kTypes to see what is there.
 */
#include "engine/model/files/record_fields.h"

#include <gtest/gtest.h>

#include "host/base/list.h"

namespace tevk {
namespace {

// The values are places in kTypes and also name the element type of a list field, so both orders
// have to agree.
enum { kDot, kFigure };

struct Dot : SLIST_PTR {
  // The initial values differ from one another, so a member that a file lacks can be recognised by
  // the value it keeps.
  int16_t x = 1;
  int16_t y = 2;
};

struct Figure {
  ~Figure() {
    while (Dot* dot = dots.pop_front()) delete dot;
  }
  int32_t number = 3;
  float size = 4;
  SLIST<Dot> dots;
  uint8_t shade = 5;
};

void transfer(auto& io, RecordOf<Dot> auto& dot) { RecordFields(io, kDot)(dot.x, dot.y); }
void transfer(auto& io, RecordOf<Figure> auto& figure) {
  RecordFields fields(io, kFigure);
  fields(figure.number, figure.size);
  fields.list(figure.dots);
  fields(figure.shade);
}

constexpr SerialField kDotFields[] = {{FieldKind::number, 16}, {FieldKind::number, 16}};
// The flag has width -1 and no member in transfer, which names four members for five fields. The
// entry keeps its place so that files with the flag still line up.
constexpr SerialField kFigureFields[] = {{FieldKind::flag, -1},
                                         {FieldKind::number, 32},
                                         {FieldKind::real, 32},
                                         {FieldKind::list, 1, kDot},
                                         {FieldKind::number, 8}};
constexpr SerialType kTypes[] = {kDotFields, kFigureFields};

class RecordFieldsTest : public testing::Test {
 protected:
  ~RecordFieldsTest() override { std::remove(path_.c_str()); }

  /// Reads a file of the given types, after whose header `write` puts the records.
  template <class Write>
  void read(std::span<const SerialType> file_types, Write write, Figure& figure) {
    BIT_SERIAL out, in;
    ASSERT_TRUE(serial_file_create(out, path_, file_types));
    write(out);
    // Closing comes before opening so that the last bits have reached the file.
    ASSERT_TRUE(out.close());
    const auto schema = serial_file_open(in, path_);
    ASSERT_TRUE(schema);
    RecordReader reader(in, *schema, kTypes);
    transfer(reader, figure);
    EXPECT_TRUE(reader.ok());
  }

  const std::string path_ = testing::TempDir() + "record_fields";
};

TEST_F(RecordFieldsTest, RecordsComeBack) {
  Figure figure;
  read(
      kTypes,
      [](BIT_SERIAL& file) {
        // Negative numbers and a shade above 127 would come back changed if a sign were lost or
        // added on the way.
        Figure written{.number = -7, .size = 0.5, .dots = {}, .shade = 200};
        written.dots.append_at_end(new Dot);
        written.dots.front()->y = -9;
        RecordWriter writer(file, kTypes);
        transfer(writer, std::as_const(written));
      },
      figure);
  EXPECT_EQ(figure.number, -7);
  EXPECT_EQ(figure.size, 0.5);
  ASSERT_EQ(figure.dots.size(), 1u);
  EXPECT_EQ(figure.dots.front()->y, -9);
  EXPECT_EQ(figure.shade, 200);
}

TEST_F(RecordFieldsTest, FilesOfOtherVersionsAreRead) {
  // The flag was in use, there was no size yet, dots had no y and figures no shade.
  constexpr SerialField dot[] = {{FieldKind::number, 16}};
  constexpr SerialField figure_fields[] = {
      {FieldKind::flag, 1}, {FieldKind::number, 32}, {FieldKind::real, 0}, {FieldKind::list, 1, kDot}};
  const SerialType types[] = {dot, figure_fields};
  Figure figure;
  read(
      types,
      [](BIT_SERIAL& file) {
        // In order these are the flag, the number 77, the count of dots and their two x values.
        // Nothing is written for the size, whose width is 0. A reader that expected a y would take
        // the 20 for it.
        file.write_bits(1, 1);
        file.write_bits(77, 32);
        file.write_bits(2, 32);
        file.write_bits(10, 16);
        file.write_bits(20, 16);
      },
      figure);
  EXPECT_EQ(figure.number, 77);
  // The size, the y of a dot and the shade are not in the file and keep their initial 4, 2 and 5.
  EXPECT_EQ(figure.size, 4);
  ASSERT_EQ(figure.dots.size(), 2u);
  EXPECT_EQ(figure.dots.back()->x, 20);
  EXPECT_EQ(figure.dots.back()->y, 2);
  EXPECT_EQ(figure.shade, 5);
}

}  // namespace
}  // namespace tevk
