#include <gtest/gtest.h>

#include <cmath>
#include <stdexcept>

#include "tools/models/costs/cost_tree.h"
#include "tools/models/costs/counting_run.h"
#include "tools/models/costs/letter_shares.h"
#include "tools/models/costs/page_truth.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

void add(CostCounts& counts, int class_id, const TREE_KEY& key, int right, int wrong) {
  for (int i = 0; i < right + wrong; ++i) counts.add(TreeGroup::readings, 1, class_id, key, i < right);
}

int cost(double chance) { return static_cast<int>(std::lround(81920 * std::log10(chance))); }

TEST(CostTree, TellsWhatWasCounted) {
  // The first digit decides, the second says nothing; class 2 goes its own way.
  CostCounts counts;
  for (int second = 0; second < 5; ++second) {
    add(counts, 0, {{0, 3}, {second, 5}}, 190, 10);
    add(counts, 0, {{1, 3}, {second, 5}}, 20, 180);
    add(counts, 2, {{0, 3}, {second, 5}}, 4, 16);
  }
  DIM_TREE tree = make_cost_tree(*counts.tree(TreeGroup::readings, 1), {.chance = 0.5});
  ASSERT_TRUE(dimtree_prepare(tree));
  const auto cost_of = [&](int class_id, int first, int second) {
    return dimtree_lookup(tree, class_id, TREE_KEY{{first, 3}, {second, 5}}.number);
  };
  constexpr int kTolerance = 300;
  for (int second = 0; second < 5; ++second) {
    EXPECT_NEAR(cost_of(0, 0, second), cost(0.95), kTolerance);
    EXPECT_NEAR(cost_of(0, 1, second), cost(0.1), kTolerance);
    EXPECT_NEAR(cost_of(2, 0, second), cost((20 + 4 * 0.88) / 104), 2000);
    // A class that nobody has seen is like all together.
    EXPECT_NEAR(cost_of(1, 0, second), cost((950 + 20) / 1100.0), kTolerance);
    EXPECT_EQ(cost_of(-1, 0, second), cost_of(1, 0, second));
  }
  // Never seen, it has the chance of everything.
  EXPECT_NEAR(cost_of(0, 2, 0), cost(1070 / 2100.0), 3000);
}

TEST(CountingRun, AddsUpWhatItsProcessesCount) {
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
  EXPECT_THROW(count_pages(3, [](int) -> CostCounts { throw std::runtime_error("expected by the test"); }),
               std::runtime_error);
}

TEST(LetterShares, CountsALetterTwiceAsOftenThatIsFourTimesAsFrequent) {
  std::vector<PlacedLetter> letters(400, {.text = u"e", .box = {}});
  letters.resize(500, {.text = u"z", .box = {}});
  const PageTruth truth(letters);
  LetterShares sample(truth);
  std::map<std::u16string, int> taken;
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
  EXPECT_EQ(truth.text_in({0, 0, page.image.x_size(), 420}).substr(0, 17), u"The“first”lineiss");
  ASSERT_GT(page.letters.size(), 70u);
  for (const PlacedLetter& letter : page.letters) {
    const CoveredLetters covered = truth.covered_by(letter.box);
    ASSERT_EQ(covered.count, 1);
    EXPECT_EQ(covered.letter->text, letter.text);
  }
  const I2BOX first = page.letters[0].box, second = page.letters[1].box;
  EXPECT_EQ(truth.covered_by({first.left, first.top, second.right, first.bottom}).count, 2);
  EXPECT_EQ(truth.covered_by({first.left, first.top, first.left + first.width() / 2, first.bottom}).count, 0);
  const PageTruth full_stop({{.text = u".", .box = {10, 10, 16, 16}}});
  EXPECT_EQ(full_stop.covered_by({11, 11, 15, 15}).count, 1) << "light print leaves less than half of it";
  EXPECT_TRUE(is_right_reading(u"\"", u"“"));
  EXPECT_FALSE(is_right_reading(u"l", u"I"));
}

}  // namespace
}  // namespace tevk
