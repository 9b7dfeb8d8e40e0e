/*
 * Checks that isolated specks are removed only when a page has many of them, and that dots near
 * letters or in a row survive.
 */
#include "engine/decomp/dust.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

TEST(DustTest, OnlyADustyPageLosesItsLoneSpecks) {
  constexpr int kLetters = 100, kLeaders = 20;
  for (const int specks : {100, 200}) {
    TracedPage page(2000, 1000);
    for (int i = 0; i < kLetters; ++i) {
      page.ink(15 * i, 0, 10, 30);
      page.ink(15 * i + 3, 34, 5, 5);  // a dot of each letter
    }
    for (int i = 0; i < kLeaders; ++i) page.ink(100 + 20 * i, 100, 5, 5);
    // With 100 specks the page keeps 320 outlines; with 200 it must fall back to the 220 of the
    // text.
    for (int i = 0; i < specks; ++i) page.ink(37 * i % 1900, 200 + 3 * i, 1 + i % 5, 1 + i % 3);
    const POLY_REGN& root = page.trace();
    remove_dust(page.tree, page.pixels());
    const std::size_t text = 2 * kLetters + kLeaders;
    EXPECT_EQ(root.children.size(), specks == 100 ? text + specks : text);
  }
}

}  // namespace
}  // namespace tevk
