#include "engine/csel/templates/template_slot.h"

#include <gtest/gtest.h>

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
    if (!found.empty()) reading = {choice_text(*found.front()), found.front()->D};
    choice_list_clear(found);
    return reading;
  }

  const ClassifierPlugin stpm = stpm_plugin();

 private:
  ClassifierInput input(const tagRECT& ink) {
    image_ = CImage(ink.right, ink.bottom, 1);
    image_.SetRect(ink);
    pixels_ = PIXELS(&image_);
    return {.result = result_, .groups = groups_, .image = &pixels_};
  }

  CImage image_;
  PIXELS pixels_;
  CHAR_RESULT result_;
  DLIST<CHAR_GROUP> groups_;
};

using Reading = std::pair<std::u16string, int>;

TEST_F(TemplateSlot, KnowsALetterAgainByItsShape) {
  learn({0, 0, 32, 30}, u'a');
  learn({0, 0, 33, 30}, u'b');
  EXPECT_EQ(read({0, 0, 32, 30}), Reading(u"a", 2)) << "the first name holds, and each match counts";
  EXPECT_EQ(read({0, 0, 33, 31}), Reading(u"a", 3));
  EXPECT_EQ(read({0, 0, 34, 30}), Reading(u"", kNoScore)) << "two columns wider";
  EXPECT_EQ(read({0, 4, 32, 30}), Reading(u"", kNoScore)) << "rows of ink are missing";
  EXPECT_EQ(read({0, 0, 2, 40}), Reading(u"", kNoScore)) << "too thin to tell";
  for (int i = 0; i < 70; ++i) read({0, 0, 32, 30});
  EXPECT_EQ(read({0, 0, 32, 30}).second, 63);

  stpm.open({.new_page = true});
  EXPECT_EQ(read({0, 0, 32, 30}), Reading(u"", kNoScore));
}

TEST_F(TemplateSlot, ForgetsWhatItHasNotMetForLongest) {
  for (int width = 8; width < 190; width += 3)
    for (int height = 8; height < 126; height += 3) learn({0, 0, width, height}, u'x');
  EXPECT_EQ(read({0, 0, 8, 8}), Reading(u"", kNoScore));
  EXPECT_EQ(read({0, 0, 188, 125}), Reading(u"x", 1));
}

}  // namespace
}  // namespace tevk
