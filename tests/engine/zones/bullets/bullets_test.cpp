/*
 * Draws lists in memory, has signbullets look for their marks, and compares the first letter of
 * each line with what is expected. ListPage keeps two views of an item in step: groups of outlines
 * in a region, and letters on the page as recognition would have left them. Items are added from
 * the top down, then marks() joins the results and reads them out. It changes the page, so each
 * case starts with a new one. The last two tests do without ListPage and check plain letters and
 * box proportions.
 */
#include "engine/zones/bullets/bullets.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "engine/zones/bullets/bullet_shapes.h"
#include "tests/engine/model/outlines/chains.h"
#include "tests/engine/zones/drawn_page.h"

namespace tevk {
namespace {

/// A list of two-letter items, each with a solid mark before it.
class ListPage : public DrawnPage {
 public:
  // The zone comes first because add_letter stamps letters with the index of the last zone;
  // without one, -1 would wrap to 65535.
  ListPage() {
    add_zone({50, 50, 900, 900});
    region_.region_type = TEXT_REGN;
    regions_.append_at_end(&region_);
  }

  /// `read` is what was read of the mark; nothing for one that wasn't read.
  void add_item(int width, int height, std::u16string_view read, double fill = 0.7, int distance = 60) {
    constexpr int gap = 30;
    // Distance is counted from top to top. The first item lies at 50 + 60 = 110 and its mark
    // begins 5 pixels lower, at 115.
    top_ += distance;
    const I2BOX mark(100, top_ + 5, 100 + width, top_ + 5 + height);
    add_group(mark, fill);
    // Covers the same 40 x 30 pixels as the two letters "gh" that add_line puts there, so groups
    // and letters agree.
    add_group({mark.right + gap, top_, mark.right + gap + 40, top_ + 30}, 0.5);
    int left = mark.left;
    for (char16_t code : read) {
      // Shares the mark's width among the letters read of it: "iii" on 24 pixels gets 8 each. With
      // nothing read the loop doesn't run, so there is no division by zero.
      const int part = width / static_cast<int>(read.size());
      add_letter(code, {left, mark.top, left + part, mark.bottom}).baseline = static_cast<uint16_t>(top_ + 30);
      left += part;
    }
    // A mark that wasn't read leaves no letter at all, so its line begins with "g" and signbullets
    // has to add the sign itself.
    if (!read.empty()) {
      end_word();
      GetLetters().AddSpace(mark.right + gap, 1, false);
    }
    const int first = GetLetters().size();
    add_line(mark.right + gap, top_, u"gh");
    // Gives the text the baseline of the mark's letters, whose own boxes end higher or lower, so
    // that the row is one line.
    for (int i = first; i < first + 2; ++i) GetLetters().GetText()[i].baseline = static_cast<uint16_t>(top_ + 30);
    GetLetters().GetText()[first + 1].ends.set(LetterEnd::Word);
  }

  /// The first letters of the lines, bullets in angle brackets.
  std::u16string marks() {
    for (CHAR_GROUP* group : region_.groups) group_add_result(group, region_.groups.next_of(group));
    signbullets(*this, regions_);
    std::u16string codes;
    bool is_start = true;
    for (const LETTER& letter : GetLetters().GetText()) {
      if (is_start && letter.marks.has(LetterMark::Bullet)) {
        codes += u'<';
        codes += letter.code;
        codes += u'>';
      } else if (is_start) {
        codes += letter.code;
      }
      is_start = letter.is_line_end();
    }
    return codes;
  }

 private:
  void add_group(const I2BOX& ink, double fill) {
    // The region and the group hold the outline from here on. Only its recorded area shrinks, and
    // this before the group is built, so that a solid rectangle can pass for a ring: an area of
    // 576 at 0.3 becomes 172.
    POLY_STEP* outline = make_rectangle(ink).release();
    outline->area = static_cast<int>(outline->area * fill);
    region_.add_child(outline);
    CHAR_GROUP* group = group_init_from_outline(outline);
    region_.groups.append_at_end(group);
  }
  // Needs a letter on the page, and is called before the space is added, while back() is still the
  // mark's last letter.
  void end_word() { GetLetters().GetText().back().ends.set(LetterEnd::Word); }

  // The list below links to this member by address, so a ListPage must not be copied or moved.
  POLY_REGN region_;
  ISLIST<POLY_REGN> regions_;
  int top_ = 50;
};

// Size and fill choose the sign, whatever was read: 24 x 24 gives a square at fill 1 but a ring at
// 0.3. Narrower zeros and differing digits stay text, and so does a mark without a second one like
// it.
TEST(Bullets, AreMarksThatLinesBeginWithAlike) {
  struct {
    const char* what;
    int width, height;
    std::vector<std::u16string> read;
    double fill;
    std::u16string marks;
  } cases[] = {
      {"read as bullets", 15, 15, {u"•", u"•", u"•"}, 0.8, u"<•><•><•>"},
      {"read as full stops", 15, 15, {u".", u".", u"."}, 0.8, u"<•><•><•>"},
      {"not read", 15, 15, {u"", u"", u""}, 0.8, u"<•><•><•>"},
      {"squares", 24, 24, {u"", u"ii", u"iii", u"a"}, 1, u"<▪><▪><▪><▪>"},
      {"dashes that weren't read", 30, 4, {u"", u"", u""}, 1, u"<-><-><->"},
      {"dashes that were read as underscores", 30, 4, {u"_", u"_", u"_"}, 1, u"<-><-><->"},
      {"rings", 24, 24, {u"0", u"0", u"0"}, 0.3, u"<O><O><O>"},
      {"zeros", 16, 24, {u"0", u"0", u"0"}, 0.5, u"000"},
      {"numbers", 24, 24, {u"1", u"2", u"3"}, 0.5, u"123"},
      {"ticks", 24, 24, {u",/", u",/", u",/"}, 0.4, u"<✓><✓><✓>"},
      {"one misread among many", 24, 24, {u"O", u"O", u"Q", u"O", u"O"}, 0.3, u"<O><O><O><O><O>"},
      {"one alone", 24, 24, {u"§"}, 0.7, u"§"},
  };
  for (const auto& c : cases) {
    ListPage page;
    for (const std::u16string& read : c.read) page.add_item(c.width, c.height, read, c.fill);
    EXPECT_EQ(page.marks(), c.marks) << c.what;
  }
}

// The limit is inclusive: tops 450 pixels apart still make a pair, one more pixel leaves two
// single marks.
TEST(Bullets, OfTwoMarksFarFromEachOtherAreNone) {
  for (const auto& [distance, marks] : {std::pair(450, u"<§><§>"), std::pair(451, u"§§")}) {
    ListPage page;
    page.add_item(24, 24, u"§");
    page.add_item(24, 24, u"§", 0.7, distance);
    EXPECT_EQ(page.marks(), marks) << distance;
  }
}

TEST(Bullets, ALinePartsMarksFromText) {
  ListPage page;
  for (int i = 0; i < 3; ++i) page.add_item(24, 24, u"§");
  // Runs through the gap between the marks, which end at 124, and the text, which begins at 154,
  // and passes all three rows. Without it these marks would count as bullets.
  page.AppendLine(line_between(140, 50, 140, 400));
  EXPECT_EQ(page.marks(), u"§§§");
}

TEST(Bullets, SignsCountByThemselvesOnPagesWithoutGroups) {
  DrawnPage page;
  page.add_zone({50, 50, 900, 900});
  for (const char16_t* text : {u"•ab", u"oab", u"--a"}) page.add_line(100, 100, text);
  // With no regions there are no shapes to compare, so only the sign "•" counts; "o" and "--"
  // could as well be text.
  EXPECT_EQ(signbullets(page, {}), 1);
  EXPECT_TRUE(page.GetLetters().GetText()[0].marks.has(LetterMark::Bullet));
}

TEST(Bullets, HaveShapesByTheirProportions) {
  struct {
    int width, height;
    // Empty where the box fits no shape: 30 x 5 is flat but 30 x 1 too thin, and 13 x 26 is a
    // triangle but 10 x 60 too narrow.
    std::optional<int> shape;
  } cases[] = {{20, 20, kRoundShape},
               {30, 5, kFlatShape},
               {30, 1, std::nullopt},
               {13, 26, kTriangleShape},
               {10, 60, std::nullopt}};
  for (const auto& c : cases) {
    EXPECT_EQ(bullet_shape_class({0, 0, c.width, c.height}, 3, 3), c.shape) << c.width << " x " << c.height;
  }
}

}  // namespace
}  // namespace tevk
