#include <gtest/gtest.h>

#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"

namespace tevk {
namespace {

using enum CHOICE_SOURCE;

/// What a list of FWX choices becomes for a group that leans one column in `rows`, in a font with these votes.
std::u16string resolved(std::u16string_view codes, int rows, int italic_balance, float font_slant, int bottom = 20) {
  auto font = std::make_unique<FONT_RECORD>();
  font->italic_balance = italic_balance;
  font->slant.mean = font_slant;
  page_fonts().fonts.clear();
  page_fonts().fonts.push_back(nullptr);
  page_fonts().fonts.push_back(std::move(font));

  CHAR_GROUP* group = group_init();
  group->slant = static_cast<uint8_t>(rows);
  group->box = {0, 0, 10, bottom};
  group->rows = {.base = 20, .second = 28, .mean = 8, .top = 0};
  CHAR_RESULT* result = result_init_span(group, nullptr, {}, 1, 0);
  int distance = 0;
  for (char16_t code : codes)
    choice_list_insert(choice_new(choice_init_single(FWX, distance++, code)), result->choices);
  group_resolve_tall_letters(1, *group, *result, result->choices);
  std::u16string text;
  for (const CHOICE* choice : result->choices) text += choice_text(*choice);
  return text;
}

TEST(TallLetters, FollowTheSlantOfTheirFont) {
  // An upright font: what leans is a slash.
  EXPECT_EQ(resolved(u"lIx", 3, -5, 0), u"/x");
  EXPECT_EQ(resolved(u"l/x", 3, -5, 0), u"/x");
  EXPECT_EQ(resolved(u"lIx", 0, -5, 0), u"lIx");
  EXPECT_EQ(resolved(u"lIx", 7, -5, 0), u"lIx");
  // An italic font: what leans like its letters is a letter.
  EXPECT_EQ(resolved(u"/x", 5, 5, 5), u"lI1x");
  EXPECT_EQ(resolved(u"/lx", 5, 5, 5), u"lx");
  EXPECT_EQ(resolved(u"/x", 3, 5, 5), u"/x") << "leans further than the font";
  EXPECT_EQ(resolved(u"/x", 5, 5, 5, 27), u"/x") << "hangs below the line";
  // No vote, no change.
  EXPECT_EQ(resolved(u"lIx", 3, 0, 0), u"lIx");
}

}  // namespace
}  // namespace tevk
