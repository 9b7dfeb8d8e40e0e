#include "engine/colour/text/run_clusters.h"

#include <gtest/gtest.h>

#include <span>
#include <vector>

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
    consolidate_inks(words, true);
    for (const FG_RUN& word : std::span(words).last(2)) EXPECT_EQ(word.ink.red, 202) << others;
  }
}

}  // namespace
}  // namespace tevk
