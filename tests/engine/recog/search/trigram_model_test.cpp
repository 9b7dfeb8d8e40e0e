/*
 * Scores three characters in a row with a model read from bytes, and checks that damaged bytes are
 * refused. VtdataBytes writes the numbers in the order in which the reader takes them, so the
 * chain of calls is the layout: header, three top tables of 25, 67 and 35 nodes, then the sections
 * of the languages. Children follow directly behind their parent, and a count in the header that
 * doesn't fit what follows makes the file invalid.
 */
#include "engine/recog/search/trigram_model.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

/// Builds "vtdata.bin" number by number.
class VtdataBytes {
 public:
  VtdataBytes& i32(int32_t number) { return add(number, 4); }
  VtdataBytes& i16(std::initializer_list<int> numbers) {
    for (const int number : numbers) add(number, 2);
    return *this;
  }
  VtdataBytes& i8(std::initializer_list<int> numbers) {
    for (const int number : numbers) add(number, 1);
    return *this;
  }
  VtdataBytes& absent(int nodes) {
    for (int i = 0; i < nodes; ++i) add(kAbsentScore, 2);
    return *this;
  }
  VtdataBytes& header(int nodes, int listed, int dense, int sections) {
    return i32(nodes).i32(listed).i32(dense).i32(sections);
  }
  // A view into the builder's own bytes, valid only while the builder lives and nothing more is
  // added.
  operator std::span<const uint8_t>() const { return bytes_; }

 private:
  VtdataBytes& add(int number, int size) {
    // Lowest byte first; -40 in two bytes becomes D8 FF.
    for (int i = 0; i < size; ++i) bytes_.push_back(static_cast<uint8_t>(number >> (8 * i)));
    return *this;
  }
  std::vector<uint8_t> bytes_;
};

int score(const TRIGRAM_MODEL& model, std::u16string_view text, int language, TrigramMode mode) {
  return model.score(TrigramCharacter(text[0]), TrigramCharacter(text[1]), TrigramCharacter(text[2]), language, mode);
}

// Shape classes: 1 space, 2 capital, 3 small letter.
constexpr int kSpace = 1, kSmall = 3;

TEST(TrigramModel, ScoresShapesWithListedAndDenseNodes) {
  VtdataBytes file;
  // The inner nodes are the one listed child, the 25 of the dense list and the 131 of the
  // language; then come 2 listed and 25 dense scores at the last level, and one section.
  file.header(1 + 25 + 131, 2, 25, 1);
  file.absent(kSpace).i16({0}).i8({1, kSmall});               // behind a space: a small letter
  file.i16({-40}).i8({2, kSpace, kSmall}).i16({-700, -100});  // and then a space or a small letter
  // A count of -25 announces a dense list: all 25 classes in order, without their numbers.
  file.absent(1).i16({0}).i8({-25}).absent(kSmall).i16({-50}).i8({-25});
  for (int i = 0; i < 25; ++i) file.i16({-i});
  // The rest of the dense list, and then the rest of the first top table.
  file.absent(25 - kSmall - 1).absent(25 - kSmall - 1);
  file.absent(67 + 35);
  file.i32(5).absent(kSmall).i16({0}).i8({0}).absent(131 - kSmall - 1);

  TRIGRAM_MODEL model;
  ASSERT_TRUE(model.read_vtdata(file));
  // Behind a space the second character counts too: -40 - 100. A third one never seen costs 30000,
  // and an unknown second one 30000 more.
  EXPECT_EQ(score(model, u" ab", kAnyLanguage, TrigramMode::shape), -140);
  EXPECT_EQ(score(model, u" a ", kAnyLanguage, TrigramMode::shape), -740);
  EXPECT_EQ(score(model, u" aB", kAnyLanguage, TrigramMode::shape), -30040);
  EXPECT_EQ(score(model, u" Ab", kAnyLanguage, TrigramMode::shape), -60000);
  // Within a word only the third character counts, here the entry at 3; the -50 of the second is
  // left out.
  EXPECT_EQ(score(model, u"aab", kAnyLanguage, TrigramMode::shape), -3);
  EXPECT_EQ(score(model, u"aa ", kAnyLanguage, TrigramMode::shape), -1);
  EXPECT_EQ(score(model, u"aa ", 5, TrigramMode::shape), -30000);  // the language's words never end so
  EXPECT_EQ(score(model, u"aa ", 6, TrigramMode::shape), -1);      // a language without words of its own
  EXPECT_EQ(score(model, u" ab", kAnyLanguage, TrigramMode::letter), -120000);
}

TEST(TrigramModel, RefusesDamagedFiles) {
  TRIGRAM_MODEL model;
  EXPECT_FALSE(model.read_vtdata({}));
  const VtdataBytes nothing_seen = VtdataBytes().header(0, 0, 0, 0).absent(127);
  const std::span<const uint8_t> bytes = nothing_seen;
  EXPECT_FALSE(model.read_vtdata(bytes.first(bytes.size() - 1)));
  EXPECT_FALSE(model.read_vtdata(VtdataBytes().header(0, 0, 0, 1).absent(127)));
  // Complete but for the language number, 125, which isn't accepted.
  EXPECT_FALSE(model.read_vtdata(VtdataBytes().header(131, 0, 0, 1).absent(127).i32(125).absent(131)));
  // A dense list must have 25 entries, not 24; in the next case the list is right, but the header
  // announces one node too few.
  EXPECT_FALSE(model.read_vtdata(VtdataBytes().header(25, 0, 0, 0).i16({0}).i8({-24}).absent(25 + 126)));
  EXPECT_FALSE(model.read_vtdata(VtdataBytes().header(24, 0, 0, 0).i16({0}).i8({-25}).absent(25 + 126)));
  // Two children with the same class, 4.
  EXPECT_FALSE(model.read_vtdata(VtdataBytes().header(2, 0, 0, 0).i16({0}).i8({2, 4}).absent(1).i8({4}).absent(127)));
  EXPECT_FALSE(model.is_loaded());
  ASSERT_TRUE(model.read_vtdata(nothing_seen));
  EXPECT_EQ(score(model, u"abc", kAnyLanguage, TrigramMode::shape), -30000);
  EXPECT_EQ(score(model, u" bc", kAnyLanguage, TrigramMode::shape), -60000);
}

}  // namespace
}  // namespace tevk
