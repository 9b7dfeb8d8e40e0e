/*
 * Drives the PCC plugin with a made-up library in place of a real one. The library's functions are
 * lambdas without captures, so they share their state through one global: tests put the answer in
 * it before a call and read the log of calls after it. The fixture installs the library before it
 * asks for the plugin, and closes the plugin before it takes the library away.
 */
#include <gtest/gtest.h>

#include <string>

#include "engine/fwx/fwx_source.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "host/text/pcc_library.h"

namespace tevk {
namespace {

/// A classifier that answers what it was told to, and notes how its pages went. Its codes are capitals by number;
/// from 100 on they stand for three letters.
struct {
  // Anything but 0 makes the library refuse to start.
  int init_error = 0;
  PCC_ANSWER answer;
  std::string calls;
  // The code that classify_bitmap2 was last asked about.
  uint16_t asked_code = 0;
} told;

// Codes 1, 2, 3 are A, B, C, and 0 has no character. A code from 100 on always decomposes to three
// times 2, so it reads BBB; composing gives 100 plus the number of codes, so two letters make 102.
// get_bitmap marks the first byte, which shows whether a joined bitmap gets back into the image.
constexpr PCC_LIBRARY kLibrary = {
    .set_path = [](const char*) {},
    .init = [] { return told.init_error; },
    .error_code = [] { return 7; },
    .error_text = [] { return "no licence"; },
    .error_family = [] { return 1; },
    .end = [] { told.calls += "end "; },
    .set_langs = [](const uint32_t*, int count) { told.calls += std::to_string(count) + " "; },
    .page_init = [] { told.calls += "page "; },
    .page_end = [] { told.calls += "done "; },
    .set_bitmap = [](const PCC_BITMAP&) { return 1; },
    .get_bitmap = [](const PCC_BITMAP& bitmap) { bitmap.pixels[0] = 0xFF; },
    .set_sublines = [](int, int, int) {},
    .classify_bitmap1 = [](int) -> const PCC_ANSWER* { return &told.answer; },
    .classify_bitmap2 = [](int, uint16_t code) -> const PCC_ANSWER* {
      told.asked_code = code;
      return &told.answer;
    },
    .join_bitmap = [](int) -> uint16_t { return 0x0201; },
    .int_2_U = [](uint16_t code) -> char16_t { return code == 0 ? 0 : u'A' + code - 1; },
    .U_2_int = [](char16_t unit, int) -> uint16_t { return unit - u'A' + 1; },
    .length = [](uint16_t code) { return code < 100 ? 1 : 3; },
    .decompose =
        [](uint16_t, uint16_t* codes) {
          codes[0] = codes[1] = codes[2] = 2;
          return 3;
        },
    .compose = [](const uint16_t*, int count) -> uint16_t { return 100 + count; },
};

class PccSource : public testing::Test {
 protected:
  void SetUp() override {
    // The state is global, so what an earlier test left must be wiped first.
    told = {};
    pcc_set_library(&kLibrary);
    plugin = pcc_plugin();
    image.allocate(8, 8, 1);
    result.first_group = group_init();
    result.box = {0, 0, 8, 8};
  }
  void TearDown() override {
    // Closing calls the library's end function, so the library must still be set. The plugin has
    // no functions if there was none.
    if (plugin.close) plugin.close();
    pcc_set_library(nullptr);
    group_free(result.first_group);
  }

  ClassifierInput input() { return {.result = result, .groups = groups, .image = &image}; }
  /// As "text distance " for each choice.
  static std::string taken(SLIST<CHOICE>& choices) {
    std::string text;
    for (const CHOICE* choice : choices) {
      for (const char16_t unit : choice_codes(*choice)) text += unit == kRejectCode ? '?' : static_cast<char>(unit);
      text += " " + std::to_string(choice->D) + " ";
    }
    choice_list_clear(choices);
    return text;
  }

  ClassifierPlugin plugin;
  PIXELS image;
  CHAR_RESULT result;
  DLIST<CHAR_GROUP> groups;
};

TEST_F(PccSource, TakesGuessesOnlyAsFirstChoice) {
  ASSERT_EQ(plugin.open({.resolution = 300}), CHOICE_SOURCE::PCC);
  // In the first case 100 and 130 are too far and fall away. In the second the candidate at 130
  // stays because it was given first, but as 126 and sorted behind B, while C at 100 is dropped.
  // In the third, code 0 turns into a reject.
  const struct {
    std::array<PCC_CANDIDATE, 3> candidates;
    const char* choices;
  } cases[] = {{{{{1, 40}, {2, 100}, {3, 130}}}, "A 40 "},
               {{{{1, 130}, {2, 40}, {3, 100}}}, "B 40 A 126 "},
               {{{{100, 3}, {0, 5}, {3, 100}}}, "BBB 3 ? 5 "}};
  for (const auto& [candidates, expected] : cases) {
    told.answer.candidates = candidates;
    SLIST<CHOICE> choices;
    plugin.classify(input(), choices);
    EXPECT_EQ(taken(choices), expected);
  }
  EXPECT_FALSE(result.flags.has(ResultFlag::pcc_junk));
  told.answer.is_junk = 1;
  SLIST<CHOICE> choices;
  plugin.classify(input(), choices);
  choice_list_clear(choices);
  EXPECT_TRUE(result.flags.has(ResultFlag::pcc_junk));
}

TEST_F(PccSource, ScoresTextAsOneCode) {
  plugin.open({.resolution = 300});
  told.answer.candidates[0] = {3, 120};
  // AB is composed to the single code 102, which is what the library is asked to score; the choice
  // still carries the library's own answer, C, with 120 raised to 125.
  CHOICE expected = choice_init_codes(CHOICE_SOURCE::AMBI, 0, u"AB");
  SLIST<CHOICE> choices;
  plugin.score_code(input(), expected, choices);
  EXPECT_EQ(told.asked_code, 102);
  EXPECT_EQ(taken(choices), "C 125 ");
}

TEST_F(PccSource, BeginsPagesAndEndsThem) {
  const uint32_t languages[] = {0, 1};
  // The first call logs "2 page", the empty one nothing, the third "done page" without setting
  // languages again, and closing "done end".
  plugin.open({.resolution = 300, .languages = languages});
  plugin.open({});
  plugin.open({.resolution = 200});
  plugin.close();
  EXPECT_EQ(told.calls, "2 page done page done end ");
}

TEST_F(PccSource, StaysClosedWhenTheLibraryFails) {
  told.init_error = 1;
  EXPECT_EQ(plugin.open({.resolution = 300}), CHOICE_SOURCE::UNKNOWN);
  SLIST<CHOICE> choices;
  plugin.classify(input(), choices);
  EXPECT_TRUE(choices.empty());
  EXPECT_FALSE(pcc_join_bitmap(image, result));
  // The plugin made in SetUp keeps its functions; only one asked for without a library comes
  // without them.
  pcc_set_library(nullptr);
  EXPECT_EQ(pcc_plugin().open, nullptr);
}

TEST_F(PccSource, JoinsStrokesInTheImage) {
  plugin.open({.resolution = 300});
  EXPECT_TRUE(pcc_join_bitmap(image, result));
  EXPECT_EQ(*image.image_data(0, 0), 0xFF);
}

}  // namespace
}  // namespace tevk
