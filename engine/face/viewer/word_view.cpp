#include "engine/face/viewer/word_view.h"

#include <algorithm>
#include <bit>
#include <vector>

#include "engine/debug/channel.h"
#include "engine/face/viewer/view.h"
#include "engine/face/viewer/word_drawing.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/params/debug.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

constexpr int kRowHeight = 10;
constexpr int kBoxHeight = 8;
constexpr int kMostReadings = 8;

/// The letter to be shown: the first one, or that of the classifier that `word_debug_classifier` tells. Null for none.
const CHOICE* shown_choice(const CHAR_RESULT& result) {
  const int source = std::countr_zero(static_cast<uint32_t>(word_debug_classifier));
  for (const CHOICE* choice : result.choices) {
    if (word_debug_classifier != 0 && static_cast<int>(choice->source) != source) continue;
    return choice_code_at(*choice, 0) == kRejectCode ? nullptr : choice;
  }
  return nullptr;
}

/// What the reading takes a result for; null when it doesn't.
const CHOICE* choice_taken(const WORD_CHOICE* reading, const CHAR_RESULT& result) {
  if (!reading) return nullptr;
  const auto entry = std::ranges::find(reading->entries, &result, &WORD_ENTRY::result);
  return entry == reading->entries.end() ? nullptr : entry->choice;
}

class WordDrawing {
 public:
  explicit WordDrawing(MANWIN& window) : window_(window) {}
  void draw(const WORD_ARC& word, const POLY_REGN& region);

 private:
  void draw_result(const CHAR_RESULT& result, const CHOICE* choice, int box_top, bool is_taken);
  int write_readings(const WORD_ARC& word);

  MANWIN& window_;
};

/// Results that were taken fill the row above the word; the others are piled up where they don't touch each other.
void WordDrawing::draw(const WORD_ARC& word, const POLY_REGN& region) {
  const WORD_CHOICE* best = word.words.empty() ? nullptr : word.words.front();
  const int base = std::min(word.box.top, word.start->box.top);
  std::vector<int> ends = {0};  // of the rows; the first one is for what was taken
  int colour = 0;
  for (const CHAR_GROUP* group : word_groups(word, region)) {
    for (const POLY_STEP* outline : group->outlines) draw_poly_subtree(*outline, &window_, colour + 4);
    colour = (colour + 1) % 5;
    for (const CHAR_RESULT* result : group->starting_results) {
      const CHOICE* const taken = choice_taken(best, *result);
      const CHOICE* const choice = taken && word_debug_classifier == 0 ? taken : shown_choice(*result);
      if (!taken && !choice) continue;  // nobody saw a letter in it
      std::size_t row = taken ? 0 : 1;
      while (!taken && row < ends.size() && ends[row] > result->box.left) ++row;
      if (row == ends.size()) ends.push_back(0);
      if (!taken) ends[row] = result->box.right;
      draw_result(*result, choice, base - kRowHeight * (static_cast<int>(row) + 1), taken != nullptr);
    }
  }
  const float left = word.box.left - 1.0F, right = word.box.right + 1.0F;
  const float top = static_cast<float>(base - kRowHeight * (static_cast<int>(ends.size()) + 1));
  const float bottom = static_cast<float>(word.box.bottom + 1 + write_readings(word));
  window_.zoom_rectangle({left, top, std::max(right, left + bottom - top), bottom});  // readings are long
  window_.update();
}

/// The letter over what it was seen in, with the cost of the cuts to its left and its own score to its right.
void WordDrawing::draw_result(const CHAR_RESULT& result, const CHOICE* choice, int box_top, bool is_taken) {
  constexpr MW_COLOR kTaken(255, 225, 150), kKnown(190, 235, 190), kOther(255, 255, 255);
  const bool is_known = result.flags.has(ResultFlag::reference);
  const float left = result.box.left, right = result.box.right, top = static_cast<float>(box_top);
  window_.pen_color(pen::grey);
  window_.brush_color(is_taken ? kTaken : is_known ? kKnown : kOther);
  window_.rectangle(left, top, right, top + kBoxHeight);
  window_.text_color(pen::grey);
  window_.text_size(4);
  if (result.chop_score != 0) window_.text(left + 0.5F, top + kBoxHeight - 1, std::to_string(result.chop_score));
  if (!choice) return;
  const bool is_scored = choice->flags.has(ChoiceFlag::scored);
  window_.text(right - 0.5F, top + kBoxHeight - 1, std::to_string(is_scored ? choice->CLP : -choice->D),
               TextPlace::to_right);
  window_.text_color(pen::black);
  window_.text_size(10);
  window_.text((left + right) / 2, top + kBoxHeight - 1, shown_text(choice_text(*choice)), TextPlace::centred);
}

/// Below the word, the best one first; returns how much room they take.
int WordDrawing::write_readings(const WORD_ARC& word) {
  int row = 0;
  window_.text_color(pen::black);
  window_.text_size(8);
  for (const WORD_CHOICE* reading : word.words) {
    if (row == kMostReadings) break;
    const std::string text = shown_text(word_display_text(*reading)) + "   characters " + std::to_string(reading->cls) +
                             ", word " + std::to_string(reading->pri) + ", " +
                             std::string(dictionary_name(reading->dictionary_class));
    window_.text(word.box.left, static_cast<float>(word.box.bottom + kRowHeight * ++row), text);
  }
  return kRowHeight * row;
}

void draw_word(const WORD_ARC& word, const POLY_REGN& region) {
  if (const auto window = MANWIN::create_window("WORD", {})) WordDrawing(*window).draw(word, region);
}

/// The largest word from the node on that fits into the box that is looked at, or the first one; null for none.
const WORD_ARC* word_in_focus(const WORD_GRAPH_NODE& node) {
  const WORD_ARC* largest = nullptr;
  for (const WORD_ARC* word : node.outgoing) {
    if (word->box.area() > debug_focus_box.area()) continue;
    if (!largest || word->box.area() > largest->box.area()) largest = word;
  }
  return largest || node.outgoing.empty() ? largest : node.outgoing.front();
}

}  // namespace

void debug_show_word(const WORD_ARC& word, const POLY_REGN& region) {
  if (debug_channel_shows_box(debug_channel(ChannelId::word), &word.box)) draw_word(word, region);
}

void debug_show_words_in_focus(const ISLIST<POLY_REGN>& regions) {
  for (const POLY_REGN* region : regions) {
    if (!region->box.overlaps(debug_focus_box)) continue;
    for (const WORD_GRAPH_NODE* node : region->graph_nodes) {
      const I2BOX& box = node->box;
      if (!debug_focus_box.contains(I2COORD((box.left + box.right) / 2, (box.top + box.bottom) / 2))) continue;
      if (const WORD_ARC* word = word_in_focus(*node)) draw_word(*word, *region);
    }
  }
}

}  // namespace tevk
