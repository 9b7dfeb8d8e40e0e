/*
 * Loads the recogniser's data and follows how the enabled languages decide which words the
 * dictionaries know. Failures come first, then single, document and paired dictionaries, each
 * between a prepare and a shutdown. The order matters, because data that was loaded once stays and
 * changes what later calls look for.
 */
#include "engine/recog/language_setup.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/model/codes/page_languages.h"
#include "engine/recog/recog_context.h"
#include "host/base/settings.h"
#include "host/page/page.h"
#include "host/text/dictionary.h"

namespace tevk {
namespace {

constexpr int kEnglish = 0, kGerman = 1;

bool knows(std::u16string_view word) {
  // The machine is fetched anew on each call, so the answer follows the language that was set
  // last. A mere beginning of a word isn't known, as the walk must stop at an end.
  PFSM machine = dict_mgr().get_dict_machine();
  for (const char16_t letter : word) machine = machine.advance(letter);
  return machine.at_end();
}

// What is loaded stays for the process, so this is one test.
TEST(LanguageSetup, LoadsTheDataAndFollowsThePageLanguages) {
  CPage page;
  {
    const SettingsOverride elsewhere({{"data_folder", testing::TempDir()}});
    EXPECT_EQ(load_language_data(page), kErrNoLanguageData);
    EXPECT_NE(last_error().message.find(testing::TempDir() + "vtdata.bin"), std::string::npos);
  }
  ASSERT_EQ(load_language_data(page), 0);
  {
    // The same folder fails at a later point now: vtdata.bin has been loaded in between, so the
    // word list is the first thing missed.
    const SettingsOverride elsewhere({{"data_folder", testing::TempDir()}});
    EXPECT_EQ(load_language_data(page), kErrNoLanguageData);
    EXPECT_NE(last_error().message.find("en.words"), std::string::npos);
  }
  constexpr int kUnnamed = 54;
  page.GetEnabledLanguages().set(kUnnamed);
  EXPECT_EQ(load_language_data(page), kErrNoLanguageData);
  EXPECT_EQ(last_error().message, "there is no language 54");
  // Left on, this language would make the later loading fail as well.
  page.GetEnabledLanguages().reset(kUnnamed);
  // A reference, so the checks below see each change that prepare and the language switches make.
  const RECOG_CONTEXT& context = recog_context();
  EXPECT_GT(context.model.class_count(), 300);

  const auto prepare = [&] {
    init_recognizer_context(300, {}, page);
    prepare_page_recognition(300, page);
  };
  prepare();
  EXPECT_EQ(context.current_language, kEnglish);
  EXPECT_TRUE(knows(u"reading"));
  EXPECT_FALSE(knows(u"lesen"));
  shutdown_recognizer();
  EXPECT_FALSE(dict_mgr().active());
  {
    const std::string words = testing::TempDir() + "document.words";
    // The stream is a temporary that closes at the end of the statement, so the file is complete
    // before prepare reads it.
    std::ofstream(words) << "Ivlar\n";
    const SettingsOverride of_document({{"document_dictionary", words}});
    prepare();
    EXPECT_TRUE(knows(u"Ivlar") && knows(u"reading"));
    shutdown_recognizer();
  }

  page.GetEnabledLanguages().set(kEnglish).set(kGerman);
  for (int round = 0; round < 2; ++round) {  // the second page finds nothing of the first
    prepare();
    EXPECT_EQ(context.current_language, kEnglish);
    // With both languages on, the page starts in English although German is the primary one.
    EXPECT_EQ(context.primary_language, kGerman);
    EXPECT_TRUE(knows(u"reading") && knows(u"lesen"));
    set_recognition_language(kGerman);
    EXPECT_TRUE(!knows(u"reading") && knows(u"lesen"));
    set_recognition_language(kNoLanguage);
    EXPECT_TRUE(knows(u"lesen"));
    set_recognition_language(kAllLanguages);
    EXPECT_TRUE(knows(u"reading") && knows(u"lesen"));
    // Shutting down with German alone still set gives the second round something to trip over: it
    // expects English and both word lists again.
    set_recognition_language(kGerman);
    shutdown_recognizer();
  }
}

}  // namespace
}  // namespace tevk
