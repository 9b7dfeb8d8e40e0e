/*
 * Drives the template classifier through its plugin functions with plain rectangles of ink in
 * place of letters. Learning stores a shape with a code, and reading gives the code of a shape
 * that matches along with its match count, or an empty text and kNoScore. The templates live
 * outside the fixture, in state that the stpm functions share, so the constructor opens a new page
 * and the destructor closes it. Numbers, marks and purges are then checked on that same store.
 */
#include "engine/csel/templates/template_slot.h"

#include <gtest/gtest.h>

#include "engine/csel/templates/template_store.h"
#include "engine/model/groups/char_result.h"

namespace tevk {
namespace {

class TemplateSlot : public testing::Test {
 protected:
  TemplateSlot() { stpm.open({.new_page = true}); }
  ~TemplateSlot() override { stpm.close(); }

  /// A block of ink.
  void learn(const tagRECT& ink, char16_t code) {
    stpm.learn(input(ink), choice_init_single(CHOICE_SOURCE::RCOMB, 0, code));
  }
  /// What the block reads as, and the distance.
  std::pair<std::u16string, int> read(const tagRECT& ink) {
    SLIST<CHOICE> found;
    stpm.classify(input(ink), found);
    std::pair<std::u16string, int> reading{u"", kNoScore};
    // Text and distance are copied out here because the choices are cleared before the return.
    if (!found.empty()) reading = {choice_text(*found.front()), found.front()->D};
    choice_list_clear(found);
    return reading;
  }

  const ClassifierPlugin stpm = stpm_plugin();

  ClassifierInput input(const tagRECT& ink) {
    // The image ends where the ink ends, so a left or top above 0 leaves a blank margin and keeps
    // the image size. The returned input points into this fixture and describes the latest ink
    // alone.
    image_ = CImage(ink.right, ink.bottom, 1);
    image_.SetRect(ink);
    pixels_ = PIXELS(&image_);
    return {.result = result_, .groups = groups_, .image = &pixels_};
  }

 private:
  CImage image_;
  PIXELS pixels_;
  CHAR_RESULT result_;
  DLIST<CHAR_GROUP> groups_;
};

using Reading = std::pair<std::u16string, int>;

TEST_F(TemplateSlot, KnowsALetterAgainByItsShape) {
  learn({0, 0, 32, 30}, u'a');
  learn({0, 0, 33, 30}, u'b');
  // The block learned as b is one column wider than a, close enough to count as a second meeting
  // with it instead of a new template.
  EXPECT_EQ(read({0, 0, 32, 30}), Reading(u"a", 2)) << "the first name holds, and each match counts";
  EXPECT_EQ(read({0, 0, 33, 31}), Reading(u"a", 3));
  EXPECT_EQ(read({0, 0, 34, 30}), Reading(u"", kNoScore)) << "two columns wider";
  EXPECT_EQ(read({0, 4, 32, 30}), Reading(u"", kNoScore)) << "rows of ink are missing";
  EXPECT_EQ(read({0, 0, 2, 40}), Reading(u"", kNoScore)) << "too thin to tell";
  for (int i = 0; i < 70; ++i) read({0, 0, 32, 30});
  // The count stops at 63, however often the shape is met.
  EXPECT_EQ(read({0, 0, 32, 30}).second, 63);

  stpm.open({.new_page = true});
  EXPECT_EQ(read({0, 0, 32, 30}), Reading(u"", kNoScore));
}

TEST_F(TemplateSlot, ForgetsWhatItHasNotMetForLongest) {
  // Steps of 3 pixels keep the sizes from matching one another. That makes 61 widths by 40
  // heights, 2440 templates, more than the store holds, so the first one learned has to go.
  for (int width = 8; width < 190; width += 3)
    for (int height = 8; height < 126; height += 3) learn({0, 0, width, height}, u'x');
  EXPECT_EQ(read({0, 0, 8, 8}), Reading(u"", kNoScore));
  EXPECT_EQ(read({0, 0, 188, 125}), Reading(u"x", 1));
}

TEST_F(TemplateSlot, KeepsItsTemplatesInOrder) {
  learn({0, 0, 20, 30}, u'a');
  learn({0, 0, 40, 30}, u'b');
  learn({0, 0, 60, 30}, u'c');
  read({0, 0, 20, 30});
  read({0, 0, 20, 30});
  EXPECT_EQ(stpm_current_number(), 3);
  ASSERT_TRUE(stpm_find_by_number(3));
  EXPECT_EQ(stpm_find_by_number(3)->code, u'c');
  EXPECT_EQ(stpm_renumber(), 3);
  // Before the renumbering c had number 3 as the third one learned; the two reads of a move it to
  // the front.
  EXPECT_EQ(stpm_find_by_number(1)->code, u'a') << "what was met last comes first";

  const uint32_t sum = stpm_checksum();
  stpm_mark_all();
  // The marks enter the checksum, one for each of the three templates.
  EXPECT_EQ(stpm_checksum(), sum + 3);
  stpm_find_by_number(3)->kind = TemplateKind::permanent;
  EXPECT_TRUE(stpm_extra_area_by_number(3));
  EXPECT_FALSE(stpm_extra_area_by_number(1));
  stpm_purge_rare();
  EXPECT_EQ(stpm_template_count(), 1);
  stpm_purge_transient();
  EXPECT_FALSE(stpm_find_by_number(1));
}

TEST_F(TemplateSlot, PrintsNewTemplates) {
  stpm.set_flags(1 | 4 | 8);
  testing::internal::CaptureStdout();
  learn({0, 0, 3, 3}, u'.');
  std::fflush(stdout);
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "Template Data:\n  11100000\n  11100000\n  11100000\n\n"
            "Smeared Template:\n  00001111\n  00001111\n  00001111\n  00001111\n\n"
            "Thinned Template:\n  00000000\n  01000000\n\n");
  stpm.set_flags(0);
}

TEST_F(TemplateSlot, FindsTheTemplateWithTheFewestOtherPixels) {
  learn({0, 0, 20, 30}, u'a');
  learn({0, 2, 20, 30}, u'b');
  learn({0, 0, 40, 30}, u'c');
  const struct {
    tagRECT ink;
    char16_t code;
    int score;
  } cases[] = {{{0, 0, 20, 30}, u'a', 0}, {{0, 0, 21, 30}, u'a', 0}, {{0, 4, 20, 30}, u'b', -38}};
  // The last ink lacks two rows of 20 pixels against b but four against a, 40 pixels to 80, so b
  // is closer. One extra column, as in the second case, costs nothing.
  for (const auto& [ink, code, score] : cases) {
    const ClosestTemplate closest = stpm_closest_template(STPM_TEMPLATE(*input(ink).image));
    ASSERT_TRUE(closest.found);
    EXPECT_EQ(closest.found->code, code);
    EXPECT_EQ(closest.score, score);
  }
  EXPECT_FALSE(stpm_closest_template(STPM_TEMPLATE(*input({0, 0, 80, 30}).image)).found);
}

}  // namespace
}  // namespace tevk
