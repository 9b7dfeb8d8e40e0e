/*
 * Checks the letter pitch that detect_pitch_all_groups finds in typed lines: the pixels of a fixed
 * pitch, -1 for proportional print and 0 when it stays undecided.
 */
#include "engine/fcon/groups/pitch.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "tests/engine/fcon/typed_letters.h"

namespace tevk {
namespace {

class Pitch : public testing::Test {
 protected:
  Pitch() { page_.Attach(kOcrImage, std::make_unique<CImage>(100, 100, 1)); }

  /// Of a single group.
  int pitch_of(std::string_view text, const TypedFont& font) {
    FCON_STATE state(page_, *page_.GetImage(kOcrImage));
    TypedText(state.galley).type(text, font);
    // Group 0 stays empty; group 1 takes the letters but not the line ends.
    state.groups.resize(2);
    state.group_letters.resize(2);
    for (int i = 0; i < state.galley.batch_size; ++i)
      if (!state.galley.letters[i].is_line_end()) state.group_letters[1].push_back(i);
    detect_pitch_all_groups(state);
    return state.groups[1].letter_pitch;
  }

 private:
  CPage page_;
};

constexpr std::string_view kText =
    "the quick brown fox jumps over the lazy dog while five boxing wizards jump from\n"
    "my window sill into warm milk and small women mend William's mittens with swift\n";

TEST_F(Pitch, IsFixedWhereAllLettersAreAsFarApart) {
  EXPECT_EQ(pitch_of(kText, {.pitch = 30}), 30);
  // Here narrow letters advance by 15 and wide ones by 45, so no single pitch fits.
  EXPECT_EQ(pitch_of(kText, {.pitch = 30, .proportional = true}), -1);
  // Ten letters are too few to decide.
  EXPECT_EQ(pitch_of("few letters", {.pitch = 30}), 0);
}

}  // namespace
}  // namespace tevk
