#pragma once
// Debug channels. Each belongs to one component of the engine, and its control value is first of all the switch that
// lets that component run; only above that it says whether the component's work is shown.
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/model/groups/choice.h"
#include "host/base/geometry.h"
#include "host/base/list.h"
#include "host/base/parameter.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;
class CPage;

/// The values of a control parameter.
enum ChannelControl : int32_t {
  CDM_DISABLE,  // the component doesn't run
  CDM_ENABLED,  // it runs
  CDM_DISPLAY,  // what it works on is drawn
  CDM_PAUSE,    // and the viewer waits, and lets the component work again, with an expected character or without
  CDM_DOCTOR,   // and on changed pixels
};

enum class ChannelId {
  word,
  vectchop,
  unnamed,  // for components without a channel of their own: always enabled
  fpdetect,
  langpack,
  watch,
  pchop,
  sepchop,
  vpchop,
  vecchop,
  pclass,
  csel,
  pcc,
  sisits,
  fwx,
  stpm,
  amm,
  pdf,
  vp_join,
  dictionary,
  colcuts,
  prechop,
  makewords,
};
constexpr int kChannelCount = static_cast<int>(ChannelId::makewords) + 1;

struct DEBUG_CHANNEL {
  const char* name;
  INT_THRESHOLD& control;
  bool shows_everything = false;  // the focus box doesn't matter

  bool lets_run() const { return control != CDM_DISABLE; }
};

DEBUG_CHANNEL& debug_channel(ChannelId id);

/// The part of the page that the developer looks at, in pixels of its images; empty at first. Nothing outside it is
/// shown.
extern I2BOX debug_focus_box;
/// A box that is told by four numbers in pixels of the page's file, as `debug_focus` is; none for other texts.
std::optional<I2BOX> box_on_page(const std::string& numbers, const CPage& page);
/// Looks at the part that the parameter `debug_focus` tells; without one the box stays as it is.
void focus_debug_channels(const CPage& page);

/// Whether something in this box is to be drawn. Without a box only the control value counts.
bool debug_channel_shows_box(const DEBUG_CHANNEL& channel, const I2BOX* box);
bool debug_channel_shows_point(const DEBUG_CHANNEL& channel, I2COORD point);
/// The same for cells of 8 pixels that are counted from a corner on; a part of them is enough.
bool debug_channel_shows_cells(const DEBUG_CHANNEL& channel, F4COORD first, F4COORD last, I2COORD corner);

/// A step of a component's work on one result.
struct ChannelReport {
  CHAR_RESULT* result = nullptr;
  const DLIST<CHAR_GROUP>* groups = nullptr;  // that the result's own are among
  const SLIST<CHOICE>* choices = nullptr;

  // Of a classifier's run
  const char* classifier = nullptr;
  CHOICE_SOURCE source = CHOICE_SOURCE::UNKNOWN;  // which of the choices are its own
  /// Classifies the result anew, or scores an expected choice. The choices are the caller's.
  std::function<void(CHOICE* expected, SLIST<CHOICE>& choices)> run_again = {};
};
/// Writes a classifier's choices to the debug log, and draws the result with its choices as far as the channel shows
/// it. A channel that pauses then waits for the developer.
void debug_channel_report(const DEBUG_CHANNEL& channel, const ChannelReport& report);
/// Draws a part of the page in which nothing was recognised, with a text below it.
void debug_channel_show_box(const DEBUG_CHANNEL& channel, const I2BOX& box, std::string_view text);

/// What the developer wants of a channel that waits.
struct ChannelWish {
  char16_t expected = 0;                  // character to be scored; 0 for a free classification
  std::optional<I2BOX> turned_over = {};  // pixels of the page: ink becomes paper, paper becomes ink
};
/// Waits at what a channel shows, and tells what was found there; none when the engine is to go on.
using ChannelPause = std::optional<ChannelWish> (*)(const DEBUG_CHANNEL& channel, const I2BOX& place,
                                                    std::string_view found);
/// Without one no channel waits.
void set_channel_pause(ChannelPause pause);

}  // namespace tevk
