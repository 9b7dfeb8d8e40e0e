/*
 * Checks what measure_character gathers about one character from the letters of a ring: how many
 * there are, their size and their mean shape.
 */
#include "engine/fcon/groups/telling_characters.h"

#include <gtest/gtest.h>

#include <numeric>

#include "tests/engine/fcon/typed_letters.h"

namespace tevk {
namespace {

TEST(TellingCharacters, HaveTheSizeOfMostOfThem) {
  GALLEY galley;
  TypedText(galley).type("0.,O.,0.S5S", {.capital = 32, .pitch = 20});
  LetterRing ring(galley.letters.size());
  std::iota(ring.begin(), ring.end(), 0);
  const struct {
    char character;
    int count;
    int size;
  } cases[] = {{'.', 3, 16}, {',', 0, 0}, {'0', 2, 20}, {'O', 1, 20}, {'S', 2, 0}, {'l', 0, 0}};
  // O and 0 are counted apart; S is counted but gets no size, and the two typed commas aren't even
  // counted.
  for (const auto& [character, count, size] : cases) {
    const TELLING_CHARACTER found = measure_character(galley, ring, character, 1);
    EXPECT_EQ(found.count, count) << character;
    EXPECT_EQ(found.size, size) << character;
  }
}

TEST(TellingCharacters, HaveMeanShapes) {
  GALLEY galley;
  TypedText(galley).type("SSll");
  const uint16_t shapes[] = {0x04FC, 0x0602, 0x3049, 0x5249};  // S: 4 and -4, 6 and 2
  for (int i = 0; i < 4; ++i) galley.letters[i].shape_word = shapes[i];
  // The bytes are signed: -4 and 2 have the mean -1, which is 0xFF.
  EXPECT_EQ(measure_character(galley, {0, 1}, 'S', 0).shape_word, 0x05FF);
  // The mean of the bytes 0x30 and 0x52 would be 0x41, so an l isn't averaged byte by byte as an S
  // is.
  EXPECT_EQ(measure_character(galley, {2, 3}, 'l', 0).shape_word, 0x4249);
}

}  // namespace
}  // namespace tevk
