/*
 * Writes log lines under changing image names and compares the whole file, which shows where
 * numbering starts again and what is left unnumbered.
 */
#include "engine/debug/log.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

#include "engine/model/run_state.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

void write_line(const std::string& text) {
  debug_log_printf("%s\n", text.c_str());
  debug_log_flush();
}

TEST(DebugLog, NumbersTheLinesOfEachImage) {
  // This line reaches no file but takes number 0, so the first one in the file is number 1.
  write_line("before a file is named");

  const std::string path = testing::TempDir() + "debug_log_test.txt";
  set_parameter("debugLogFname", path);
  set_image_name("a.tif");
  write_line("first");
  set_image_name("b.tif");
  write_line("second");
  debug_log_append("as it stands;");
  write_line("third");
  // A formatted line is cut to 1023 characters.
  debug_log_printf("%s", std::string(2000, 'x').c_str());
  debug_log_flush();
  set_parameter("debugLogFname", "");
  set_image_name(nullptr);

  std::ostringstream text;
  text << std::ifstream(path).rdbuf();
  EXPECT_EQ(text.str(), "1: first\n0: second\nas it stands;1: third\n2: " + std::string(1023, 'x'));
  std::filesystem::remove(path);
}

}  // namespace
}  // namespace tevk
