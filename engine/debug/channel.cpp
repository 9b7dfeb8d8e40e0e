/*
 * Holds the table of debug channels and decides whether a channel's work at some place is to be
 * drawn. The table binds each ChannelId to a name and a control parameter, and callers get a
 * reference into it, so a change to a channel is seen wherever that channel is used. Drawing needs
 * a control value of CDM_DISPLAY or more, and as a rule a place that debug_focus_box takes in.
 * focus_debug_channels sets that box from a parameter, so it has to run before the tests can
 * follow a new focus.
 */
#include "engine/debug/channel.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>

#include "engine/params/debug.h"
#include "engine/params/recog.h"
#include "host/page/page.h"

namespace tevk {
namespace {

// At CDM_ENABLED a component runs but draws nothing; pchop and makewords start switched off.
INT_THRESHOLD word_control(CDM_ENABLED);
INT_THRESHOLD vectchop_control(CDM_ENABLED);
INT_THRESHOLD unnamed_control(CDM_ENABLED);
INT_THRESHOLD fpdetect_control(CDM_ENABLED);
INT_THRESHOLD langpack_control(CDM_ENABLED);
INT_THRESHOLD watch_control(CDM_ENABLED);
INT_THRESHOLD pchop_control(CDM_DISABLE);
INT_THRESHOLD sepchop_control(CDM_ENABLED);
INT_THRESHOLD vpchop_control(CDM_ENABLED);
INT_THRESHOLD vecchop_control(CDM_ENABLED);
INT_THRESHOLD vp_join_control(CDM_ENABLED);
INT_THRESHOLD dictionary_control(CDM_ENABLED);
INT_THRESHOLD colcuts_control(CDM_ENABLED);
INT_THRESHOLD prechop_control(CDM_ENABLED);
INT_THRESHOLD makewords_control(CDM_DISABLE);

// In the order of ChannelId. Other files' objects may point here before this file's are built.
constinit std::array<DEBUG_CHANNEL, kChannelCount> channels = {{
    {"WORD", word_control},         {"Vectchop", vectchop_control},     {"", unnamed_control},
    {"FPDETECT", fpdetect_control}, {"LANGPACK", langpack_control},     {"WATCH", watch_control},
    {"pchop", pchop_control},       {"sepchop", sepchop_control},       {"vpchop", vpchop_control},
    {"vecchop", vecchop_control},   {"pclass", pclass_debug_control},   {"csel", csel_debug_control},
    {"pcc", pcc_debug_control},     {"sisits", sisits_debug_control},   {"fwx", fwx_debug_control},
    {"stpm", stpm_debug_control},   {"amm", amm_debug_control},         {"pdf", pdf_debug_control},
    {"VP join", vp_join_control},   {"dictionary", dictionary_control}, {"Colcuts", colcuts_control},
    {"PRECHOP", prechop_control},   {"Makewords", makewords_control},
}};

}  // namespace

I2BOX debug_focus_box;

DEBUG_CHANNEL& debug_channel(ChannelId id) { return channels[static_cast<int>(id)]; }

std::optional<I2BOX> box_on_page(const std::string& numbers, const CPage& page) {
  int16_t left, top, right, bottom;
  // Fewer than four numbers, as in 10,20,30, give no box.
  if (std::sscanf(numbers.c_str(), "%hd,%hd,%hd,%hd", &left, &top, &right, &bottom) != 4) return {};
  const F4COORD start = page.TransOr2Pre(F4COORD(left, top)), end = page.TransOr2Pre(F4COORD(right, bottom));
  // The two corners may come in either order, so each axis is sorted by itself.
  const auto [x0, x1] = std::minmax(start.x, end.x);
  const auto [y0, y1] = std::minmax(start.y, end.y);
  const auto coordinate = [](float value) { return clamp_coordinate(static_cast<int>(value)); };
  // Rounds outwards, so that pixels covered in part belong to the box: 10.4 to 20.2 becomes 10 to
  // 21.
  return I2BOX(coordinate(std::floor(x0)), coordinate(std::floor(y0)), coordinate(std::ceil(x1)),
               coordinate(std::ceil(y1)));
}

void focus_debug_channels(const CPage& page) {
  if (const std::optional<I2BOX> box = box_on_page(debug_focus.text(), page)) debug_focus_box = *box;
}

bool debug_channel_shows_box(const DEBUG_CHANNEL& channel, const I2BOX* box) {
  if (channel.control < CDM_DISPLAY) return false;
  return channel.shows_everything || !box || debug_focus_box.contains(*box);
}

bool debug_channel_shows_point(const DEBUG_CHANNEL& channel, I2COORD point) {
  return channel.control >= CDM_DISPLAY && debug_focus_box.contains(point);
}

bool debug_channel_shows_cells(const DEBUG_CHANNEL& channel, F4COORD first, F4COORD last, I2COORD corner) {
  constexpr float kCell = 8;
  const auto overlap = [](float from, float to, int start, int low, int high) {
    // Both comparisons are strict, so cells that only touch the focus box don't count. With the
    // corner at 100, cells from 2 to 3 span 116 to 124, and a focus that begins at 124 misses
    // them.
    return kCell * from + static_cast<float>(start) < static_cast<float>(high) &&
           kCell * to + static_cast<float>(start) > static_cast<float>(low);
  };
  const I2BOX& focus = debug_focus_box;
  return channel.control >= CDM_DISPLAY && overlap(first.x, last.x, corner.x, focus.left, focus.right) &&
         overlap(first.y, last.y, corner.y, focus.top, focus.bottom);
}

}  // namespace tevk
