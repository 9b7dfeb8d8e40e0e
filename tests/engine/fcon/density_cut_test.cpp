/*
 * Feeds histograms of densities to fcon_density_cut and checks where it parts light letters from
 * dark ones, or that it refuses to. Each case is a row of the table; the loop fills a histogram
 * from it and names the row on failure.
 */
#include "engine/fcon/bold/density_cut.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

struct Letters {
  int density;
  int count = 1;
};

TEST(DensityCut, PartsDarkLettersFromLightOnes) {
  const struct {
    const char* what;
    std::vector<Letters> letters;
    // Lies right below the dark letters, for instance at 69 where they begin at 70.
    int cut;  // -1 for none
    // A faint letter far off on its own doesn't count: with one at 10 this is still 40.
    int low;
    int high;
    // 40 and 46 lie 6 apart, too little for the 7 of italics, while 40 and 45 part at 5.
    int least_gap = 5;
    bool is_capital = false;
  } cases[] = {
      {"two of five are dark", {{40}, {41}, {42}, {70}, {71}}, 69, 40, 71},
      {"too small a gap", {{40, 9}, {44, 5}}, -1, 40, 44},
      {"too small a gap for italics", {{40, 9}, {46, 5}}, -1, 40, 46, 7},
      {"too few light ones", {{40, 2}, {60, 10}}, -1, 40, 60},
      {"enough light capitals", {{40, 2}, {60, 10}}, 59, 40, 60, 5, true},
      {"a faint letter alone", {{10}, {40, 5}, {45, 5}}, 44, 40, 45},
      {"a black letter alone", {{40, 5}, {45, 5}, {90}}, 44, 40, 45},
      {"two peaks and one letter between them",
       {{40, 6}, {41, 12}, {42, 6}, {44, 2}, {47}, {50, 2}, {52, 6}, {53, 12}, {54, 6}},
       43,
       40,
       54},
      {"one peak", {{44, 5}, {45, 10}, {46, 20}, {47, 10}, {48, 5}}, -1, 44, 48},
      {"one density", {{60, 12}}, -1, 60, 60},
      {"nothing", {}, -1, 1, 101},
  };
  for (const auto& c : cases) {
    HISTOGRAM densities(1, 100);
    for (const Letters& letters : c.letters) densities.add(letters.density, letters.count);
    const DENSITY_CUT cut = fcon_density_cut(densities, c.least_gap, c.is_capital);
    EXPECT_EQ(cut.separates ? cut.position : -1, c.cut) << c.what;
    EXPECT_EQ(cut.low, c.low) << c.what;
    EXPECT_EQ(cut.high, c.high) << c.what;
  }
}

}  // namespace
}  // namespace tevk
