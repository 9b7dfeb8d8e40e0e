/*
 * Checks settings that are kept as texts under a name and read through typed objects with a
 * default. Tests change them with set_setting() or for the length of a scope with
 * SettingsOverride, and typed objects made earlier see the change at once. The log and the file
 * folders are steered by the same settings, and a last test covers the session number each thread
 * has for itself.
 */
#include "host/base/settings.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

#include "host/base/log.h"

namespace tevk {
namespace {

TEST(SettingsTest, DefaultsHoldUntilAReadableValueIsGiven) {
  const CIntSetting number("test.number", 5);
  const CBoolSetting flag("test.flag", true);
  EXPECT_EQ(number, 5);
  EXPECT_TRUE(flag);
  // A text that can't be read, such as "12 cm", gives the default and not the value of the row
  // before; the stored text stays as given. As a flag, any readable number but 0 is true, as -12
  // shows.
  const struct {
    const char* text;
    int number;
    bool flag;
  } cases[] = {{"-12", -12, true},  {"0", 0, false},    {"true", 1, true},
               {"false", 0, false}, {"12 cm", 5, true}, {"", 5, true}};
  for (const auto& c : cases) {
    set_setting("test.number", c.text);
    set_setting("test.flag", c.text);
    EXPECT_EQ(number, c.number) << c.text;
    EXPECT_EQ(flag, c.flag) << c.text;
    EXPECT_EQ(setting_text("test.number"), c.text);
  }
  remove_setting("test.number");
  EXPECT_EQ(number, 5);
}

TEST(SettingsTest, AnOverrideEndsWithItsScope) {
  const CIntSetting given("test.given", 1), untouched("test.untouched", 1);
  set_setting("test.given", "2");
  try {
    // A name given twice takes the later value, 5. On leaving, it must return to 2, the value
    // before the whole override, and not to the 3 in between.
    const SettingsOverride override{{"test.given", "3"}, {"test.untouched", "4"}, {"test.given", "5"}};
    EXPECT_EQ(given, 5);
    EXPECT_EQ(untouched, 4);
    // The exception ends the scope, so the old values have to come back by unwinding too.
    throw 0;
  } catch (int) {
  }
  EXPECT_EQ(given, 2);
  EXPECT_EQ(untouched, 1);
  // It had no text before, so the override must take its entry away and not leave the default
  // behind as a text.
  EXPECT_EQ(setting_text("test.untouched"), std::nullopt);
}

TEST(SettingsTest, FilesLieInTheNamedFolders) {
  EXPECT_EQ(debug_file("page.png"), std::nullopt);
  EXPECT_EQ(std::filesystem::path(data_file("lpdata.bin")).filename(), "lpdata.bin");
  EXPECT_TRUE(std::filesystem::path(data_file("")).is_absolute());
  // One folder ends in a slash and the other doesn't; both paths get exactly one.
  const SettingsOverride override{{"debug_folder", "/tmp/debug"}, {"data_folder", "/srv/models/"}};
  EXPECT_EQ(debug_file("page.png"), "/tmp/debug/page.png");
  EXPECT_EQ(data_file("lpdata.bin"), "/srv/models/lpdata.bin");
}

TEST(SettingsTest, ASettingSendsTheLogToAFile) {
  const std::string path = testing::TempDir() + "settings_test.log";
  {
    // The block ends the override before the second message, which therefore must not reach the
    // file.
    const SettingsOverride override{{"log_file", path}};
    log_text(LogModule::core, 6, "blocking", 40, "%d lines\n", 3);
  }
  log_text(LogModule::core, 6, "blocking", 41, "silence");
  std::stringstream written;
  written << std::ifstream(path).rdbuf();
  EXPECT_EQ(written.str(), "29 6 blocking:40 3 lines\n");
  std::filesystem::remove(path);
}

TEST(SettingsTest, EachThreadWorksForItsSession) {
  // RmSetSID() returns the number it replaces. The last call thus checks that 7 survived the other
  // thread, and also puts 0 back for later tests.
  EXPECT_EQ(RmSetSID(7), 0);
  std::thread([] { EXPECT_EQ(kGetSID(), 0); }).join();
  EXPECT_EQ(RmSetSID(0), 7);
}

}  // namespace
}  // namespace tevk
