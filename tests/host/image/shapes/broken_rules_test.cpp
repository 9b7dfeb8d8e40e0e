/*
 * Borders made of dots or dashes are drawn around a printed page, and join_broken_rules must close
 * them and report each rule. Print, leaders, hyphens and shaded grounds that look much like such
 * rules must be left alone, so that the page stays the same to the last byte and no rule is
 * reported.
 */
#include "host/image/shapes/broken_rules.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "host/image/shapes/ink_parts.h"
#include "tests/host/image/printed_text.h"

namespace tevk {
namespace {

constexpr int kLetters = 40;                   // pixels of the em
constexpr tagRECT kBorder{20, 20, 1100, 780};  // around the text of a printed page
constexpr int kThickness = 4;

/// Pieces of a rule from one point to another, on its left or upper side.
void draw_broken(CImage& page, I2COORD from, I2COORD to, int length, int gap) {
  const bool is_vertical = from.x == to.x;
  // A piece is drawn in full if it starts before the end, so the last one may run past it or the
  // rule may stop short: over 1080 pixels, dashes of 20 with gaps of 12 end at 1076.
  for (int at = is_vertical ? from.y : from.x; at < (is_vertical ? to.y : to.x); at += length + gap) {
    page.SetRect(is_vertical ? tagRECT{from.x, at, from.x + kThickness, at + length}
                             : tagRECT{at, from.y, at + length, from.y + kThickness});
  }
}

TEST(BrokenRulesTest, BordersBecomeSolid) {
  struct Case {
    int length, gap;
    bool is_dashed;
  };
  const CImage text = printed_page(kLetters);
  const auto letters = find_ink_parts(text).size();
  // Pieces as long as they are thick count as dots, longer ones as dashes.
  for (const auto& [length, gap, is_dashed] : {Case{4, 8, false}, Case{20, 12, true}}) {
    CImage page = text;
    const int left = kBorder.left, top = kBorder.top, right = kBorder.right, bottom = kBorder.bottom;
    draw_broken(page, I2COORD(left, top), I2COORD(right, top), length, gap);
    draw_broken(page, I2COORD(left, bottom), I2COORD(right, bottom), length, gap);
    draw_broken(page, I2COORD(left, top), I2COORD(left, bottom), length, gap);
    draw_broken(page, I2COORD(right, top), I2COORD(right, bottom), length, gap);
    const std::vector<BrokenRule> rules = join_broken_rules(page);
    // The four solid rules meet at the corners and make one part; the letters must still count as
    // before.
    EXPECT_EQ(find_ink_parts(page).size(), letters + 1) << length;
    EXPECT_EQ(rules.size(), 4) << length;
    EXPECT_EQ(std::ranges::count(rules, true, &BrokenRule::is_vertical), 2) << length;
    EXPECT_EQ(std::ranges::count(rules, is_dashed, &BrokenRule::is_dashed), 4) << length;
  }
}

TEST(BrokenRulesTest, OtherDotsAndDashesStay) {
  struct Case {
    const char* name;
    std::function<void(CImage& page, const Face& face)> draw;
  };
  const auto print_lines = [](CImage& page, const Face& face, const std::u32string& line) {
    for (int y = 100; y < page.y_size(); y += 2 * kLetters) face.draw(page, kLetters, y, line);
  };
  const auto print_between_rules = [](CImage& page, const Face& face, const std::u32string& line) {
    page.SetRect(tagRECT{60, 104, 1000, 108});
    // The 16 lines stand close, 44 pixels apart for an em of 40, so equal letters stack into a
    // column that fills the space between the rules, as the pieces of an upright rule would.
    for (int y = 140; y <= 800; y += 44) face.draw(page, 100, y, line);
    page.SetRect(tagRECT{60, 810, 1000, 814});
  };
  const Case cases[] = {
      {"leaders",
       [&](CImage& page, const Face& face) { print_lines(page, face, U"Chapter . . . . . . . . . . . . . . 12"); }},
      {"typed hyphens", [&](CImage& page, const Face& face) { print_lines(page, face, U"-------------------------"); }},
      {"letters from rule to rule", [&](CImage& page, const Face& face) { print_between_rules(page, face, U"In"); }},
      {"brackets from rule to rule", [&](CImage& page, const Face& face) { print_between_rules(page, face, U"(30)"); }},
      {"small print between rules",
       [](CImage& page, const Face&) {
         const Face small(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 20);
         const std::u32string line = U"sea cows moan near us or one summer";
         small.draw(page, 100, 200, line);
         // Uprights stand 3 pixels from either end of the line, so the small letters look like
         // pieces of a level rule between them.
         for (const int x : {94, 103 + small.width(line)}) page.SetRect(tagRECT{x, 100, x + 3, 300});
       }},
      {"a shaded ground",
       [](CImage& page, const Face&) {
         // One row of dots of 4 with gaps of 6 resembles a dotted rule, but here 30 such rows
         // stand 10 pixels apart.
         for (int y = 300; y < 600; y += 10) draw_broken(page, I2COORD(100, y), I2COORD(700, y), 4, 6);
       }},
  };
  const Face face(kFontFolder + "liberation/LiberationSans-Regular.ttf", kLetters);
  for (const auto& [name, draw] : cases) {
    CImage page(1200, 1000, 1);
    face.draw(page, kLetters, 50, U"A line of text that tells the size of letters");
    draw(page, face);
    const CImage printed = page;
    EXPECT_TRUE(join_broken_rules(page).empty()) << name;
    EXPECT_TRUE(std::ranges::equal(page.data(), printed.data())) << name;
  }
}

}  // namespace
}  // namespace tevk
