/*
 * Turns masks, samples and the prototype tree into windows for looking at the matcher's state,
 * which is read here but not changed. The hooks for learning and search return early unless
 * `view_flags`, set through `amm_set_flags`, asks for them. Pixels are fetched by `has_ink` in
 * coordinates about the middle, so that images of different sizes can be laid on each other;
 * `picture_of` and `show_alignment` colour them. Drawing by serial number and drawing the tree
 * heed no flags. Where no window can be had, the drawing is dropped silently.
 */
#include "engine/csel/amm/amm_views.h"

#include <algorithm>
#include <atomic>
#include <limits>
#include <string>

#include "engine/csel/amm/amm_distance.h"
#include "host/image/debug_window.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

// Each value is a mask that `is_wanted` tests for any common bit, so 0x100 or 0x200 alone is
// enough for `learning`. The masks share no bits and can be combined: 0x50 asks for both views of
// a search.
enum class AmmView : uint32_t {
  comparisons = 0x10,  // of letters with all prototypes of the watched class
  best_match = 0x40,   // of any letter
  learning = 0x300,    // what a letter of the watched class is learnt with
};
std::atomic<uint32_t> view_flags = 0;

bool is_wanted(AmmView view) { return (view_flags & static_cast<uint32_t>(view)) != 0; }

const CHOICE& class_of(const AMM_GROUP& group) { return *classind_entry(amm_state().classes, group.class_id); }

// The second code counts only for a class that has two. With 0x03010061 watched, the class of 0x61
// and 0x301 is drawn, and so is that of 0x61 alone. With plain 0x61, a class of two codes is
// passed over unless its second is 0.
bool is_watched(const AMM_GROUP& group) {
  const CHOICE& letter = class_of(group);
  const int codes = amm_watched_class;
  return letter.codes[0] == (codes & 0xFFFF) && (letter.code_count != 2 || letter.codes[1] == codes >> 16);
}

/// Pixels are counted from the middle.
bool has_ink(const BIT_IMAGE& image, int x, int y) {
  // Word column 0 holds the pixels -16 to 15, so with a reach of 1 a row starts at x = -48. There
  // x = 0 gives 48, which is word 0, bit 15. The range must be tested before the division: x = -49
  // gives -1, which division would round to 0, the first word.
  const int at = x + 16 * (2 * image.reach() + 1);
  const int row = y + image.height() / 2;
  if (at < 0 || at >= 32 * (2 * image.reach() + 1) || row < 0 || row >= image.height()) return false;
  return (image.column(at / 32 - image.reach())[row] >> (31 - at % 32) & 1) != 0;
}

/// Draws squares of pixels about the middle: black what is ink in every sample, white what is paper.
CImage picture_of(const BIT_MASKS& masks, int width, int height, int side = 1) {
  constexpr uint8_t kInk = 0, kUncertain = 80, kPaper = 240;
  // One inked pixel is enough for its whole square, so thin strokes survive the shrinking. With a
  // side of 2, column -8 covers the pixels -16 and -15, and 16 by 16 squares show the 32 by 32
  // pixels about the middle.
  const auto holds_ink = [side](const BIT_IMAGE& image, int x, int y) {
    for (int i = 0; i < side * side; ++i)
      if (has_ink(image, side * x + i % side, side * y + i / side)) return true;
    return false;
  };
  CImage picture(width, height, 8);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const int column = x - width / 2, row = y - height / 2;
      // Ink has to be asked for first: what is in every sample is in the stain too, so the other
      // order would turn it grey.
      picture.row(y)[x] = holds_ink(masks.ink, column, row)     ? kInk
                          : holds_ink(masks.stain, column, row) ? kUncertain
                                                                : kPaper;
    }
  }
  return picture;
}
CImage picture_of(const AMM_PROTO& proto) {
  return picture_of(proto.masks, proto.masks.ink.width(), proto.masks.ink.height());
}
CImage thumbnail_of(const AMM_PROTO& proto) { return picture_of(proto.masks, 16, 16, 2); }

void show_picture(const std::string& caption, CImage picture) {
  const auto window = MANWIN::create_window(
      caption, {0, 0, static_cast<float>(picture.x_size()), static_cast<float>(picture.y_size())});
  if (!window) return;
  window->image(0, 0, PIXELS(&picture));
  window->update();
}

/// Draws missing ink red and ink on paper blue, and tells what either costs.
void show_alignment(const AMM_PROTO& proto, const AMM_IMAGE& sample, const ImageAlignment& alignment, int number) {
  constexpr int kRoomForText = 8;
  const BIT_IMAGE& image = image_of(sample, alignment);
  const auto& [ink, stain] = proto.masks;
  const int width = std::max(ink.width(), image.width()), height = std::max(ink.height(), image.height());
  CImage picture(width, height, 24);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const int column = x - width / 2, row = y - height / 2;
      // The sample lies `shift` rows higher, so what falls on the prototype's row 0 is the
      // sample's row `shift`, counted from its own middle.
      const bool is_ink = has_ink(image, column, row + alignment.shift);
      const bool is_missing = !is_ink && has_ink(ink, column, row);
      // Where only some samples had ink, the pixel is neither missing nor extra: ink comes out
      // black there and paper white, as if it fitted.
      const bool is_extra = is_ink && !has_ink(stain, column, row);
      uint8_t* pixel = picture.row(y) + 3 * x;
      pixel[0] = is_missing || !is_ink ? 255 : 0;
      pixel[1] = is_missing || is_ink ? 0 : 255;
      pixel[2] = is_extra || (!is_ink && !is_missing) ? 255 : 0;
    }
  }
  const auto window = MANWIN::create_window(
      "Shift=(" + std::to_string(alignment.uses_B) + "," + std::to_string(alignment.shift) + ")",
      {0, -kRoomForText, static_cast<float>(std::max(width, 4 * kRoomForText)), static_cast<float>(height)});
  if (!window) return;
  const MISFIT misfit = bitimg_misfit(proto.masks, alignment.shift, image);
  // With the greatest int as budget the price isn't cut short, so the numbers shown are exact.
  // Setting the other count to 0 keeps that side below the least bulk, so its pass is skipped and
  // each side is priced alone.
  const auto cost_of = [&](const MISFIT& part) {
    constexpr int kBudget = std::numeric_limits<int>::max();
    return part.pixels() + bitimg_misfit_bulk(proto.masks, alignment.shift, image, part, kBudget);
  };
  const int missing = cost_of({misfit.missing, 0}), extra = cost_of({0, misfit.extra});
  window->image(0, 0, PIXELS(&picture));
  window->text(0, -1,
               "P " + std::to_string(number) + ", R=" + std::to_string(missing) + "+" + std::to_string(extra) + "=" +
                   std::to_string(missing + extra));
  window->update();
}

void show_alignments(const AMM_PROTO& proto, const AMM_IMAGE& sample) {
  int number = 0;
  for (const int shift : amm_likely_shifts(amm_row_offset(sample, proto.centroid_row, proto.vertical_fraction)))
    for (const bool uses_B : {false, true}) show_alignment(proto, sample, {shift, uses_B}, ++number);
}

/// Draws the node's prototypes beside each other and its children below; answers where the next node goes.
float show_node(const AMM_NODE& node, float top, MANWIN& window) {
  constexpr float kGap = 4;
  float left = 0, bottom = top;
  const auto add = [&](CImage picture) {
    window.image(left, top, PIXELS(&picture));
    left += static_cast<float>(picture.x_size()) + kGap;
    bottom = std::max(bottom, top + static_cast<float>(picture.y_size()) + kGap);
  };
  for (const AMM_PROTO* proto : node.members) {
    add(picture_of(*proto));
    add(thumbnail_of(*proto));
  }
  // Children can only follow when all members are placed, since the row's bottom isn't known
  // before. Each child starts where the subtree before it ended; a node without members takes no
  // height of its own.
  for (const auto& child : node.children) bottom = show_node(*child, bottom, window);
  return bottom;
}

}  // namespace

void amm_show_proto(INT_THRESHOLD& serial) {
  for (const auto& group : amm_state().bl) {
    const AMM_PROTO* proto = group->find_proto(serial);
    if (!proto) continue;
    show_picture("Proto " + std::to_string(serial) + " in char " + utf8_from_utf16(choice_codes(class_of(*group))),
                 picture_of(*proto));
  }
}

void amm_set_flags(uint32_t flags) {
  // A store would take the cache line away from threads that are reading the flags, so it is made
  // only for a new value.
  if (view_flags != flags) view_flags = flags;  // mostly not
}

void amm_show_learning(const AMM_GROUP& group, const AMM_IMAGE& sample) {
  if (!is_wanted(AmmView::learning) || !is_watched(group)) return;
  for (const auto& proto : group.protos()) show_picture("Prototype", picture_of(*proto));
  // The sample serves as both masks, so all of its ink counts as certain and nothing is drawn
  // grey.
  show_picture("Sample", picture_of({sample.A, sample.A}, sample.A.width(), sample.A.height()));
}

void amm_show_search(const AMM_IMAGE& image, const AMM_CANDIDATES& found) {
  // The first candidate is drawn as the best, so the list must come with that one in front.
  // `front()` of an empty list is undefined, hence the test before it.
  if (is_wanted(AmmView::best_match) && !found.empty()) show_alignments(*found.front().proto, image);
  // The best match is drawn whatever its class, but from here on only the watched class counts.
  // With both flags set, a prototype may be drawn twice.
  if (!is_wanted(AmmView::comparisons)) return;
  for (const auto& group : amm_state().bl) {
    if (!is_watched(*group)) continue;
    for (const auto& proto : group->protos())
      if (proto->usable && amm_proto_size_check(*proto, image) == 0) show_alignments(*proto, image);
  }
}

void amm_show_tree_wait() {
  constexpr float kSide = 512;
  const AMM_NODE* root = amm_state().tree.get();
  // The window is needed before the height of the tree is known, so it starts as a square and the
  // view is fitted afterwards: a tree that ends at 900 is shown in 512 by 900, a small one keeps
  // 512 by 512.
  const auto window = root ? MANWIN::create_window("AMMTree", {0, 0, kSide, kSide}) : nullptr;
  if (!window) return;
  const float bottom = show_node(*root, 0, *window);
  window->zoom_rectangle({0, 0, kSide, std::max(bottom, kSide)});
  window->update();
}

}  // namespace tevk
