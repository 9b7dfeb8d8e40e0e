/*
 * Prints words typed, uneven or set, and has detect_fixed_pitch decide which regions and lines
 * keep a constant step. The fixture's print adds a region with its lines and figures, and detect
 * runs over whatever has been printed so far, so a test may print more and detect again. The last
 * test stands apart: it takes its verdict from known letters in box_file_letters, which it fills
 * and empties itself.
 */
#include "engine/blocking/pitch/fixed_pitch.h"

#include <gtest/gtest.h>

#include "engine/blocking/pitch/page_pitch.h"
#include "engine/model/files/box_file.h"
#include "engine/model/groups/known_letters.h"
#include "tests/engine/blocking/pitch/typed_text.h"

namespace tevk {
namespace {

class FixedPitch : public testing::Test {
 protected:
  // Lines go 60 apart, with the first bottom at 160. finish_figures has to follow the last line,
  // since it counts the members that are there.
  BlockRegion& print(Print how, const std::vector<std::u16string>& lines) {
    auto& region = *regions_.emplace_back(std::make_unique<BlockRegion>());
    int bottom = 100;
    for (const std::u16string& line : lines) print_line(region, line, bottom += 60, how);
    finish_figures(region);
    page_.append_at_end(&region);
    return region;
  }
  void detect() { detect_fixed_pitch(PitchMode::all, page_, 300); }

 private:
  // Held through pointers, so that the references from print stay valid as the vector grows.
  // Declared before page_, so the list is destroyed before the regions linked in it.
  std::vector<std::unique_ptr<BlockRegion>> regions_;
  ISLIST<POLY_REGN> page_;
};

const std::vector<std::u16string> kText{u"will you come with me to the hall", u"or wait until william smiles at us",
                                        u"his mill is still an old windmill"};

TEST_F(FixedPitch, IsFoundWhereNarrowLettersTakeAsMuchRoomAsWideOnes) {
  const BlockRegion& typed = print(Print::typed, kText);
  const BlockRegion& set = print(Print::set, kText);
  detect();
  EXPECT_TRUE(typed.test_flags(RegionFlag::fixed_pitch));
  EXPECT_EQ(typed.pitch, kTypedPitch);
  EXPECT_FALSE(set.test_flags(RegionFlag::fixed_pitch));

  // Every letter stands in a cell of its own.
  const TEXT_LINE* line = typed.text_lines.front();
  EXPECT_EQ(line->pitch, kTypedPitch);
  const std::vector<PITCH_GAP>& gaps = bk_line_of(*line)->pitch_gaps;
  for (const CHAR_GROUP* member : bk_line_of(*line)->members) {
    // An 'i' is 8 wide and stands 11 pixels inside its cell of 30; a 'w' is 26 wide and still has
    // 2 pixels on either side for a boundary to fall in.
    const auto inside = std::ranges::count_if(
        gaps, [&](const PITCH_GAP& gap) { return gap.x > member->box.left && gap.x < member->box.right; });
    EXPECT_EQ(inside, 0) << member->box.left;
  }
}

// Uneven letters start at multiples of 30, though the white after them varies from 4 pixels behind
// a 'w' to 22 behind an 'i'. Set text is the reverse: the white is 4 and the step varies.
TEST_F(FixedPitch, IsFoundByTheRhythmOfLettersThatStandUnevenly) {
  const BlockRegion& uneven = print(Print::uneven, kText);
  const BlockRegion& set = print(Print::set, kText);
  detect();
  EXPECT_TRUE(uneven.test_flags(RegionFlag::fixed_pitch));
  EXPECT_EQ(uneven.pitch, kTypedPitch);
  EXPECT_FALSE(set.test_flags(RegionFlag::fixed_pitch));
}

TEST_F(FixedPitch, OfALoneWordIsThatOfThePage) {
  const BlockRegion& word = print(Print::typed, {u"windmills"});
  detect();
  EXPECT_FALSE(word.test_flags(RegionFlag::fixed_pitch));
  // Nine letters alone did not settle it; the second pass has the typed text of the page to go by.
  print(Print::typed, kText);
  detect();
  EXPECT_TRUE(word.test_flags(RegionFlag::fixed_pitch));
  EXPECT_EQ(word.pitch, kTypedPitch);
}

TEST_F(FixedPitch, OfTypedLinesShowsAmongOthers) {
  print(Print::typed, kText);
  BlockRegion& mixed = print(Print::set, kText);
  const int bottom = mixed.text_lines.back()->box.bottom;
  print_line(mixed, kText[0] + u' ' + kText[1], bottom + 60, Print::typed);
  // Counts the members again, as the typed line was added after print had done so.
  finish_figures(mixed);
  detect();
  std::vector<bool> typed;
  for (const TEXT_LINE* line : mixed.text_lines) typed.push_back(line->flags.has(TextLineFlag::fixed_pitch));
  EXPECT_EQ(typed, (std::vector{false, false, false, true}));
}

TEST(TruthPitchTest, IsThatOfTheKnownLettersInARegion) {
  POLY_REGN region;
  region.set_box({0, 0, 200, 100});
  EXPECT_FALSE(truth_pitch_verdict(region));
  for (const auto& [fixed, verdict, pitch] : {std::tuple(0, -3, 0), {1, 0, 30}, {3, 3, 31}}) {
    std::vector<XY_RECORD> letters(3);
    for (int16_t i = 0; i < 3; ++i) {
      const auto left = static_cast<int16_t>(10 + 30 * i);
      letters[i] = {.left = left, .right = static_cast<int16_t>(left + 20), .top = 10, .bottom = 40, .code = u'a'};
      if (i < fixed) letters[i].flags.set(XyFlag::marked);
      letters[i].advance = static_cast<uint16_t>(30 + i);
    }
    known_letters_build(box_file_letters(), letters);
    const std::optional<TruthPitch> truth = truth_pitch_verdict(region);
    ASSERT_TRUE(truth);
    // Letters that agree give 3 or -3, one marked among three gives 0. The pitch comes from the
    // marked letters: 30 for the first alone, (30 + 31 + 32) / 3 = 31 for all three.
    EXPECT_EQ(truth->verdict, verdict);
    EXPECT_EQ(truth->pitch, pitch);
    // The letters outlive the test, and left in place they would answer for later ones.
    box_file_letters() = {};
  }
}

}  // namespace
}  // namespace tevk
