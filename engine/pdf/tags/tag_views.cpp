/*
 * Draws what the tag analysis has found into debug image windows, one for the sorted records and
 * one for the region tree. Both entry points open a window, leave at once when they get none,
 * draw, and then call update(). The records are shown by way of RecordView, the regions by a walk
 * down the tree that takes its colours from the depth. The state is only read.
 */
#include "engine/pdf/tags/tag_views.h"

#include <string>

#include "engine/pdf/tags/tag_records.h"
#include "engine/run/stage.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

constexpr int kDark = 128, kLight = 196;

/// Six colours by turns.
MW_COLOR colour_of(std::size_t number, int level) {
  // Turns 0 to 5 light the parts {1,0,0}, {1,0,1}, {1,1,0}, {0,1,1}, {0,1,0} and {0,0,1}. Number 8
  // is turn 2, which at level 196 gives {196, 196, 0}. No turn gives black, so lists can't be
  // mistaken for text.
  const std::size_t turn = number % 6;
  const auto part = [level](bool is_on) { return static_cast<uint8_t>(is_on ? level : 0); };
  return {part(turn < 3), part(turn >= 2 && turn <= 4), part(turn % 2 == 1)};
}

void draw_polyshape(MANWIN& window, const TRGV_Shape& shape) {
  const std::vector<I2COORD> corners = shape.GetNodeArray();
  if (corners.size() < 2) return;
  // Starting at the last corner makes the first stroke the one that closes the outline.
  window.move(corners.back().x, corners.back().y);
  for (const I2COORD corner : corners) window.draw(corner.x, corner.y);
}

class RecordView {
 public:
  RecordView(MANWIN& window, const TAGZONE_STATE& state) : window_(window), state_(state) {}

  template <class Record>
  void draw_letters(const std::deque<Record>& records) {
    for (std::size_t i = 0; i < records.size(); ++i) {
      const Record& record = records[i];
      if (record.discarded) continue;
      // The number counts discarded records too, so a record keeps its colour when others before
      // it are dropped.
      window_.pen_color(colour_of(i, kLight));
      for (const LETTER* letter : record.letters) window_.rectangle(to_rect(letter->box()));
      if constexpr (std::is_same_v<Record, TZ_PARAGBOX>) {
        for (const I2BOX& line : record.lines) window_.rectangle(to_rect(line));
      }
      // Drawn after the letters, so that the darker outline stays on top where they meet.
      window_.pen_color(colour_of(i, kDark));
      draw_polyshape(window_, record.shape);
      label(record);
    }
  }

  void draw_others() {
    window_.pen_color({0, 0, 0});
    for (const TZ_ITEMS& items : state_.items) {
      if (items.discarded) continue;
      for (const I2BOX& item : items.items) window_.rectangle(to_rect(item));
      draw_polyshape(window_, items.shape);
    }
    window_.pen_color({0, 0, 255});
    for (const TZ_GRAPHIC& graphic : state_.graphics) {
      if (graphic.discarded) continue;
      // A picture may consist of several pieces, and each needs an outline of its own.
      for (const TRGV_Shape& piece : graphic.shape.ExtractShapes()) draw_polyshape(window_, piece);
      label(graphic);
    }
    window_.pen_color({255, 255, 0});
    for (const TZ_CONTAINER& container : state_.containers) {
      if (container.discarded) continue;
      const I2BOX& box = container.box;
      window_.move(box.left, box.top);
      window_.draw(box.right, box.bottom);
      window_.move(box.right, box.top);
      window_.draw(box.left, box.bottom);
    }
  }

 private:
  void label(const TZ_RECORD& record) {
    // A record without a host gets no "U".
    const bool is_in_region = record.host && record.host != &state_.root.front();
    if (record.live_container()) window_.text(record.box.left, record.box.top, "T");
    if (is_in_region) window_.text(record.box.left, record.box.bottom, "U");
  }

  MANWIN& window_;
  const TAGZONE_STATE& state_;
};

void draw_regions(MANWIN& window, const DLIST<POLY_BASE>& regions, std::size_t depth) {
  for (POLY_BASE* node : regions) {
    const POLY_REGN* region = as_region(node);
    // Other nodes are passed over together with what hangs below them.
    if (!region) continue;
    window.pen_color(colour_of(depth, kDark));
    draw_polyshape(window, TZ_REGION(*as_region(node)).shape);
    draw_regions(window, region->children, depth + 1);
  }
}

}  // namespace

void show_tagged_records(const TAGZONE_STATE& state, std::string_view title) {
  const auto window = open_debug_image_window(std::string(title) + " - pageparse, tagged pdf");
  if (!window) return;
  RecordView view(*window, state);
  // Text records are shown only as long as there are no paragraphs; the two are never drawn
  // together.
  if (state.paragraphs.empty()) {
    view.draw_letters(state.texts);
  } else {
    view.draw_letters(state.paragraphs);
  }
  view.draw_others();
  window->update();
}

void show_tagged_regions(const TAGZONE_STATE& state, const DLIST<POLY_BASE>& regions) {
  const auto window = open_debug_image_window("Zones in outline-tree - pageparse, tagged pdf");
  if (!window) return;
  window->pen_color({0, 0, 0});
  // Discarded entries are drawn as well, since make_item_regions discards a table once its region
  // hangs in the tree.
  for (const TZ_ITEMS& items : state.items) draw_polyshape(*window, items.shape);
  draw_regions(*window, regions, 0);
  window->update();
}

}  // namespace tevk
