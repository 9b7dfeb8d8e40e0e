/*
 * Checks how the inks of words are merged into common ones and when two colours may pass as one
 * print. Words are built with an ink and a tinted paper only, without an image, and
 * `consolidate_inks` changes them in place.
 */
#include "engine/colour/text/run_clusters.h"

#include <gtest/gtest.h>

#include <span>
#include <vector>

#include "engine/params/colour.h"

namespace tevk {
namespace {

/// A word in one plain ink on tinted paper.
FG_RUN word_in(RGB8 ink) {
  FG_RUN word;
  word.ink = ink;
  word.paper = {200, 220, 240};
  word.has_plain_ink = true;
  return word;
}

TEST(RunClusters, InksThatLookTheSameOnATintBecomeOne) {
  constexpr RGB8 kGreen{20, 120, 60};
  for (const int others : {0, 2}) {
    std::vector<FG_RUN> words(others, word_in(kGreen));
    words.push_back(word_in({200, 20, 20}));
    words.push_back(word_in({204, 24, 20}));
    // The two reds meet at their mean, (200 + 204) / 2 = 202, whether or not green words stand
    // before them.
    consolidate_inks(words, true);
    for (const FG_RUN& word : std::span(words).last(2)) EXPECT_EQ(word.ink.red, 202) << others;
  }
}

TEST(RunClusters, GreyNotesStayGreyUnlessAllGreyIsToBeBlack) {
  for (const bool is_plain : {false, true}) {
    refine_cluster_colours_plain = is_plain;
    FG_RUN words[] = {word_in({0, 0, 0}), word_in({119, 119, 119})};
    consolidate_inks(words, true);
    // The switch is a global and has to be off again for the tests that follow.
    refine_cluster_colours_plain = 0;
    EXPECT_EQ(words[1].ink.green, is_plain ? 0 : 119);
  }
}

TEST(RunClusters, TwoColoursAreOnePrintWhicheverComesFirst) {
  constexpr int kFarthest = 2700, kTolerance = 15;
  const struct {
    RGB8 a, b;
    bool may_be_one;
  } cases[] = {
      {{100, 100, 116}, {100, 100, 115}, true},   // on both sides of the tolerance
      {{100, 100, 120}, {100, 100, 109}, false},  // blue and grey
      {{100, 100, 130}, {100, 100, 120}, true},
      {{100, 100, 100}, {116, 116, 116}, false},
  };
  for (const auto& [a, b, may_be_one] : cases) {
    // Both orders are tried, as the answer mustn't depend on which colour comes first.
    EXPECT_EQ(may_be_one_print(a, b, kFarthest, kTolerance), may_be_one) << int{a.blue};
    EXPECT_EQ(may_be_one_print(b, a, kFarthest, kTolerance), may_be_one) << int{a.blue};
  }
}

}  // namespace
}  // namespace tevk
