#include "engine/debug/channel.h"

#include <gtest/gtest.h>

#include <iterator>

namespace tevk {
namespace {

TEST(DebugChannel, ControlValuesSwitchComponentsOnAndOff) {
  const struct {
    const char* name;
    bool runs;
  } in_order[] = {{"WORD", true},    {"Vectchop", true}, {"", true},          {"FPDETECT", true}, {"LANGPACK", true},
                  {"WATCH", true},   {"pchop", false},   {"sepchop", true},   {"vpchop", true},  {"vecchop", true},
                  {"pclass", false}, {"csel", true},     {"pcc", true},       {"sisits", false},  {"fwx", true},
                  {"stpm", false},   {"amm", true},      {"pdf", true},       {"VP join", true},  {"dictionary", true},
                  {"Colcuts", true}, {"PRECHOP", true},  {"Makewords", false}};
  static_assert(std::size(in_order) == kChannelCount);
  for (int i = 0; i < kChannelCount; ++i) {
    const DEBUG_CHANNEL& channel = debug_channel(static_cast<ChannelId>(i));
    EXPECT_STREQ(channel.name, in_order[i].name);
    EXPECT_EQ(channel.lets_run(), in_order[i].runs) << channel.name;
  }

  ASSERT_TRUE(set_parameter("csel_debug_control", "CDM_DISABLE"));
  EXPECT_FALSE(debug_channel(ChannelId::csel).lets_run());
  ASSERT_TRUE(set_parameter("csel_debug_control", "1"));
  EXPECT_TRUE(debug_channel(ChannelId::csel).lets_run());
}

TEST(DebugChannel, ShowsWhatLiesInTheFocusBox) {
  INT_THRESHOLD control(CDM_DISPLAY);
  DEBUG_CHANNEL channel{"test", control};
  const I2BOX box(10, 10, 20, 20);
  EXPECT_FALSE(debug_channel_shows_box(channel, &box));  // nothing is in focus yet
  EXPECT_TRUE(debug_channel_shows_box(channel, nullptr));

  debug_focus_box = I2BOX(0, 0, 100, 100);
  EXPECT_TRUE(debug_channel_shows_box(channel, &box));
  EXPECT_TRUE(debug_channel_shows_point(channel, {10, 100}));
  EXPECT_FALSE(debug_channel_shows_point(channel, {10, 101}));
  control = CDM_ENABLED;
  EXPECT_FALSE(debug_channel_shows_box(channel, &box));

  control = CDM_DISPLAY;
  debug_focus_box = {};
  channel.shows_everything = true;
  EXPECT_TRUE(debug_channel_shows_box(channel, &box));
}

}  // namespace
}  // namespace tevk
