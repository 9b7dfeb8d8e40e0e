/*
 * Joins the letters of letter-spaced words and compares the text that is left, spaces included.
 * One space is widened first, then the line is joined in place from its first group, so the text
 * afterwards shows which space groups were taken out.
 */
#include "engine/recog/spacing/letter_spacing.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

/// The line's characters without the space at its end, as it is while words are built.
class SpacedLetters : public ReadLine {
 public:
  explicit SpacedLetters(const std::u16string& text) : ReadLine(text) {
    CHAR_GROUP* end = groups.back();
    groups.remove(end);
    group_free(end);
  }
  void widen_space(int i) { group(i).box.right = static_cast<int16_t>(group(i).box.right + 20); }
  void cut(int i) { result(i).flags.set(ResultFlag::cut_piece); }
  std::u16string text() const {
    std::u16string text;
    for (const CHAR_GROUP* group : groups) text += group->starting_results.front()->choices.front()->codes[0];
    return text;
  }
};

TEST(LetterSpacing, PiecesOfACutLetterCountAsOneLetter) {
  constexpr LetterSpaces kSpaces{.count = 4, .width_sum = 40};
  SpacedLetters line(u"t_i_rn_l_e_of");
  // Group 10 is the space between 'e' and 'o', the one that must stay.
  line.widen_space(10);
  // Groups 4 and 5 are 'r' and 'n', with no space between them.
  line.cut(4);
  line.cut(5);
  join_letter_spaced_pieces(kSpaces, line.groups.front(), line.groups);
  EXPECT_EQ(line.text(), u"tirnle of");

  SpacedLetters at_end(u"of_t_i_m_e");
  at_end.widen_space(2);
  join_letter_spaced_pieces(kSpaces, at_end.groups.front(), at_end.groups);
  EXPECT_EQ(at_end.text(), u"of time");
}

}  // namespace
}  // namespace tevk
