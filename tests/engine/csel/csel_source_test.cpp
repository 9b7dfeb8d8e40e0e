/*
 * Drives the classifier through its plugin: open prepares it for a page's resolution and
 * languages, classify fills a list of choices for a character image, and score_code rates a choice
 * that came from another source. The characters are plain black boxes, so only size, proportions
 * and place on the line can tell them apart. The tests clear the lists of choices themselves.
 */
#include "engine/csel/csel_source.h"

#include <gtest/gtest.h>

#include "engine/model/groups/cell_images.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "host/base/errors.h"
#include "host/base/settings.h"

namespace tevk {
namespace {

/// A black box, cut out as a character.
class BlackCell {
 public:
  explicit BlackCell(const I2BOX& box, const LineRows& rows = {}) : image_(box.width(), box.height(), 1) {
    group_->rows = rows;
    result_ = result_init_span(group_, nullptr, box, 1, 68);
    group_->starting_results.append_at_end(result_);
    image_.SetRect();
  }
  ~BlackCell() { group_free(group_); }
  BlackCell(const BlackCell&) = delete;
  BlackCell& operator=(const BlackCell&) = delete;

  // The input points into the cell, so the cell must outlive it.
  ClassifierInput input(CellNotes* notes = nullptr) const {
    return {.result = *result_, .groups = groups_, .image = &pixels_, .notes = notes};
  }

 private:
  CHAR_GROUP* group_ = group_init();
  CHAR_RESULT* result_;
  CImage image_;
  // Points at image_, hence declared after it; a copied cell would still point at the image of the
  // first.
  PIXELS pixels_{&image_};
  DLIST<CHAR_GROUP> groups_;
};

TEST(CselSourceTest, GivesChoicesForAResult) {
  const ClassifierPlugin csel = csel_plugin();
  ASSERT_EQ(csel.open({.resolution = 300}), CHOICE_SOURCE::CSEL);

  const BlackCell cell({50, 100, 54, 130}, {.base = 129, .second = 138, .mean = 110, .top = 100});
  const ClassifierInput input = cell.input();
  SLIST<CHOICE> choices;
  csel.classify(input, choices);
  std::u16string read;
  for (const CHOICE* choice : choices) {
    read += choice_text(*choice);
    EXPECT_EQ(choice->source, CHOICE_SOURCE::CSEL);
  }
  EXPECT_TRUE(read.starts_with(u"lI1")) << testing::PrintToString(read);

  constexpr int kUnlike = 124;
  // How well the image suits a character that another classifier proposed
  const auto score = [&](char16_t code) {
    CHOICE expected = choice_init_single(CHOICE_SOURCE::FWX, 0, code);
    csel.score_code(input, expected, choices);
    return expected.CSA;
  };
  // A low score is a good fit: an x, which the box doesn't resemble, gets the full 124, while 1
  // must stay below 62.
  EXPECT_LT(score(u'1'), kUnlike / 2);
  EXPECT_EQ(score(u'x'), kUnlike);

  choice_list_clear(choices);
  csel.close();
}

TEST(CselSourceTest, KeepsNoAnswerOfOtherPrint) {
  const ClassifierPlugin csel = csel_plugin();
  // At 600 dots an inch the 9 pixels are about 1 point high, at 75 nearly 9 points. The notes
  // outlive each opening, so an answer kept in them for one resolution must not come back at
  // another.
  const BlackCell cell({50, 100, 59, 109});
  CellNotes notes;
  const auto first_reading = [&](int resolution) {
    EXPECT_EQ(csel.open({.resolution = resolution}), CHOICE_SOURCE::CSEL);
    SLIST<CHOICE> choices;
    csel.classify(cell.input(&notes), choices);
    const std::u16string text = choice_text(*choices.front());
    choice_list_clear(choices);
    return text;
  };
  EXPECT_EQ(first_reading(600), u".");
  EXPECT_NE(first_reading(75), u".") << "as high as a letter";
  EXPECT_EQ(first_reading(600), u".");
  csel.close();
}

TEST(CselSourceTest, ReadsInTheMainLanguageOfThePage) {
  // With no data there, opening fails and the error names the file, which shows the language that
  // was chosen. In these cases the file goes with the last number of the list, and an empty list
  // gives the same file as 0.
  const SettingsOverride setting{{"data_folder", "/nowhere"}};
  const ClassifierPlugin csel = csel_plugin();
  const struct {
    std::vector<uint32_t> languages;
    const char* file;
  } cases[] = {{{8, 2}, "tvfrn"}, {{0, 5}, "tvswd"}, {{5, 2}, "tvfrn"}, {{0}, "tveng"}, {{}, "tveng"}};
  for (const auto& [languages, file] : cases) {
    EXPECT_EQ(csel.open({.languages = languages}), CHOICE_SOURCE::UNKNOWN);
    EXPECT_NE(last_error().message.find(file), std::string::npos) << last_error().message;
  }
  csel.close();
}

}  // namespace
}  // namespace tevk
