#include "engine/recog/spacing/pair_gaps.h"

#include <gtest/gtest.h>

#include "engine/recog/recog_context.h"

namespace tevk {
namespace {

TEST(PairGaps, AreMeasuredAtTheSizeOfTheLetters) {
  COMBINATION_MODEL& model = recog_context().model;
  model.class_tables[kPairTable] = {{.entries = {}, .on_left = {.mean = 2}, .on_right = {.mean = 1}}};
  const CHOICE letter = choice_init_single(CHOICE_SOURCE::CSEL, 0, u'T');
  const auto excess = [&letter](const PairGap& gap) { return pair_gap_score_letters(letter, letter, gap); };
  EXPECT_FLOAT_EQ(excess({.gap = 10}), 7);
  EXPECT_FLOAT_EQ(excess({.gap = 10, .x_height = 42}), 4);
  EXPECT_FLOAT_EQ(excess({.gap = 10, .left_has_place = true}), 9);
  EXPECT_FLOAT_EQ(excess({.gap = 10, .right_has_place = true}), 8);
  model.class_tables[kPairTable].clear();
}

}  // namespace
}  // namespace tevk
