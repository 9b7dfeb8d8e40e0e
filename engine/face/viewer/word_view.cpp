#include "engine/face/viewer/word_view.h"

#include <algorithm>
#include <bit>

#include "engine/debug/channel.h"
#include "engine/face/viewer/view.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/params/debug.h"
#include "host/image/debug_window.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

constexpr int kRowHeight = 10;
constexpr int kBoxHeight = 8;

/// The choice to be shown: the first one, or that of the classifier that `word_debug_classifier` tells. Null for none.
const CHOICE* shown_choice(const CHAR_RESULT& result) {
  const int source = std::countr_zero(static_cast<uint32_t>(word_debug_classifier));
  for (const CHOICE* choice : result.choices) {
    if (word_debug_classifier == 0 || static_cast<int>(choice->source) == source) return choice;
  }
  return nullptr;
}

class WordDrawing {
 public:
  explicit WordDrawing(const I2BOX& area) : window_(MANWIN::create_window("WORD", world(area))) {}
  ~WordDrawing() {
    if (!window_ || shown_.left > shown_.right) return;
    window_->zoom_rectangle(world(shown_));
    window_->update();
  }
  WordDrawing(const WordDrawing&) = delete;

  void draw(const WORD_ARC& word, const POLY_REGN& region);

 private:
  static MANWIN::World world(const I2BOX& box) {
    return {static_cast<float>(box.left), static_cast<float>(box.top), static_cast<float>(box.right),
            static_cast<float>(box.bottom)};
  }
  void draw_result(const WORD_ARC& word, const CHAR_GROUP& group, const CHAR_RESULT& result, int base, int row);

  std::unique_ptr<MANWIN> window_;
  I2BOX shown_;
};

void WordDrawing::draw(const WORD_ARC& word, const POLY_REGN& region) {
  if (!window_) return;
  const int base = word.start->box.top;
  int colour = 0, most_rows = 0;
  for (const CHAR_GROUP* group : word_groups(word, region)) {
    for (const POLY_STEP* outline : group->outlines) draw_poly_subtree(*outline, window_.get(), colour + 4);
    colour = (colour + 1) % 5;
    int row = 0;
    for (const CHAR_RESULT* result : group->starting_results) draw_result(word, *group, *result, base, ++row);
    most_rows = std::max(most_rows, row);
  }
  I2BOX box = word.box;
  box.left -= 1;
  box.right += 1;
  box.bottom += 1;
  box.top = static_cast<int16_t>(std::min<int>(box.top, base) - kRowHeight * (most_rows + 1));
  shown_ |= box;
}

void WordDrawing::draw_result(const WORD_ARC& word, const CHAR_GROUP& group, const CHAR_RESULT& result, int base,
                              int row) {
  const WORD_CHOICE* best = word.words.empty() ? nullptr : word.words.front();
  const bool is_taken = best && std::ranges::any_of(best->entries, [&result](const WORD_ENTRY& entry) {
                          return entry.result == &result;
                        });
  const int plain = is_taken ? 3 : kNoBrush, known = is_taken ? 8 : 7;
  const float left = group.box.left, right = group.box.right, top = static_cast<float>(base - kRowHeight * row);
  window_->pen_color(9);
  window_->brush_color(result.flags.has(ResultFlag::reference) ? known : plain);
  window_->rectangle(left, top, right, top + kBoxHeight);
  window_->text_color(1);
  window_->text_size(4);
  window_->text(right - 2, top + 4, std::to_string(result.group_count));
  window_->text(left, top + 4, std::to_string(result.chop_score));
  const CHOICE* choice = shown_choice(result);
  if (choice && choice_code_at(*choice, 0) != kRejectCode) {
    window_->text_size(8);
    window_->text((left + right) / 2, top + kBoxHeight, utf8_from_utf16(choice_text(*choice)));
  }
  if (!result.end_group) return;
  window_->move(right, top + kBoxHeight);
  window_->draw(result.end_group->box.left, result.end_group->box.top);
}

/// The largest word from the node on that fits into the box that is looked at; null for none.
const WORD_ARC* word_in_focus(const WORD_GRAPH_NODE& node) {
  const WORD_ARC* largest = nullptr;
  for (const WORD_ARC* word : node.outgoing) {
    if (word->box.area() > debug_focus_box.area()) continue;
    if (!largest || word->box.area() > largest->box.area()) largest = word;
  }
  return largest;
}

}  // namespace

void debug_show_word(const WORD_ARC& word, const POLY_REGN& region) {
  if (debug_channel_shows_box(debug_channel(ChannelId::word), &word.box)) WordDrawing(word.box).draw(word, region);
}

void debug_show_words_in_focus(const ISLIST<POLY_REGN>& regions) {
  WordDrawing drawing(debug_focus_box);
  for (const POLY_REGN* region : regions) {
    if (!region->box.overlaps(debug_focus_box)) continue;
    for (const WORD_GRAPH_NODE* node : region->graph_nodes) {
      if (!debug_focus_box.contains(node->box)) continue;
      if (const WORD_ARC* word = word_in_focus(*node)) drawing.draw(*word, *region);
    }
  }
}

}  // namespace tevk
