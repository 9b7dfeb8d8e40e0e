/*
 * Removes specks from traced pages and counts the outlines that remain. Each test mixes ink that
 * must survive with specks of similar size, and varies their number, spread or density. The specks
 * are placed by arithmetic instead of chance, so a page is the same on each run, and they must not
 * touch, or the count of outlines would no longer match that of the loops.
 */
#include "engine/decomp/outlines/dust.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

TEST(DustTest, OnlyADustyPageLosesItsLoneSpecks) {
  constexpr int kLetters = 100, kAmounts = 10, kLeaders = 20;
  for (const int specks : {100, 200}) {
    TracedPage page(2000, 1000);
    for (int i = 0; i < kLetters; ++i) {
      page.ink(15 * i, 0, 10, 30);
      page.ink(15 * i + 3, 34, 5, 5);  // a dot of each letter
    }
    // A point stands ten pixels right of its figure and shares its lower edge at 90.
    for (int i = 0; i < kAmounts; ++i) {
      page.ink(100 + 97 * i, 60, 10, 30);
      page.ink(120 + 97 * i, 85, 5, 5);  // the point after a figure of typewritten print
    }
    // Dots in an even row, 55 pixels apart, with no letter beside them.
    for (int i = 0; i < kLeaders; ++i) page.ink(100 + 55 * i, 120, 5, 5);
    for (int i = 0; i < specks; ++i) page.ink(37 * i % 1900, 200 + 3 * i, 1 + i % 5, 1 + i % 3);
    const POLY_REGN& root = page.trace();
    remove_dust(page.tree, page.pixels());
    const std::size_t text = 2 * kLetters + 2 * kAmounts + kLeaders;
    // The text makes 240 outlines. With 100 specks nothing goes and 340 remain; with 200 all
    // specks go and no dot does.
    EXPECT_EQ(root.children.size(), specks == 100 ? text + specks : text);
  }
}

TEST(DustTest, SpecksLargerThanDotsGoWhenTheyLieAllOverThePage) {
  constexpr int kLetters = 100, kBullets = 5, kSpecks = 60;
  for (const bool is_everywhere : {true, false}) {
    TracedPage page(2000, 1000);
    for (int i = 0; i < kLetters; ++i) page.ink(15 * i, 0, 10, 30);
    // Larger than many of the specks and right of them all, which end before 1911.
    for (int i = 0; i < kBullets; ++i) page.ink(1950, 100 + 60 * i, 12, 12);
    for (int i = 0; i < kSpecks; ++i) {
      const int x = 37 * i * 13 % 1900, y = 100 + 14 * i;
      // Steps of 14 rows exceed the greatest height of 13, so no two specks meet. Halving x
      // confines them to the left half, and then they stay.
      page.ink(is_everywhere ? x : x / 2, y, 7 + i % 5, 7 + i % 7);
    }
    const POLY_REGN& root = page.trace();
    remove_dust(page.tree, page.pixels());
    EXPECT_EQ(root.children.size(), kLetters + kBullets + (is_everywhere ? 0 : kSpecks)) << is_everywhere;
  }
}

TEST(DustTest, SpecksOfThickDustGoWhereverTheyStand) {
  constexpr int kLetters = 100;
  TracedPage page(2500, 2500);
  for (int i = 0; i < kLetters; ++i) {
    page.ink(20 * i, 0, 10, 20);
    page.ink(20 * i + 3, 24, 6, 6);  // a dot of each letter
    // Stands in the gap between two letters, and being near them doesn't save it. The larger dots
    // below the letters stay.
    page.ink(20 * i + 13, 10, 4, 4);
  }
  // A grid of 160 by 100 specks, each shifted a little, at most four by three pixels.
  for (int i = 0; i < 16000; ++i) page.ink(i % 160 * 15 + i % 7, 60 + i / 160 * 24 + i % 5, 1 + i % 4, 1 + i % 3);
  const POLY_REGN& root = page.trace();
  remove_dust(page.tree, page.pixels());
  EXPECT_EQ(root.children.size(), 2 * kLetters);
}

TEST(DustTest, HeadingIsLeftOfAPageCoveredBySpecksOfTheSizeOfLetters) {
  constexpr int kLetters = 20;
  TracedPage page(2500, 2500);
  for (int i = 0; i < kLetters; ++i) page.ink(100 * i, 0, 40, 60);
  // A grid of 200 by 200, twelve pixels apart, against letters of 40 by 60.
  for (int i = 0; i < 40000; ++i) page.ink(i % 200 * 12, 80 + i / 200 * 12, 7, 5 + i % 3);
  for (int i = 0; i < 100; ++i) page.ink(2420, 80 + 24 * i, 16, 6);  // specks that have grown together
  const POLY_REGN& root = page.trace();
  remove_dust(page.tree, page.pixels());
  // The wider specks at the right edge go too, so just the heading is left.
  EXPECT_EQ(root.children.size(), kLetters);
}

}  // namespace
}  // namespace tevk
