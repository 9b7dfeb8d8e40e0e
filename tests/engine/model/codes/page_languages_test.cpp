/*
 * Scans the languages that the current page enables and compares the list, the special language
 * and the group flags derived from them. The scan works on shared engine state: a page must be set
 * before it, and its result tells whether anything changed since the last one.
 */
#include "engine/model/codes/page_languages.h"

#include <gtest/gtest.h>

#include <vector>

#include "host/page/page.h"

namespace tevk {
namespace {

TEST(PageLanguages, AreThoseThatThePageEnables) {
  // A page without languages yields the single code 0. The codes come out ascending whatever the
  // order of enabling, so {3, 1} becomes {1, 3}.
  struct {
    std::vector<uint32_t> enabled;
    std::vector<uint32_t> codes;
    int nonlatin_code;
    int groups;
  } cases[] = {
      {{}, {0}, 0, 0},
      {{3, 1}, {1, 3}, 0, kLatinLanguages},
      {{38}, {38}, 36, kCyrillicLanguages},
      {{0, 15, 31}, {0, 15, 31}, 31, kLatinLanguages | kGreekLanguage | kCyrillicLanguages},
  };
  for (const auto& c : cases) {
    CPage page;
    for (uint32_t code : c.enabled) page.GetEnabledLanguages().set(code);
    set_current_page(&page);
    EXPECT_TRUE(scan_enabled_languages());
    EXPECT_FALSE(scan_enabled_languages()) << "nothing changed since";
    EXPECT_EQ(std::vector<uint32_t>(enabled_languages().begin(), enabled_languages().end()), c.codes);
    EXPECT_EQ(special_language_code(), c.nonlatin_code);
    EXPECT_EQ(special_language_enabled(), c.nonlatin_code != 0);
    EXPECT_EQ(language_group_flags(), c.groups);
  }
  release_engine_state();
}

TEST(PageLanguages, BelongToScriptClasses) {
  EXPECT_EQ(language_script_class(1), 2);
  EXPECT_EQ(language_script_class(118), 12);
  EXPECT_EQ(language_script_class(119), 0);
  // This number does not fit a signed 32-bit integer, so a lookup that compared it as one would
  // see a negative index.
  EXPECT_EQ(language_script_class(4000000000u), 0);
  EXPECT_EQ(script_class_language(11), 36u);
  EXPECT_EQ(language_script_class(35), 11) << "Ukrainian, like Russian";
  EXPECT_EQ(script_class_language(18), 15u);
  EXPECT_EQ(script_class_language(19), 0u);
  EXPECT_EQ(script_class_language(-1), 0u);
}

}  // namespace
}  // namespace tevk
