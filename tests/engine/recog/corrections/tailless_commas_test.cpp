/*
 * Turns a text into a line with one reading for each word, runs a correction over it and returns
 * the words as they read afterwards. One helper serves two corrections, passed as a function:
 * points that should be thousands commas, and points within sentences that should be commas.
 */
#include "engine/recog/corrections/tailless_commas.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

/// The words of a line after a correction.
std::vector<std::u16string> corrected(std::u16string_view text, void (*correct)(const ISLIST<POLY_REGN>&)) {
  ReadLine line{std::u16string(text)};
  int group = 0;
  // The last node ends the line and has no word. The vector gets its full size at once, because
  // word_positions keeps pointers to its elements.
  std::vector<WORD_CHOICE> readings(line.graph_nodes.size() - 1);
  // The extra step of `group` passes over the group between two words: after a word of five
  // characters at 0 to 4, the next one starts at 6.
  for (int i = 0; i < static_cast<int>(readings.size()); ++i, ++group) {
    std::vector<WORD_ENTRY> entries;
    for (int end = group + line.node(i).group_count; group < end; ++group) {
      entries.push_back({&line.result(group), line.result(group).choices.front()});
    }
    word_set_entries(readings[i], entries);
    line.word_positions.push_back({&line.word(i), &readings[i]});
  }
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&line);
  correct(regions);
  // The positions point into `readings`, which is destroyed before `line`, so they are dropped
  // here.
  line.word_positions.clear();
  std::vector<std::u16string> words;
  for (const WORD_CHOICE& reading : readings) words.push_back(reading.text);
  return words;
}

/// What becomes of a word among others of its page.
std::u16string corrected_number(std::u16string_view others, std::u16string_view word) {
  return corrected(std::u16string(others) + u' ' + std::u16string(word), correct_thousands_marks).back();
}

TEST(ThousandsMarks, AreCommasWhereOtherNumbersHaveThem) {
  EXPECT_EQ(corrected_number(u"1,200 35,100 7,000", u"$63.490"), u"$63,490");
  // Two numbers with commas are too few to change the point; the case above has three.
  EXPECT_EQ(corrected_number(u"1,200 35,100", u"63.490"), u"63.490");
  for (std::u16string_view number : {u"0.125", u"4.375%", u"12.50", u"1.2345", u"1234.567"}) {
    EXPECT_EQ(corrected_number(u"1,200 35,100 7,000", number), number);
  }
}

TEST(CommasOfSentences, AreThoseThatSmallLettersFollow) {
  using Words = std::vector<std::u16string>;
  // The point after "done" stays because a capital follows.
  EXPECT_EQ(corrected(u"when. then. there. and done. No", correct_commas_of_sentences),
            (Words{u"when,", u"then,", u"there,", u"and", u"done.", u"No"}));
  // Small letters follow "approx." and "incl." as well, yet both keep their points.
  const Words abbreviations = {u"approx.", u"ten,", u"and", u"incl.", u"tax"};
  EXPECT_EQ(corrected(u"approx. ten, and incl. tax", correct_commas_of_sentences), abbreviations);
}

}  // namespace
}  // namespace tevk
