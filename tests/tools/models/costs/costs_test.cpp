/*
 * Checks the way from printed pages to the costs that are learned from them. Outcomes are counted
 * as right or wrong under a class and a key, counts of many pages are added up, and make_cost_tree
 * turns them into a tree that gives a cost for each key. The later tests cover what the counting
 * rests on: knowing which printed letters a box covers, choosing letters so that frequent ones
 * don't drown the rest, and printing raised note numbers. Random numbers start from a fixed seed,
 * so each run sees the same pages.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <stdexcept>

#include "engine/params/pipeline.h"
#include "tools/models/costs/cost_tree.h"
#include "tools/models/costs/counting_run.h"
#include "tools/models/costs/letter_shares.h"
#include "tools/models/costs/note_numbers.h"
#include "tools/models/costs/page_counting.h"
#include "tools/models/costs/page_truth.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

// The first outcomes are the right ones and the rest wrong; all go to kind 1 of the readings, the
// tree that the test asks for later.
void add(CostCounts& counts, int class_id, const TREE_KEY& key, int right, int wrong) {
  for (int i = 0; i < right + wrong; ++i) counts.add(TreeGroup::readings, 1, class_id, key, i < right);
}

// Costs are logarithms of chances, so a sure thing costs 0 and a chance of 0.1 gives -81920. A
// difference of 300 is less than one percent of the chance.
int cost(double chance) { return static_cast<int>(std::lround(81920 * std::log10(chance))); }

TEST(CostTree, TellsWhatWasCounted) {
  // The first digit decides, the second says nothing; class 2 goes its own way.
  CostCounts counts;
  // Over the five values of the second digit, class 0 has 950 of 1000 right when the first digit
  // is 0, and 100 of 1000 when it is 1. Class 2 has only 20 of 100 right. Each digit of a key is
  // given with the number of values it can take.
  for (int second = 0; second < 5; ++second) {
    add(counts, 0, {{0, 3}, {second, 5}}, 190, 10);
    add(counts, 0, {{1, 3}, {second, 5}}, 20, 180);
    add(counts, 2, {{0, 3}, {second, 5}}, 4, 16);
  }
  DIM_TREE tree = make_cost_tree(*counts.tree(TreeGroup::readings, 1), {.chance = 0.5});
  ASSERT_TRUE(dimtree_prepare(tree));
  const auto cost_of = [&](int class_id, int first, int second) {
    return dimtree_lookup(tree, class_id, TREE_KEY{{first, 3}, {second, 5}});
  };
  constexpr int kTolerance = 300;
  for (int second = 0; second < 5; ++second) {
    EXPECT_NEAR(cost_of(0, 0, second), cost(0.95), kTolerance);
    EXPECT_NEAR(cost_of(0, 1, second), cost(0.1), kTolerance);
    // Class 2 has few outcomes, so its share is drawn towards that of all classes at this digit,
    // 970 / 1100 = 0.88, as if 4 more outcomes had come in at that rate: (20 + 3.52) / 104 is
    // about 0.23 instead of 0.2.
    EXPECT_NEAR(cost_of(2, 0, second), cost((20 + 4 * 0.88) / 104), 2000);
    // A class that nobody has seen is like all together.
    EXPECT_NEAR(cost_of(1, 0, second), cost((950 + 20) / 1100.0), kTolerance);
    EXPECT_EQ(cost_of(-1, 0, second), cost_of(1, 0, second));
  }
  // Never seen, it has the chance of everything.
  EXPECT_NEAR(cost_of(0, 2, 0), cost(1070 / 2100.0), 3000);
}

TEST(CountingRun, AddsUpWhatItsProcessesCount) {
  // Ten of the twenty pages have an odd number and count for class 1, and five of these lie below
  // 10. Hence 5 right of 10. The even pages make up the second entry of the tree.
  const auto count_page = [](int page) {
    CostCounts counts;
    counts.add(TreeGroup::words, 3, page % 2, {{1, 2}}, page < 10);
    counts.add_width(7, 1.5);
    return counts;
  };
  const CostCounts counts = count_pages(20, count_page);
  const TreeCounts& tree = *counts.tree(TreeGroup::words, 3);
  EXPECT_EQ(tree.radices, std::vector<uint8_t>{2});
  ASSERT_EQ(tree.outcomes.size(), 2u);
  EXPECT_EQ(tree.outcomes.at({1, 1}).right, 5);
  EXPECT_EQ(tree.outcomes.at({1, 1}).all, 10);
  EXPECT_EQ(counts.widths().at(7).sum, 20 * 1.5 * kWidthUnit);
  EXPECT_EQ(counts.tree(TreeGroup::words, 2), nullptr);
  // A failure on a page must reach the caller and not leave a sum from which that page is missing.
  EXPECT_THROW(count_pages(3, [](int) -> CostCounts { throw std::runtime_error("expected by the test"); }),
               std::runtime_error);
}

/// How many readings are counted on a few lines whose letters touch.
int64_t count_tight_print(double ink_level) {
  constexpr int kEm = 40;
  const std::vector<std::u16string> paragraphs(
      4,
      u"Knghtbrd WORKS for $3,260 a month; Zbigniew (at 84.00) IS paid 7,612 more. "
      u"Illicit millimetres minimize inimical vim.");
  // A new generator with the same seed for each call gives the same page for the same ink level,
  // so two counts can be compared exactly.
  Random random(1);
  const CostCounts counts = count_page(print_page(paragraphs,
                                                  {.font = kFontFolder + "liberation/LiberationSerif-Regular.ttf",
                                                   .height = 900,
                                                   .em = kEm,
                                                   .tightness = 0.07 * kEm,
                                                   .blur = 0.75,
                                                   .noise = 0.1,
                                                   .ink_level = ink_level},
                                                  random),
                                       0.08);
  int64_t sum = 0;
  for (int kind = 0; kind < 8; ++kind) {
    const TreeCounts* tree = counts.tree(TreeGroup::readings, kind);
    // A kind that nothing was counted for has no tree at all.
    if (!tree) continue;
    for (const auto& [key, outcome] : tree->outcomes) sum += outcome.all;
  }
  return sum;
}

TEST(PageCounting, CountsTheFirstLookAtPagesThatCanBeRead) {
  constexpr double kClear = 0.4, kBroken = 0.7;
  const int64_t readings = count_tight_print(kClear);
  EXPECT_GT(readings, 500);
  // The setting is a global that the counting reads, so it has to be set before the call. Without
  // the second look the clear page must give the same number, which shows that only the first look
  // is counted. The broken print gives nothing even with the second look on.
  second_look = 0;
  EXPECT_EQ(count_tight_print(kClear), readings);
  second_look = 1;
  EXPECT_EQ(count_tight_print(kBroken), 0);
}

TEST(LetterShares, CountsALetterTwiceAsOftenThatIsFourTimesAsFrequent) {
  std::vector<PlacedLetter> letters(400, {.text = u"e", .box = {}});
  // The first 400 stay as they are and 100 letters z are added behind them, which makes e four
  // times as frequent.
  letters.resize(500, {.text = u"z", .box = {}});
  const PageTruth truth(letters);
  LetterShares sample(truth);
  std::map<std::u16string, int> taken;
  // Ten rounds offer 4000 times an e and 1000 times a z. Of these 200 and 100 are taken, one in 20
  // and one in 10, so the ratio of 4 shrinks to its square root. The loop goes by reference
  // because takes() gets the address of the letter.
  for (int round = 0; round < 10; ++round)
    for (const PlacedLetter& letter : truth.letters()) taken[letter.text] += sample.takes(&letter);
  EXPECT_NEAR(taken[u"e"], 200, 1);
  EXPECT_NEAR(taken[u"z"], 100, 1);
}

TEST(PageTruth, KnowsWhatIsPrinted) {
  const std::vector<std::u16string> paragraphs{
      u"The \"first\" line is so long that it fills the page and breaks into another one, then ends.", u"x"};
  Random random(1);
  const PagePrinting printing{
      .font = kFontFolder + "dejavu/DejaVuSerif.ttf", .em = 60, .curly_quotes = true, .ligatures = true};
  const PrintedPage page = print_page(paragraphs, printing, random);
  const PageTruth truth(page.letters);
  // Blanks are not printed letters and are missing from the text, and the straight quotation marks
  // of the paragraph come out curly. The seventeenth character is the s of "so".
  EXPECT_EQ(truth.text_in({0, 0, page.image.x_size(), 420}).substr(0, 17), u"The“first”lineiss");
  ASSERT_GT(page.letters.size(), 70u);
  for (const PlacedLetter& letter : page.letters) {
    // The box of each letter must cover that letter alone, even where neighbours stand close or
    // two characters are printed as one.
    const CoveredLetters covered = truth.covered_by(letter.box);
    ASSERT_EQ(covered.count, 1);
    EXPECT_EQ(covered.letter->text, letter.text);
  }
  const I2BOX first = page.letters[0].box, second = page.letters[1].box;
  EXPECT_EQ(truth.covered_by({first.left, first.top, second.right, first.bottom}).count, 2);
  // The left half of a letter isn't enough to count as covering it.
  EXPECT_EQ(truth.covered_by({first.left, first.top, first.left + first.width() / 2, first.bottom}).count, 0);
  // The inner box has 4 * 4 = 16 of the 36 pixels of the full stop, about 44 percent. So a small
  // mark is held to a lower limit than a letter.
  const PageTruth full_stop({{.text = u".", .box = {10, 10, 16, 16}}});
  EXPECT_EQ(full_stop.covered_by({11, 11, 15, 15}).count, 1) << "light print leaves less than half of it";
  EXPECT_TRUE(is_right_reading(u"\"", u"“"));
  EXPECT_FALSE(is_right_reading(u"l", u"I"));
}

TEST(NoteNumbers, ArePrintedSmallAndHighBehindWords) {
  std::u16string text;
  for (int i = 0; i < 400; ++i) text += u"word ";
  Random random(1);
  const Prose prose = with_note_numbers({text}, random);
  EXPECT_NE(prose[0].find_first_of(kRaisedFigures), text.npos);
  std::u16string words = prose[0];
  // Taking the raised figures out again must give back the very text that went in, so the numbers
  // are only put in and no word or blank is changed.
  std::erase_if(words, [](char16_t code) { return kRaisedFigures.find(code) != kRaisedFigures.npos; });
  EXPECT_EQ(words, text);

  const PrintedPage page =
      set_page(std::vector<std::u16string>{u"7x\u2077"}, {.font = kFontFolder + "dejavu/DejaVuSerif.ttf"});
  ASSERT_EQ(page.letters.size(), 3u);
  // The raised 7 has the text of the plain one, so the two can be told apart only by size and
  // place. It must be less than three quarters as high, end above the middle of the x, as y grows
  // downwards, and not reach into it.
  const PlacedLetter &figure = page.letters[0], &letter = page.letters[1], &raised = page.letters[2];
  EXPECT_EQ(raised.text, figure.text);
  EXPECT_LT(4 * raised.box.height(), 3 * figure.box.height());
  EXPECT_LT(raised.box.bottom, letter.box.centre().y);
  EXPECT_GE(raised.box.left, letter.box.right);
  EXPECT_TRUE(is_raised_figure(raised));
  EXPECT_FALSE(is_raised_figure(figure));
}

}  // namespace
}  // namespace tevk
