/*
 * Saves a small model and reads it back, comparing a sample of each kind of content, and then
 * reads files that are missing or cut short. The example gives its parts different numbers, so
 * that anything lost, shifted or swapped on the way shows as a wrong value.
 */
#include "engine/recog/model_file.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <fstream>

namespace tevk {
namespace {

class ModelFile : public testing::Test {
 protected:
  // Removing a file that isn't there is no error, so this also suits a test that never saved one.
  ~ModelFile() override { std::filesystem::remove(path_); }
  const std::string path_ = testing::TempDir() + "lpdata_test.bin";
};

RecognitionModel example() {
  RecognitionModel model;
  COMBINATION_MODEL& combination = model.combination;
  classind_alloc(combination.classes, 256);
  classind_find_or_add_char(combination.classes, u'a');
  classind_find_or_add_char(combination.classes, u'b');
  // There are three widths for two classes. The NAN in the last one must come back as 0, which the
  // test checks.
  combination.widths = {{1, 0}, {1.25, 0.5}, {0.75, NAN}};
  combination.frequent_classes[0] = 1;

  combination.class_entries = {{.key = 7, .scale = 1, .offset = 2, .spare = {3, 4}}, {.key = 8}, {.key = 9}};
  // The tables only view the entries, so the vector has to be complete before spans are taken:
  // growing it later could move the storage away from under them.
  const std::span<const CLASS_MODEL_ENTRY> entries = combination.class_entries;
  combination.class_tables[kFontTable].resize(2);
  // Tables share one array of entries: this one takes keys 7 and 8, the pair table below the last,
  // 9.
  combination.class_tables[kFontTable][1].entries = entries.first(2);
  combination.class_tables[kItalicPairTable].resize(2);
  combination.class_tables[kItalicPairTable][0].entries = entries.last(1);
  combination.class_tables[kItalicPairTable][0].on_right = {.count = 6, .spread = 1, .mean = 2, .spare = {3, 4}};

  int score = 0;
  // The score counts down across all four lists, so no two trees are alike. The eighth tree here
  // gets -8 and the first of the next list -9, which is how the test finds a tree in the wrong
  // place.
  for (DIM_TREE& tree : combination.class_trees_1) tree = dimtree_of_score(--score);
  for (DIM_TREE& tree : combination.class_trees_2) tree = dimtree_of_score(--score);
  for (DIM_TREE& tree : combination.context_trees) tree = dimtree_of_score(--score);
  for (DIM_TREE& tree : combination.word_trees) tree = dimtree_of_score(--score);

  // The second sequence is empty on purpose: it has to come back as an entry of its own and not be
  // dropped.
  combination.sequence_lists[static_cast<int>(CHOICE_SOURCE::AMM)] = {
      {.default_margin = 3, .classes = {0, 1000}, .margins = {-4, 5}}, {}};
  classind_alloc(model.cuts.classes, 256);
  model.cuts.tree = dimtree_of_score(-77);
  return model;
}

TEST_F(ModelFile, BringsEverythingBack) {
  ASSERT_TRUE(save_combination_model(example(), path_));
  RecognitionModel model;
  ASSERT_TRUE(read_lpdata(model, path_));
  const COMBINATION_MODEL& combination = model.combination;
  EXPECT_EQ(classind_find(combination.classes, u"b"), 1);
  ASSERT_EQ(combination.class_count(), 2);
  EXPECT_EQ(combination.widths[1].mean, 1.25F);
  EXPECT_EQ(combination.widths[1].spread, 0.5F);
  EXPECT_EQ(combination.widths[2].spread, 0);
  EXPECT_EQ(combination.frequent_classes[0], 1);
  // Only the first place was set; -1 marks a place without a class.
  EXPECT_EQ(combination.frequent_classes[1], -1);

  const CLASS_MODEL_RECORD& with_entries = combination.class_tables[kFontTable][1];
  ASSERT_EQ(with_entries.entries.size(), 2u);
  EXPECT_EQ(with_entries.entries[0].spare, (std::array<float, 2>{3, 4}));
  EXPECT_EQ(with_entries.entries[1].key, 8);
  const CLASS_MODEL_RECORD& pair = combination.class_tables[kItalicPairTable][0];
  ASSERT_EQ(pair.entries.size(), 1u);
  EXPECT_EQ(pair.entries[0].key, 9);
  EXPECT_EQ(pair.on_right.count, 6);
  EXPECT_EQ(pair.on_right.mean, 2);
  // The example never sized this table, yet after reading it has a record for class 1, without
  // entries.
  EXPECT_TRUE(combination.class_tables[kPairTable][1].entries.empty());

  EXPECT_EQ(dimtree_lookup(combination.class_trees_1[7], 0, 0), -8);
  EXPECT_EQ(dimtree_lookup(combination.class_trees_2[0], 0, 0), -9);
  EXPECT_EQ(dimtree_lookup(combination.context_trees[0], 0, 0), -17);
  EXPECT_EQ(dimtree_lookup(combination.word_trees[23], 0, 0), -54);
  // The tree of the cuts has its own score, far from the counted ones, so a mix-up with them would
  // show.
  EXPECT_EQ(classind_table_lookup(model.cuts, 0, 0), -77);

  const std::vector<MODEL_SEQUENCE>& sequences = combination.sequence_lists[static_cast<int>(CHOICE_SOURCE::AMM)];
  ASSERT_EQ(sequences.size(), 2u);
  EXPECT_EQ(sequences[0].default_margin, 3);
  EXPECT_EQ(sequences[0].classes, (std::vector<uint16_t>{0, 1000}));
  EXPECT_EQ(sequences[0].margins, (std::vector<int8_t>{-4, 5}));
}

TEST_F(ModelFile, RefusesAShortFileAndAMissingOne) {
  RecognitionModel model = example();
  EXPECT_FALSE(read_lpdata(model, path_));
  // A failed read doesn't leave the old content: the model held two classes before and has none
  // now.
  EXPECT_EQ(model.combination.class_count(), 0);
  ASSERT_TRUE(save_combination_model(example(), path_));
  const auto size = std::filesystem::file_size(path_);
  // The same file is cut again and again, so the lengths go from long to short; resize_file would
  // fill a longer one up with zeros. The first cut takes just the last two bytes.
  for (const std::uintmax_t cut : {size - 2, size / 2, size / 10, std::uintmax_t{8}, std::uintmax_t{0}}) {
    std::filesystem::resize_file(path_, cut);
    EXPECT_FALSE(read_lpdata(model, path_)) << cut;
  }
}

}  // namespace
}  // namespace tevk
