/*
 * Reports a component's step to the developer: as text in the debug log, as a drawing of the
 * result with its choices, and in a loop that waits for wishes and lets the classifier run again.
 * debug_channel_report leads through these stages, each under its own conditions. The drawing and
 * the loop take their texts from reported_choices, which keeps to the classifier's own choices if
 * one is named. After each wish the result is drawn anew, so the developer sees the effect of
 * changed pixels or of another run.
 */
#include <algorithm>
#include <string>
#include <vector>

#include "engine/debug/channel.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/result_measures.h"
#include "engine/run/debug_log.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/image/debug_window.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

ChannelPause channel_pause = nullptr;

// Without a classifier every choice counts.
bool is_reported(const CHOICE& choice, const ChannelReport& report) {
  return !report.classifier || choice.source == report.source;
}

// A report that names a classifier has to bring choices when the debug log is on, as they are
// dereferenced here.
void log_choices(const ChannelReport& report) {
  debug_log_line("%s - %s\n", image_file_stem().c_str(), report.classifier);
  for (const CHOICE* choice : *report.choices) {
    if (is_reported(*choice, report)) debug_log_append(utf8_from_utf16(choice_dump(*choice)));
  }
}

/// What the character may be, the best first.
std::vector<std::string> reported_choices(const ChannelReport& report) {
  std::vector<std::string> texts;
  // The result's own choices stand in when the report brings none.
  for (const CHOICE* choice : report.choices ? *report.choices : report.result->choices) {
    if (!is_reported(*choice, report)) continue;
    std::erase(texts.emplace_back(utf8_from_utf16(choice_dump(*choice))), '\n');
  }
  return texts;
}

/// The character, and on its right what it may be.
void draw_result(const DEBUG_CHANNEL& channel, const ChannelReport& report) {
  constexpr int kTextSize = 8, kRows = 12;
  const CHAR_RESULT& result = *report.result;
  const I2BOX& box = result.box;
  const float row = static_cast<float>(box.height()) / kRows;
  const float text_width = 2.0F * static_cast<float>(std::max(box.width(), box.height()));
  const auto window = MANWIN::create_window(
      channel.name, {box.left - 1.0F, box.top - 1.0F, static_cast<float>(box.right) + text_width, box.bottom + 1.0F});
  if (!window) return;
  window->image(box.left, box.top, result_render(result, *report.groups));
  window->pen_color(pen::red);
  window->brush_color(pen::none);
  window->rectangle(box.left, box.top, box.right, box.bottom);

  window->text_color(pen::black);
  window->text_size(kTextSize);
  float y = box.top;
  for (const std::string& text : reported_choices(report)) {
    window->text(static_cast<float>(box.right) + row, y += row, text);
  }
  window->update();
}

void turn_over(CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, const I2BOX& pixels) {
  const I2COORD corner = result.box.top_left();
  if (!result.box.contains(pixels)) return;
  const PIXELS image = result_render(result, groups);
  const int left = pixels.left - corner.x, top = pixels.top - corner.y;
  // The coordinates count from the result's corner, and a box without width or height still
  // inverts one pixel.
  image.get_cimage()->InvertRect(
      tagRECT{left, top, left + std::max(pixels.width(), 1), top + std::max(pixels.height(), 1)});
  result_attach_image(result, image, corner);
}

/// Works on the result as the developer wishes, until the engine is to go on.
void pause(const DEBUG_CHANNEL& channel, ChannelReport report) {
  // Owns the choices of the runs made here. report is a copy, so pointing it to this list doesn't
  // reach the caller.
  SLIST<CHOICE> choices;
  // The control is read anew each turn, so lowering it below CDM_PAUSE ends the wait.
  while (channel.control >= CDM_PAUSE) {
    const std::vector<std::string> choices_told = reported_choices(report);
    const std::optional<ChannelWish> wish =
        channel_pause(channel, report.result->box, choices_told.empty() ? "nothing" : choices_told.front());
    if (!wish) break;
    if (wish->turned_over && channel.control >= CDM_DOCTOR)
      turn_over(*report.result, *report.groups, *wish->turned_over);
    if (report.run_again) {
      choice_list_clear(choices);
      CHOICE expected = choice_init_single(report.source, 0, wish->expected);
      report.run_again(wish->expected ? &expected : nullptr, choices);
      // run_again may leave scores in expected and the list empty. The character is then added
      // under report.source, so that reported_choices lets it through.
      const bool is_scored = expected.CSA != kNoScore || expected.AMA != kNoScore;  // without being a choice
      if (choices.empty() && is_scored) choices.append_at_end(choice_new(expected));
      report.choices = &choices;
    }
    draw_result(channel, report);
  }
  choice_list_clear(choices);
}

}  // namespace

void set_channel_pause(ChannelPause pause) { channel_pause = pause; }

void debug_channel_show_box(const DEBUG_CHANNEL& channel, const I2BOX& box, std::string_view text) {
  constexpr float kMargin = 20;
  if (!debug_channel_shows_box(channel, &box)) return;
  const auto window = open_debug_image_window(channel.name);
  if (!window) return;
  window->zoom_rectangle({box.left - kMargin, box.top - kMargin, box.right + kMargin, box.bottom + kMargin});
  window->pen_color(pen::red);
  window->rectangle(box.left, box.top, box.right, box.bottom);
  window->text(box.left, box.bottom + kMargin, text);
  window->update();
  while (channel_pause && channel.control >= CDM_PAUSE && channel_pause(channel, box, text)) continue;
}

void debug_channel_report(const DEBUG_CHANNEL& channel, const ChannelReport& report) {
  // Comes before the test of the box, so the log doesn't depend on the focus.
  if (debug_log_is_on() && report.classifier) log_choices(report);
  if (!report.result || !report.groups || !debug_channel_shows_box(channel, &report.result->box)) return;
  draw_result(channel, report);
  if (channel_pause) pause(channel, report);
}

}  // namespace tevk
