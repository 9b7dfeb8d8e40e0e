/*
 * Checks what a result says about its group: which choice counts, how strong its chops are, how
 * its ink is drawn, and what its shape allows it to be read as. Images are written as rows of
 * characters or painted by a function, traced, and wrapped by OneLetter into a list with one group
 * and one result. The drawing and measuring functions take that list along with the result, since
 * the result itself knows just where its run begins and ends. Expected pictures are compared as
 * rows of characters again.
 */
#include "engine/model/groups/char_result.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/model/groups/cell_images.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/result_measures.h"
#include "tests/engine/model/groups/drawn_letters.h"
#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

/// One group with the outlines of a drawing, and its result.
class OneLetter {
 public:
  // The image is needed for tracing alone, so it is taken by value and dropped afterwards. The
  // result has no end group, which means that it runs to the end of the list.
  explicit OneLetter(CImage image) : outlines_(traced(image)), group_(group_init()) {
    for (const auto& outline : outlines_) {
      group_->outlines.append_at_end(outline.get());
      group_->box |= outline->box;
    }
    groups.append_at_end(group_);
    result = result_init_span(group_, nullptr, group_->box, 1, 0);
    group_->starting_results.append_at_end(result);
  }
  // Runs before the members are destroyed, so the groups go while the outlines they point to still
  // exist.
  ~OneLetter() { group_list_clear(groups); }

  CHAR_GROUP& group() { return *group_; }
  CHAR_RESULT* result;
  DLIST<CHAR_GROUP> groups;

 private:
  Outlines outlines_;
  CHAR_GROUP* group_;
};

// Copies the view into an image of its own, because the other overload, which writes out the
// characters, takes an image.
std::vector<std::string> drawing_of(const PIXELS& image) {
  CImage copy(image.x_size(), image.y_size(), 1);
  PIXELS(&copy).paste_in(image, 0, 0);
  return drawing_of(copy);
}

TEST(CharResult, PrefersChoicesThatAreNoRejects) {
  CHAR_RESULT* result = result_init();
  // Appends without ranking, so the order in the list is the order of the calls.
  auto add = [&](CHOICE_SOURCE source, char16_t code) {
    CHOICE* choice = choice_new(choice_init_single(source, 0, code));
    result->choices.append_at_end(choice);
    return choice;
  };
  CHOICE* reject = add(CHOICE_SOURCE::CSEL, kRejectCode);
  result->current_choice = reject;
  // A reject is still returned when there is nothing better.
  EXPECT_EQ(result_best_choice(*result), reject);
  EXPECT_EQ(result_choice_or_reject(*result), reject);

  CHOICE* a = add(CHOICE_SOURCE::FWX, u'a');
  // The reject is still the current choice here, and a real letter is preferred to it all the
  // same.
  EXPECT_EQ(result_best_choice(*result), a);
  result->current_choice = nullptr;
  EXPECT_EQ(result_choice_or_reject(*result), a);
  CHOICE* b = add(CHOICE_SOURCE::PCC, u'b');
  // The new choice stands behind the first one and still wins, so the place in the list alone does
  // not decide.
  EXPECT_EQ(result_choice_or_reject(*result), b);
  result_clear_choices(*result);
  // With no choices left there is still a choice to read, holding the reject code, so callers get
  // no null.
  EXPECT_EQ(result_choice_or_reject(*result)->codes[0], kRejectCode);
}

TEST(CharResult, CopiesRememberTheirOwnChoices) {
  CHAR_RESULT* result = result_init();
  for (char16_t code : {u'a', u'b'}) {
    result->choices.append_at_end(choice_new(choice_init_single(CHOICE_SOURCE::CSEL, 0, code)));
  }
  result->current_choice = result->choices.back();
  // The copy needs choices of its own and a current choice among them. If it kept the pointer of
  // the original, that choice would be retired once the original is freed.
  const CHAR_RESULT* copy = result_copy(*result);
  result_free(result);
  EXPECT_EQ(copy->choices.size(), 2u);
  EXPECT_EQ(copy->current_choice, copy->choices.back());
  EXPECT_FALSE(copy->current_choice->retired);
}

TEST(CharResult, CountsStrongChops) {
  OneLetter letter(drawn_image({"####", "####"}));
  POLY_STEP& outline = *letter.group().outlines.front();
  auto add_chops = [&](int count, int value, int side) {
    for (int i = 0; i < count; ++i) {
      CHOP* chop = make_chop(outline.start, side, false, outline, 0);
      chop->value = static_cast<int16_t>(value);
      outline.chop_list().append_at_end(chop);
    }
  };
  // Of these, the five of 60 on side -1 count. Those of 49 are too weak, and those of 99 lie on
  // the other side, so they raise neither the count nor the highest value.
  add_chops(5, 60, -1);
  add_chops(2, 49, -1);
  add_chops(2, 99, 1);
  result_update_chop_count(*letter.result);
  EXPECT_EQ(letter.result->strong_chops, 5);
  EXPECT_EQ(letter.result->highest_chop, 60);
  // Now 305 chops count and the highest is 400; both figures are held at 255 instead of wrapping
  // round.
  add_chops(300, 400, -1);
  result_update_chop_count(*letter.result);
  EXPECT_EQ(letter.result->strong_chops, 255);
  EXPECT_EQ(letter.result->highest_chop, 255);
}

TEST(CharResult, DrawsItsInkAlone) {
  // Three of the corners join diagonally and the middle is blank, so both have to survive tracing
  // and drawing.
  const std::vector<std::string> drawing = {
      ".###.",  //
      "#...#",  //
      "#...#",  //
      ".####",  //
  };
  OneLetter letter(drawn_image(drawing));
  EXPECT_EQ(drawing_of(result_render(*letter.result, letter.groups)), drawing);
  // The margins are added around the ink: 2 + 5 + 0 columns and 1 + 4 + 1 rows.
  EXPECT_EQ(drawing_of(result_render(*letter.result, letter.groups, {.left = 2, .top = 1, .right = 0, .bottom = 1})),
            (std::vector<std::string>{".......", "...###.", "..#...#", "..#...#", "...####", "......."}));
}

TEST(CharResult, IsDrawnAndMeasuredFromAnImageOfItsOwn) {
  OneLetter letter(drawn_image({"#####", "#####"}));
  CImage edited = drawn_image({"##.##", "##.##", "##.##"});
  result_attach_image(*letter.result, PIXELS(&edited), {100, 50});
  // The box takes the place given and the size of the new image, 5 by 3, and no longer follows the
  // outlines.
  EXPECT_EQ(letter.result->box, I2BOX(100, 50, 105, 53));
  EXPECT_EQ(drawing_of(result_render(*letter.result, letter.groups)), drawing_of(edited));
  result_release_image(*letter.result);
  EXPECT_EQ(letter.result->traced_group, nullptr);
}

TEST(CellImages, AreDrawnOnceForEachShape) {
  const std::vector<std::string> drawing = {"#####", "#.#.#", "#####"};
  // The third letter has the same size and the same 13 ink pixels as the others and differs in the
  // middle row alone, so neither size nor amount of ink is enough to tell shapes apart.
  OneLetter letter(drawn_image(drawing)), same(drawn_image(drawing)), other(drawn_image({"#####", "##..#", "#####"}));
  CellImages images;
  const auto pixels_of = [&](const OneLetter& of) { return images.image_of(*of.result, of.groups); };
  EXPECT_EQ(drawing_of(pixels_of(letter)), drawing);
  // A second letter of the same shape gets the picture already drawn for the first.
  EXPECT_EQ(pixels_of(same).image_data(0, 0), pixels_of(letter).image_data(0, 0));
  EXPECT_EQ(drawing_of(pixels_of(other)), (std::vector<std::string>{"#####", "##..#", "#####"}));
  CImage edited = drawn_image({"##.##", "##.##", "##.##"});
  result_attach_image(*letter.result, PIXELS(&edited), {0, 0});
  // This result was drawn before, so remembering pictures by result alone would bring back the old
  // one.
  EXPECT_EQ(drawing_of(pixels_of(letter)), drawing_of(edited));
}

TEST(CharResult, FindsDotsAndAccents) {
  OneLetter letter(drawn_image({"#..#", "....", "####", "####", "####"}));
  // The mean line is at row 2, where the block starts. The two single pixels on row 0 lie above it
  // and count, from left to right, while the block gives the top of the body.
  letter.group().rows = {.base = 5, .second = 7, .mean = 2, .top = 0};
  const OutlinesAboveMean above = result_outlines_above_mean(*letter.result, letter.groups);
  EXPECT_EQ(above.count, 2);
  EXPECT_EQ(above.first->box, I2BOX(0, 0, 1, 1));
  EXPECT_EQ(above.second->box, I2BOX(3, 0, 4, 1));
  EXPECT_EQ(above.body_top, 2);
}

TEST(Overhangs, TellTallStrokesApart) {
  // A stroke of 8 columns and 60 rows, with what hangs over it.
  enum Part { kFlag = 1, kSerifs = 2, kSlantedBar = 4, kLevelBar = 8 };
  // The parts are bits and can be combined. A lean of 0.2 moves the stroke one column per 5 rows,
  // which matches the slant (1, -5) used below.
  auto stroke = [](int parts, double lean) {
    return painted_image(80, 80, [=](double x, double y) {
      x += (y - 70) * lean;
      const bool stem = x > 36 && x < 44 && y > 10 && y < 70;
      // The flag hangs to the left of the stem and droops: its lower edge is near row 15 at column
      // 40 and near row 20 at column 26.
      const bool flag = parts & kFlag && x > 26 && x < 40 && y > 10 && y - 12 < (44 - x) / 3 + 2;
      const bool serifs = parts & kSerifs && x > 28 && x < 52 && ((y > 10 && y < 14) || (y > 66 && y < 70));
      // The distance from the middle line of the bar. The slanted one passes row 40 at the stem
      // and rises to the right, to about row 33 at column 52; for the level one the factor is 0.
      const double bar_row = y - 40 + (x - 40) * 0.6 * ((parts & kSlantedBar) != 0);
      const bool bar = parts & (kSlantedBar | kLevelBar) && x > 28 && x < 52 && std::abs(bar_row) < 3;
      return stem || flag || serifs || bar;
    });
  };
  constexpr int kAny = kMayBeOne | kMayBeCapitalI | kMayBeSmallL;
  struct {
    const char* what;
    int parts;
    int readings;
    bool may_be_slashed;
  } cases[] = {
      {"plain", 0, kAny, false},
      {"flag", kFlag, kMayBeOne | kMayBeSmallL, false},
      {"serifs", kSerifs, kMayBeCapitalI, false},
      {"slanted bar", kSlantedBar, kAny, true},
      {"level bar", kLevelBar, kAny, false},
  };
  for (const auto& c : cases) {
    // The readings have to be the same for upright and leaning strokes, so overhangs must be
    // measured against the slant and not against the columns.
    for (I2COORD slant : {I2COORD(0, -1), I2COORD(1, -5)}) {
      OneLetter letter(stroke(c.parts, slant.x == 0 ? 0 : 0.2));
      letter.group().rows = {.base = 70, .second = 78, .mean = 30, .top = 10};
      EXPECT_EQ(result_analyse_overhangs(*letter.result, slant, false, letter.groups), c.readings) << c.what << slant.x;
      // With the third argument set, the question is whether it may be a slashed l, and of these
      // shapes the slanted bar alone answers it.
      EXPECT_EQ(result_analyse_overhangs(*letter.result, slant, true, letter.groups) == kMayBeSlashedL,
                c.may_be_slashed)
          << c.what << slant.x;
    }
  }
}

TEST(CharResult, IsDrawnUpsideDown) {
  OneLetter letter(drawn_image({"#...", "####", "#.#.", "###."}));
  // Rows and columns are both reversed. The margins belong to the turned picture: the blank column
  // is on its left and the blank row at its bottom.
  EXPECT_EQ(
      drawing_of(result_render_rotated(*letter.result, letter.groups, {.left = 1, .top = 0, .right = 0, .bottom = 1})),
      (std::vector<std::string>{"..###", "..#.#", ".####", "....#", "....."}));
}

TEST(CharResult, TellsItsOutlinesAndLean) {
  OneLetter colon(drawn_image({"##", "##", "..", "##", "##"}));
  const ISLIST<POLY_STEP> outlines = result_collect_outlines(*colon.result, colon.groups);
  // The lower dot comes first, although it is further down.
  EXPECT_EQ(outlines.front()->box.top, 3);
  EXPECT_EQ(outlines.size(), 2u);

  // Four columns over as many rows.
  OneLetter leaning(painted_image(80, 40, [](double x, double y) { return x + y > 50 && x + y < 60; }));
  // The band runs from column 60 at the top to column 10 at the bottom. With the lean taken out,
  // its width is 10 and not the 50 of its box.
  leaning.group().slant = 1;
  const SlantBandExtents extents = result_slant_band_extents(*leaning.result, leaning.groups);
  EXPECT_NEAR(extents.width, 10, 1);
  EXPECT_NEAR(extents.left_offset, 0, 1);
  EXPECT_NEAR(extents.right_offset, 0, 1);
}

TEST(CharResult, FindsChoicesBySource) {
  OneLetter letter(drawn_image({"#"}));
  CHAR_RESULT& result = *letter.result;
  for (CHOICE_SOURCE source : {CHOICE_SOURCE::FWX, CHOICE_SOURCE::CSEL}) {
    result.choices.append_at_end(choice_new(choice_init_single(source, 0, u'a')));
    // New choices start with a rank of 127, so the best rank is set by hand.
    result.choices.back()->R = 0;
  }
  result_select_csel_choice(result, u'b');
  // No choice has this code, so nothing is selected. For the next one, the choice from CSEL is
  // taken although one from FWX stands before it.
  EXPECT_EQ(result.current_choice, nullptr);
  result_select_csel_choice(result, u'a');
  EXPECT_EQ(result.current_choice, result.choices.back());
  EXPECT_TRUE(result_has_choice_from_other_source(result, u'a', CHOICE_SOURCE::FWX));
  EXPECT_FALSE(result_has_choice_from_other_source(result, u'b', CHOICE_SOURCE::FWX));
}

}  // namespace
}  // namespace tevk
