/*
 * Writes to the debug log in all its ways and compares the whole file at the end. The steps build
 * on each other: the file is named after the first line, the image changes between later lines,
 * and the numbers in the expected text follow from that order.
 */
#include "engine/run/debug_log.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

#include "engine/debug/channel.h"
#include "engine/run/run_state.h"
#include "host/base/parameter.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

// Passes the text as an argument, so a percent sign in it isn't taken for a format.
void write_line(const std::string& text) { debug_log_line("%s\n", text.c_str()); }

// The log opens its file once in the life of the process, so one test looks at everything that goes into it.
TEST(DebugLog, NumbersTheLinesOfEachImageAndListsTheChoicesOfAClassifier) {
  // Has nowhere to go yet and is absent from the expected text.
  write_line("before a file is named");

  const std::string path = testing::TempDir() + "debug_log_test.txt";
  set_parameter("debugLogFname", path);
  set_image_name("a.tif");
  write_line("first");
  // The new image starts the numbers again at 0.
  set_image_name("b.tif");
  write_line("second");
  // Gets neither a number nor a line break, so the next line's number follows the semicolon
  // directly.
  debug_log_append("as it stands;");
  write_line("third");
  // Cut to 1023 characters, which loses the line break as well; the next entry, number 3,
  // therefore continues on the same line.
  write_line(std::string(2000, 'x'));

  SLIST<CHOICE> choices;
  choices.append_at_end(choice_new(choice_init_single(CHOICE_SOURCE::FWX, 5, u'a')));
  // Comes from another source than the one reported, so its dump must not show up.
  choices.append_at_end(choice_new(choice_init_single(CHOICE_SOURCE::CSEL, 3, u'b')));
  debug_channel_report(debug_channel(ChannelId::fwx),
                       {.choices = &choices, .classifier = "fwx", .source = CHOICE_SOURCE::FWX});
  // Made before the list is cleared, while the choice still exists.
  const std::string fwx_choice = utf8_from_utf16(choice_dump(*choices.front()));
  choice_list_clear(choices);
  set_parameter("debugLogFname", "");
  set_image_name(nullptr);

  std::ostringstream text;
  text << std::ifstream(path).rdbuf();
  EXPECT_EQ(text.str(),
            "1: first\n0: second\nas it stands;1: third\n2: " + std::string(1023, 'x') + "3: b - fwx\n" + fwx_choice);
  std::filesystem::remove(path);
}

}  // namespace
}  // namespace tevk
