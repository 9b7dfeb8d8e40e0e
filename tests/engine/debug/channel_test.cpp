#include "engine/debug/channel.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

TEST(DebugChannel, ControlValuesSwitchComponentsOnAndOff) {
  struct Case {
    ChannelId id;
    const char* name;
    bool runs;
  };
  for (const Case& c :
       {Case{ChannelId::word, "WORD", true}, Case{ChannelId::unnamed, "", true}, Case{ChannelId::pchop, "pchop", false},
        Case{ChannelId::sepchop, "sepchop", true}, Case{ChannelId::vpchop, "vpchop", false},
        Case{ChannelId::vecchop, "vecchop", true}, Case{ChannelId::pclass, "pclass", false},
        Case{ChannelId::csel, "csel", true}, Case{ChannelId::pcc, "pcc", true},
        Case{ChannelId::sisits, "sisits", false}, Case{ChannelId::fwx, "fwx", true},
        Case{ChannelId::stpm, "stpm", false}, Case{ChannelId::amm, "amm", true}, Case{ChannelId::pdf, "pdf", true},
        Case{ChannelId::makewords, "Makewords", false}}) {
    EXPECT_STREQ(debug_channel(c.id).name, c.name);
    EXPECT_EQ(debug_channel(c.id).lets_run(), c.runs) << c.name;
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
