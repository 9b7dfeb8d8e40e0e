/*
 * Checks how known letters are looked up by their place on the page. Each test lays out its
 * letters as Placed entries, which records() turns into XY_RECORDs for a BoxFileLetters table and
 * text_layer() into LETTERs for a KNOWN_LETTERS table. A table is filled first and then asked
 * about a box. names() flattens the pair that comes back into a string, so a case can state its
 * answer as "ab", "a" or nothing.
 */
#include "engine/model/groups/known_letters.h"

#include <gtest/gtest.h>

#include "engine/model/files/box_file.h"
#include "engine/model/groups/char_group.h"
#include "host/page/letter.h"

namespace tevk {
namespace {

struct Placed {
  char name;
  I2BOX box;
};

std::vector<XY_RECORD> records(const std::vector<Placed>& letters) {
  std::vector<XY_RECORD> made;
  for (const auto& [name, box] : letters) {
    XY_RECORD record{.left = box.left, .top = box.top};
    // The record names the last column and row inside the letter, while the box names the first
    // ones beyond it: a box from 0 to 20 gives right = 19.
    record.right = static_cast<int16_t>(box.right - 1);
    record.bottom = static_cast<int16_t>(box.bottom - 1);
    // A space becomes code 0, which the "no letter" case expects to yield no match.
    record.code = name == ' ' ? 0 : static_cast<uint16_t>(name);
    made.push_back(record);
  }
  return made;
}

std::vector<LETTER> text_layer(const std::vector<Placed>& letters) {
  std::vector<LETTER> made;
  for (const auto& [name, box] : letters) {
    LETTER letter;
    letter.set_box(to_rect(box));
    letter.code = static_cast<char16_t>(name);
    made.push_back(letter);
  }
  return made;
}

template <class Item>
std::string names(const LetterPair<Item>& pair) {
  // Either half of the pair may be null and then adds nothing, so a pair without letters gives an
  // empty string.
  std::string text;
  if (pair.first) text += static_cast<char>(pair.first->code);
  if (pair.second) text += static_cast<char>(pair.second->code);
  return text;
}

TEST(KnownLetters, AreFoundWhereTheirBoxesOverlap) {
  // b is loaded before a, yet the widest query below expects "wab": the answer runs from left to
  // right here, not in load order.
  const auto letters = text_layer({{'w', {10, 50, 300, 140}},  // over several cells
                                   {'b', {500, 60, 510, 80}},
                                   {'a', {490, 60, 500, 80}},
                                   {' ', {480, 60, 490, 80}}});
  KNOWN_LETTERS table;
  EXPECT_TRUE(table.is_empty());
  EXPECT_TRUE(table.overlapping({0, 0, 1000, 1000}).empty());
  known_letters_load(table, letters);
  const auto found = [&table](const I2BOX& box) {
    std::string text;
    for (const LETTER* letter : table.overlapping(box)) text += static_cast<char>(letter->code);
    return text;
  };
  EXPECT_EQ(found({-20, -20, 2000, 2000}), "wab");
  // w covers columns 10 to 299 and rows 50 to 139, so a single shared pixel is enough. The box
  // stops just before column 490, where a starts.
  EXPECT_EQ(found({299, 139, 490, 200}), "w");
  // The space from 480 to 490 lies wholly inside this box and still isn't returned.
  EXPECT_EQ(found({300, 60, 490, 80}), "") << "it only touches them";
  EXPECT_EQ(found({2000, 2000, 2100, 2100}), "");
  // Loading an empty list replaces the earlier letters instead of adding to them.
  known_letters_load(table, {});
  EXPECT_TRUE(table.is_empty());
}

TEST(KnownLetters, OneOrTwoRecordsMakeUpABox) {
  // A letter that only reaches into the box is left out: for "the next one's serif" b shares 3 of
  // its 18 columns, 27 to 29. Where both lines cover the box fully, the expected letter is the one
  // whose middle is nearer: rows 12 to 20 have their middle at 16, against 15 for a and 25 for b.
  const struct {
    const char* what;
    std::vector<Placed> letters;
    I2BOX box;
    const char* expected;
  } cases[] = {
      {"nothing there", {{'a', {0, 0, 20, 20}}}, {30, 0, 50, 20}, ""},
      {"no letter", {{' ', {0, 0, 20, 20}}}, {0, 0, 20, 20}, ""},
      {"its own", {{'a', {0, 0, 20, 20}}}, {2, 2, 15, 15}, "a"},
      {"two that touch", {{'b', {20, 0, 40, 20}}, {'a', {0, 0, 20, 20}}}, {0, 0, 40, 20}, "ab"},
      {"the next one's serif", {{'a', {10, 0, 28, 20}}, {'b', {27, 0, 45, 20}}}, {10, 0, 30, 20}, "a"},
      {"the last one's serif", {{'a', {0, 0, 12, 20}}, {'b', {12, 0, 30, 20}}}, {10, 0, 30, 20}, "b"},
      {"a line below", {{'a', {0, 0, 20, 20}}, {'b', {0, 15, 20, 40}}}, {0, 16, 20, 30}, "b"},
      {"a line above", {{'a', {0, 0, 20, 20}}, {'b', {0, 15, 20, 40}}}, {0, 5, 20, 18}, "a"},
      {"both lines, higher up", {{'a', {0, 0, 20, 30}}, {'b', {0, 10, 20, 40}}}, {0, 12, 20, 20}, "a"},
      {"both lines, lower down", {{'a', {0, 0, 20, 30}}, {'b', {0, 10, 20, 40}}}, {0, 22, 20, 30}, "b"},
  };
  for (const auto& c : cases) {
    const auto made = records(c.letters);
    BoxFileLetters table;
    known_letters_build(table, made);
    EXPECT_EQ(names(known_letters_find_pair(table, c.box)), c.expected) << c.what;
  }
}

TEST(KnownLetters, ABoxIsReadAsTheLettersOfTheTextLayerUnderIt) {
  // These boxes take 18 of the 20 columns of a and of b. With next given, the box from 10 to 25
  // loses b, though without it the same box reads "ab" from 10 columns of a and 5 of b.
  const I2BOX previous(0, 0, 18, 20);
  const I2BOX next(22, 0, 40, 20);
  const std::vector<Placed> ab = {{'a', {0, 0, 20, 20}}, {'b', {20, 0, 40, 20}}};
  const struct {
    const char* what;
    std::vector<Placed> letters;
    I2BOX box;
    BoxNeighbours neighbours;
    const char* expected;
  } cases[] = {
      {"equal shares", ab, {0, 0, 40, 20}, {}, "ab"},
      {"two columns of the next", ab, {0, 0, 22, 20}, {}, "a"},
      {"two columns of the last", ab, {18, 0, 40, 20}, {}, "b"},
      {"unequal shares", ab, {10, 0, 25, 20}, {}, "ab"},
      {"most of b is in the next box", ab, {10, 0, 25, 20}, {.next = &next}, "a"},
      {"most of a is in the last box", ab, {15, 0, 40, 20}, {.previous = &previous}, "b"},
      {"a line above", {{'a', {0, 0, 20, 5}}, {'b', {0, 6, 20, 26}}}, {0, 0, 20, 20}, {}, "b"},
      {"a line below", {{'a', {0, 0, 20, 20}}, {'b', {0, 18, 20, 38}}}, {0, 0, 20, 20}, {}, "a"},
      {"a speck between",
       {{'a', {0, 0, 20, 20}}, {'.', {20, 0, 21, 20}}, {'b', {21, 0, 41, 20}}},
       {0, 0, 41, 20},
       {},
       "ab"},
  };
  for (const auto& c : cases) {
    const auto letters = text_layer(c.letters);
    KNOWN_LETTERS table;
    known_letters_load(table, letters);
    EXPECT_EQ(names(known_letters_alternatives(table, c.box, c.neighbours)), c.expected) << c.what;
  }
}

}  // namespace
}  // namespace tevk
