/*
 * Checks how a batch is cut into lines, how a ring of letters is picked from it and when a lone
 * stroke counts as a capital.
 */
#include "engine/fcon/groups/letter_rings.h"

#include <gtest/gtest.h>

#include "engine/fcon/groups/letter_predicates.h"
#include "tests/engine/fcon/typed_letters.h"

namespace tevk {
namespace {

TEST(BatchLines, TakeTheBlanksBelowThem) {
  GALLEY galley;
  TypedText(galley).type("a long line of text\nName\n----\nfollowed by more\n________\nend");
  std::vector<BATCH_LINE> lines = lines_of(galley);
  join_blanks(galley, lines);
  ASSERT_EQ(lines.size(), 5u);
  // Four letters, the line end and four dashes make 9; `last` is one past the end.
  EXPECT_EQ(lines[1].last - lines[1].first, 9);  // with the line end between them
  EXPECT_TRUE(galley.letters[lines[1].last - 1].status.has(LetterStatus::excluded));
  EXPECT_EQ(galley.letters[lines[3].first].code, kRejectEngineCode);
}

TEST(LetterRings, PutCAndETogether) {
  GALLEY galley;
  TypedText(galley).type("once more");
  galley.letters[3].status.set(LetterStatus::bold);
  // Letters count without spaces: c is 2 and the e of more is 7. The e of once, at 3, is bold and
  // stays out.
  EXPECT_EQ(ring_of_c_and_e(galley), (LetterRing{2, 7}));
}

TEST(LetterRings, KnowStrokesThatStandAloneAsCapitals) {
  CPage page;
  page.Attach(kOcrImage, std::make_unique<CImage>(10, 10, 1));
  FCON_STATE state(page, *page.GetImage(kOcrImage));
  TypedText(state.galley).type("am l so la");
  for (FCON_LETTER& letter : state.galley.letters) letter.group = 1;
  state.groups.resize(2);
  state.groups[1].cap_height = 31;
  EXPECT_TRUE(tall_letter_test(state, 2));
  EXPECT_FALSE(tall_letter_test(state, 5));  // begins a word
  // The l is as high as before, but now too low for a capital of its group.
  state.groups[1].cap_height = 40;
  EXPECT_FALSE(tall_letter_test(state, 2));
}

}  // namespace
}  // namespace tevk
