/*
 * Runs the search for look-alike readings over short lines and lists the scored choices it added.
 * A reading may take the place of several groups and then sits on a result that starts at the
 * first of them. The tables behind the search are shared between tests and depend on the language.
 */
#include "engine/recog/words/ambiguity_search.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"
#include "tests/engine/recog/voted_result.h"

namespace tevk {
namespace {

class AmbiguitySearch : public testing::Test {
 protected:
  // A test may leave the tables of another language or none, so those of language 0 are built
  // again.
  ~AmbiguitySearch() override { ambisrch_build(0); }

  /// What was added to each result, as "first place, number of groups: texts".
  static std::u16string added(std::u16string text) {
    ReadLine line(text);
    ambisrch_line({line, &line.group(0), line.groups.back()});
    return alternatives(line);
  }
  static std::u16string alternatives(ReadLine& line) {
    std::u16string found;
    for (const CHAR_GROUP* group : line.groups) {
      for (const CHAR_RESULT* result : group->starting_results) {
        const std::u16string texts = scored_texts(*result);
        if (!texts.empty()) found += std::u16string(result->group_count, u'=') + texts;
      }
    }
    return found;
  }
};

TEST_F(AmbiguitySearch, AddsTheOtherReadings) {
  EXPECT_EQ(added(u"rn"), u"=T ==m ");
  EXPECT_EQ(added(u"U"), u"=ll li il ");
  // Each 'i' may be an 'l', and both together an 'n' or a 'u'.
  EXPECT_EQ(added(u"ii"), u"=l ==n u =l ");
  EXPECT_EQ(added(u"iii"), u"=l ==n u ===m =l ==n u =l ");
  EXPECT_EQ(added(u"c l"), u"=e ") << "not over a space";
  EXPECT_EQ(added(u"xyz"), u"");
}

TEST_F(AmbiguitySearch, KnowsLanguages) {
  EXPECT_EQ(added(u"a"), u"=o ");
  ambisrch_build(9);
  EXPECT_EQ(added(u"ai"), u"=o =l \u00EC \u00ED ");
  ambisrch_build(13);
  EXPECT_EQ(added(u"ai"), u"=l \u00EC \u00ED ");
  ambisrch_clear();
  EXPECT_EQ(added(u"ai"), u"");
}

TEST_F(AmbiguitySearch, AddsNothingTwice) {
  ReadLine line(u"rnx");
  WORD_CHOICE reading;
  word_set_entries(reading, entries_of(line, 0, 2));
  // The second pass meets the choices of the first and must not add them again.
  for (int times = 0; times < 2; ++times) {
    ambisrch_word(line, reading);
    EXPECT_EQ(alternatives(line), u"=T ==m ");
  }
}

}  // namespace
}  // namespace tevk
