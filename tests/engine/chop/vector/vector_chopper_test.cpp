/*
 * Runs the vector chopper on letters drawn to touch and on random noise. The usual path is to draw
 * an image, trace it into a region with one group, place chops with vectchop_group and then ask
 * vecchop_find_cut for one cut at a time. The first two tests judge whether and when cuts are
 * offered, the third which flags the chops carry, and the last applies cuts until no more come.
 * Two mode settings are global, so the test that changes them sets them again at its end.
 */
#include "engine/chop/vector/vector_chopper.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

#include "engine/params/recog.h"
#include "tests/engine/chop/vector/touching_letters.h"
#include "tests/engine/model/groups/drawn_letters.h"

namespace tevk {
namespace {

/// Whether one of the first two cuts that are offered parts the letters.
bool are_parted(const TouchingLetters& letters) {
  constexpr double kMostMisplaced = 0.2;
  CImage image = letters.image();
  const ChoppedRegion region(image, letters.rows());
  vectchop_group(region.group());
  // The second request is made on the same region without the first cut having been applied.
  for (int offer = 0; offer < 2; ++offer) {
    const auto cut = vecchop_find_cut({region.cell(), region.groups});
    if (cut && letters.misplaced_ink(*cut) < kMostMisplaced) return true;
  }
  return false;
}

TEST(VectorChopper, PartsLettersThatTouch) {
  constexpr const char* kFonts[] = {"liberation/LiberationSerif-Regular.ttf",
                                    "liberation/LiberationSans-Regular.ttf",
                                    "liberation/LiberationSans-Bold.ttf",
                                    "dejavu/DejaVuSerif.ttf",
                                    "dejavu/DejaVuSans.ttf",
                                    "crosextra/Caladea-Regular.ttf"};
  constexpr std::u32string_view kPairs[] = {U"rn", U"tt", U"ff", U"ry", U"ct", U"oo", U"ea"};
  int count = 0, parted = 0;
  std::string missed;
  for (const char* font : kFonts) {
    const Face face(kFontFolder + font, 42);
    for (const std::u32string_view pair : kPairs) {
      for (int overlap : {1, 2, 3}) {
        ++count;
        if (are_parted(TouchingLetters(face, pair, overlap))) {
          ++parted;
        } else {
          missed += std::string(pair.begin(), pair.end()) + " by " + std::to_string(overlap) + " in " + font + "\n";
        }
      }
    }
  }
  // Six fonts, seven pairs and three overlaps make 126 cases, so at least 114 must be parted; a
  // failure lists the misses.
  EXPECT_GE(parted, 0.9 * count) << missed;
}

TEST(VectorChopper, PlacesPendingChopsWhenACutIsAskedFor) {
  const TouchingLetters letters(Face(std::string(kFontFolder) + "liberation/LiberationSerif-Regular.ttf", 42), U"oo",
                                2);
  CImage image = letters.image();
  const ChoppedRegion region(image, letters.rows());
  // No chops are placed yet, so nothing is offered. After vectchop_when_asked, with no call of
  // vectchop_group, the same request has to succeed.
  EXPECT_FALSE(vecchop_find_cut({region.cell(), region.groups}));
  vectchop_when_asked(region.group());
  EXPECT_TRUE(vecchop_find_cut({region.cell(), region.groups}));
}

TEST(VectorChopper, MarksCutsByTheirMeritWhenToldTo) {
  const TouchingLetters letters(Face(std::string(kFontFolder) + "liberation/LiberationSerif-Regular.ttf", 42), U"oo",
                                2);
  struct Case {
    int table_mode, keep_rejected;
    bool marks, rejects;
  };
  // Mode 0 alone leaves marks, and rejected chops show up only if they are kept as well.
  for (const auto& [table_mode, keep_rejected, marks, rejects] :
       {Case{0, 0, true, false}, Case{0, 1, true, true}, Case{1, 0, false, false}, Case{2, 0, false, false}}) {
    vecchop_table_mode = table_mode;
    vecchop_keep_rejected = keep_rejected;
    CImage image = letters.image();
    // A new region for each case keeps the flags of one mode from being counted in the next.
    const ChoppedRegion region(image, letters.rows());
    vectchop_group(region.group());
    Flags<ChopFlag> seen;
    for (const POLY_STEP* outline : region.group().outlines) {
      for (const CHOP* chop : outline->chop_list()) {
        for (ChopFlag flag : {ChopFlag::split, ChopFlag::rejected})
          seen.set(flag, seen.has(flag) || chop->flags.has(flag));
      }
    }
    EXPECT_EQ(seen.has(ChopFlag::split), marks) << table_mode;
    EXPECT_EQ(seen.has(ChopFlag::rejected), rejects) << table_mode;
  }
  vecchop_table_mode = 2;
  vecchop_keep_rejected = 0;
}

TEST(VectorChopper, CutsWhateverIsThere) {
  constexpr int kWidth = 90, kHeight = 40;
  // The fixed seed repeats the same noise in each run, so a failure can be reproduced.
  std::mt19937 random(1);
  for (int density = 30; density <= 90; density += 3) {
    // Rows through the noise make one piece of it.
    CImage image = painted_image(kWidth, kHeight, [&](double, double y) {
      // Rows 6, 18 and 30 come out solid.
      return static_cast<int>(y) % 12 == 6 || static_cast<int>(random() % 100) < density;
    });
    ChoppedRegion region(image, {.base = 35, .second = 40, .mean = 20, .top = 10});
    vectchop_group(region.group());
    const int area = region.area_sum();
    // Works on the last group after each split, and ends when that group has no single result or
    // no cut is offered for it.
    while (CHAR_RESULT* cell = result_list_find_single(region.groups.back()->starting_results)) {
      auto cut = vecchop_find_cut({*cell, region.groups});
      if (!cut) break;
      DLIST_ITERATOR<CHAR_GROUP> place(region.groups, region.groups.back());
      vecchop_split(*cut, place, region);
      for (const CHAR_GROUP* group : region.groups) {
        for (const POLY_STEP* outline : group->outlines) {
          // Checked over all groups after each split, so that the test stops at the split that
          // broke a pair of chops, before further cuts build on it.
          for (const CHOP* chop : outline->chop_list()) ASSERT_TRUE(chop_is_mutual(*chop)) << chop_text(*chop);
        }
      }
    }
    EXPECT_NEAR(region.area_sum(), area, 0.1 * area) << "no ink is lost";
  }
}

}  // namespace
}  // namespace tevk
