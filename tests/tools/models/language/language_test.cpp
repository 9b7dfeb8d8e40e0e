/*
 * Checks how prose, word lists and letter counts are made from raw text. The counts go through a
 * file: they are written, read back by the recognizer's own model, and scored there against costs
 * worked out by hand. Prose is tested first, because the spellings are then made from such
 * paragraphs.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <iterator>

#include "engine/recog/search/trigram_model.h"
#include "tools/models/language/spellings.h"
#include "tools/models/language/trigram_counts.h"

namespace tevk {
namespace {

TEST(Prose, HoldsTranslatedSentencesOnce) {
  const Prose prose = find_prose(
      u"A heading\n  One  two three\tfour five, six.\nOne two three four five, six.\n1 2 3 4 5 6 x = 1\n"
      u"Seven eight nine ten eleven twelve");
  // The heading and the row of numbers are dropped, white space shrinks to single spaces, and the
  // sentence that comes twice is kept once.
  EXPECT_EQ(prose, (Prose{u"One two three four five, six.", u"Seven eight nine ten eleven twelve"}));
  std::vector<Prose> texts{{u"a", u"b"}, {u"b", u"c"}, {}};
  drop_shared_paragraphs(texts);
  // A paragraph that two texts share goes from both, so "b" is left in neither; an empty text
  // stays in its place.
  EXPECT_EQ(texts, (std::vector<Prose>{{u"a"}, {u"c"}, {}}));
}

TEST(Spellings, JoinTheListWithWhatTheTextUses) {
  const Prose prose{
      u"Die Katze sah einen Vogel. Der Vogel sah die Katze's, wie's ging, wie's kam. See, see, see a bee."};
  // From the prose come words that occur twice or more: "sah" does, "einen" doesn't. "Die" and
  // "die" count together, and "ab" stays though the prose lacks it.
  EXPECT_EQ(make_spellings({.list = u"Zug\nab\nKatze\n", .prose = prose, .add_from_prose = true}),
            u"ab\ndie\nKatze\nsah\nsee\nVogel\nwie's\nZug\n");
  // "bee" occurs only once and goes, while the longer "bees" stays without occurring at all.
  EXPECT_EQ(make_spellings({.list = u"sec\nsee\nbee\nbees\n", .prose = prose, .drop_rare_short = true}),
            u"bees\nsee\n");
  std::u16string text;
  for (int i = 0; i < 500; ++i) text += u"I say b and c ";
  EXPECT_EQ(make_spellings({.list = u"a\nI\ni\nb\nx\n", .prose = {text}}), u"b\nI\n");
}

TEST(TrigramCounts, BecomeCosts) {
  // Behind "ab" came 'c' six times and 'd' twice, of 27 characters.
  TrigramCounts counts;
  for (const std::u16string_view text : {u"abc", u"abc", u"abc", u"abd"}) counts.add(text, 2);
  const std::string path = testing::TempDir() + "vtdata_test.bin";
  ASSERT_TRUE(counts.write(path));
  std::ifstream file(path, std::ios::binary);
  const std::vector<uint8_t> bytes(std::istreambuf_iterator<char>(file), {});
  TRIGRAM_MODEL model;
  ASSERT_TRUE(model.read_vtdata(bytes));
  const auto score = [&](std::u16string_view text) {
    return model.score(TrigramCharacter(text[0]), TrigramCharacter(text[1]), TrigramCharacter(text[2]), kAnyLanguage,
                       TrigramMode::letter);
  };
  const auto logarithm = [](double p) { return static_cast<int>(std::round(8192 * std::log10(p))); };
  // Each class is counted as the third of its triple.
  const double alone = (6 + 0.5) / (8 + 67 / 2.0);
  const double behind_b = (6 + 5 * alone) / (8 + 5);
  const double behind_ab = (6 + 5 * behind_b) / (8 + 5);
  // The coarse alphabet knows small letters only.
  const double small = (8 + 5 * (8 + 5 * (8.5 / (8 + 35 / 2.0))) / (8 + 5)) / (8 + 5);
  EXPECT_EQ(score(u"abc"), logarithm(behind_ab) + logarithm(small));
  EXPECT_GT(score(u"abc"), score(u"abd"));
  EXPECT_GT(score(u"abd"), score(u"abe"));
  // The triple was never counted, so its fine part is the fixed kAbsentScore; the coarse part is
  // the same as before, since all three are small letters.
  EXPECT_EQ(score(u"cbd"), kAbsentScore + logarithm(small));
}

}  // namespace
}  // namespace tevk
