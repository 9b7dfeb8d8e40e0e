/*
 * Checks how debug channels decide whether a component runs, what they show and when they stop for
 * a developer. A channel follows its control value as it changes, and what it shows depends on the
 * focus box as well. That box is a global, as are the parameters and the pause function, so tests
 * put them back for those that run after them. Reports are checked by their effects: pictures in a
 * folder, calls to run_again and the changed ink of a result.
 */
#include "engine/debug/channel.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <iterator>

#include "host/base/settings.h"
#include "host/page/page.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

TEST(DebugChannel, ControlValuesSwitchComponentsOnAndOff) {
  const struct {
    const char* name;
    bool runs;
  } in_order[] = {{"WORD", true},    {"Vectchop", true}, {"", true},          {"FPDETECT", true}, {"LANGPACK", true},
                  {"WATCH", true},   {"pchop", false},   {"sepchop", true},   {"vpchop", true},   {"vecchop", true},
                  {"pclass", false}, {"csel", true},     {"pcc", true},       {"sisits", false},  {"fwx", true},
                  {"stpm", false},   {"amm", true},      {"pdf", true},       {"VP join", true},  {"dictionary", true},
                  {"Colcuts", true}, {"PRECHOP", true},  {"Makewords", false}};
  // The table is read by channel number, so a channel added to the enumeration needs its row at
  // the same place.
  static_assert(std::size(in_order) == kChannelCount);
  for (int i = 0; i < kChannelCount; ++i) {
    const DEBUG_CHANNEL& channel = debug_channel(static_cast<ChannelId>(i));
    EXPECT_STREQ(channel.name, in_order[i].name);
    EXPECT_EQ(channel.lets_run(), in_order[i].runs) << channel.name;
  }

  // A control value can be set by its name or by its number.
  ASSERT_TRUE(set_parameter("csel_debug_control", "CDM_DISABLE"));
  EXPECT_FALSE(debug_channel(ChannelId::csel).lets_run());
  ASSERT_TRUE(set_parameter("csel_debug_control", "1"));
  EXPECT_TRUE(debug_channel(ChannelId::csel).lets_run());
}

TEST(DebugChannel, ShowsWhatLiesInTheFocusBox) {
  INT_THRESHOLD control(CDM_DISPLAY);
  DEBUG_CHANNEL channel{"test", control};
  const I2BOX box(10, 10, 20, 20);
  // With an empty focus a box stays hidden, but a report without a place is shown.
  EXPECT_FALSE(debug_channel_shows_box(channel, &box));  // nothing is in focus yet
  EXPECT_TRUE(debug_channel_shows_box(channel, nullptr));

  debug_focus_box = I2BOX(0, 0, 100, 100);
  EXPECT_TRUE(debug_channel_shows_box(channel, &box));
  EXPECT_TRUE(debug_channel_shows_point(channel, {99, 99}));
  EXPECT_FALSE(debug_channel_shows_point(channel, {99, 101}));
  EXPECT_TRUE(debug_channel_shows_cells(channel, {1, 1}, {3, 3}, {90, 80}));
  EXPECT_FALSE(debug_channel_shows_cells(channel, {1, 1}, {3, 3}, {92, 80})) << "it only touches";
  control = CDM_ENABLED;
  // The box is still in focus; the control value alone now hides it.
  EXPECT_FALSE(debug_channel_shows_box(channel, &box));

  control = CDM_DISPLAY;
  debug_focus_box = {};
  channel.shows_everything = true;
  EXPECT_TRUE(debug_channel_shows_box(channel, &box));
}

TEST(DebugChannel, TheFocusIsToldInPixelsOfTheFile) {
  CPage page;
  page.load(CImage(200, 98, 1, 204, 98));  // a fax, whose rows are doubled
  // Loading evens out the resolutions of 204 by 98, so the factor is measured on the loaded image
  // instead of assuming exactly 2.
  const float enlarged = page.GetImage(kBilevelImage)->y_size() / 98.0F;
  ASSERT_TRUE(set_parameter("debug_focus", "10,20,30,40"));
  focus_debug_channels(page);
  EXPECT_NEAR(debug_focus_box.bottom, 40 * enlarged, 1);
  // Two numbers don't make a box. The focus is emptied first, so that it would show if the call
  // had set one.
  ASSERT_TRUE(set_parameter("debug_focus", "10,20"));
  debug_focus_box = {};
  focus_debug_channels(page);
  EXPECT_TRUE(debug_focus_box.is_empty());
  set_parameter("debug_focus", "");
}

TEST(DebugChannel, DrawsTheResultsInFocus) {
  const std::string folder = testing::TempDir() + "channel_test";
  std::filesystem::create_directories(folder);
  const SettingsOverride override{{"debug_folder", folder}};
  INT_THRESHOLD control(CDM_DISPLAY);
  const DEBUG_CHANNEL channel{"test", control};
  ReadLine line(u"ab");
  // With the focus on the second letter, the report on the first draws nothing, and one picture is
  // expected.
  debug_focus_box = line.result(1).box;
  for (const int i : {0, 1}) debug_channel_report(channel, {.result = &line.result(i), .groups = &line.groups});
  debug_focus_box = {};
  const std::filesystem::directory_iterator pictures(folder);
  EXPECT_EQ(std::distance(begin(pictures), end(pictures)), 1);
  std::filesystem::remove_all(folder);
}

TEST(DebugChannel, LetsTheComponentWorkAsTheDeveloperWishes) {
  // Static, because the pause function captures nothing; it is zeroed for the case that the test
  // runs again in the same process.
  static int waits;
  waits = 0;
  set_channel_pause([](const DEBUG_CHANNEL&, const I2BOX& place, std::string_view) -> std::optional<ChannelWish> {
    const I2COORD pixel(place.left + 3, place.top + 4);
    // One answer for each stop: try again expecting x, change a single pixel, then no wish, which
    // ends the stops. Equal corners still stand for one pixel.
    const std::optional<ChannelWish> wishes[] = {
        ChannelWish{.expected = u'x'}, ChannelWish{.turned_over = I2BOX(pixel.x, pixel.y, pixel.x, pixel.y)}, {}};
    return wishes[waits++];
  });
  INT_THRESHOLD control(CDM_DISPLAY);
  const DEBUG_CHANNEL channel{"test", control, true};
  ReadLine line(u"a");
  std::u16string expected;
  const ChannelReport report{
      .result = &line.result(0), .groups = &line.groups, .run_again = [&](CHOICE* choice, SLIST<CHOICE>&) {
        // A wish with an expected letter runs the component with that choice, a change of pixels
        // without any, so the two runs record x and a dash.
        expected += choice ? choice->codes[0] : u'-';
      }};
  const I2BOX before = line.result(0).box;
  debug_channel_report(channel, report);
  EXPECT_EQ(waits, 0) << "it only shows";
  control = CDM_DOCTOR;
  debug_channel_report(channel, report);
  // Taken away before the checks, as reports from later tests would stop here too.
  set_channel_pause(nullptr);
  EXPECT_EQ(waits, 3);
  EXPECT_EQ(expected, u"x-");
  const I2BOX pixel = line.result(0).box;  // all the ink that there is
  EXPECT_EQ(pixel, I2BOX(before.left + 3, before.top + 4, before.left + 4, before.top + 5));
}

}  // namespace
}  // namespace tevk
