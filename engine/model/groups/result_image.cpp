// Images of single characters.
#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "engine/model/groups/cell_images.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/groups/result_outlines.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/chain_visits.h"
#include "engine/model/outlines/page_tracing.h"
#include "host/base/fingerprint.h"
#include "host/image/bit_rows.h"

namespace tevk {
namespace {

PIXELS blank_image(const CHAR_RESULT& result, const Margins& margins) {
  PIXELS image;
  image.allocate(result.box.width() + margins.left + margins.right, result.box.height() + margins.top + margins.bottom,
                 1);
  return image;
}

/// Outlines that are drawn by their edges: each row is filled from every other edge to the next.
class EdgeRows {
 public:
  /// An edge may lie behind the last pixel of a row.
  static std::size_t words_for(const I2COORD& size) { return (size.x / 32 + std::size_t{1}) * size.y; }

  /// The words are 0. They may be the image's own.
  EdgeRows(const PIXELS& image, std::span<uint32_t> words)
      : image_(image), row_words_(image.x_size() / 32 + 1), words_(words) {}

  /// Leaves out what doesn't fit into the image.
  void add(const POLY_STEP& outline, I2COORD at) {
    const I2BOX& box = outline.box;
    // An outline that ends flush with the right side still passes. Its last edge then falls on
    // column x_size, which for a 32 pixel wide image is the first bit of the row's second word.
    if (at.x < 0 || at.y < 0 || at.x + box.width() > image_.x_size() || at.y + box.height() > image_.y_size()) return;
    outline.turn_edges(at.x, at.y, words_, row_words_);
  }

  // Call it once, after the last add(): where the words are the image's own, the pixels overwrite
  // the edges, and a second pass would take those pixels for edges.
  void fill() const {
    const int image_words = (image_.x_size() + 31) / 32, pitch = image_.bytes_per_line();
    const uint32_t* edges = words_.data();
    const uint32_t* const end = edges + words_.size();
    for (uint8_t* row = image_.image_data(0, 0); edges != end; edges += row_words_, row += pitch) {
      uint32_t inside = 0;  // all bits or none
      for (int i = 0; i < image_words; ++i) {
        uint32_t word = edges[i];
        // The shifts turn each bit into the parity of all edges at it or to its left, the highest
        // bit being the leftmost pixel. Edges in columns 2 and 5, 0x24000000, become 0x38000000,
        // which is columns 2 to 4.
        word ^= word >> 1;
        word ^= word >> 2;
        word ^= word >> 4;
        word ^= word >> 8;
        // Inverts the whole word when the previous one ended inside ink, so that a stroke runs on
        // across the word border.
        word ^= word >> 16 ^ inside;
        set_row_word(row, i, word);
        inside = -(word & 1);
      }
    }
  }

 private:
  const PIXELS& image_;
  int row_words_;
  std::span<uint32_t> words_;
};

// `origin` is what has to be added to page coordinates to get image coordinates. `edges` comes by
// value, but its copy still writes to the caller's words.
void draw_outlines(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, I2COORD origin, EdgeRows edges) {
  for_result_outlines(result, groups, [&](const POLY_STEP& outline, const CHAR_GROUP&) {
    edges.add(outline, outline.box.top_left() + origin);
  });
  edges.fill();
}

/// Tells the result's shape from others: where its outlines and the chains in them begin, and their steps.
uint64_t shape_fingerprint(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  // Positions are taken from the box's corner, so the same shape elsewhere on the page gets the
  // same value. CellImages compares nothing but this value, so whatever changes the drawing has to
  // go into it.
  const I2BOX& box = result.box;
  Fingerprint print;
  print.add_pair(box.width(), box.height());
  for_result_outlines(result, groups, [&](const POLY_STEP& outline, const CHAR_GROUP&) {
    for_nested_chains(outline, kDeepestNesting, [&](const POLY_STEP& chain) {
      // Column and row share one number: a chain that starts 3 columns and 5 rows into the box
      // gives 3 << 16 | 5 = 196613.
      print.add_pair((chain.start.x - box.left) << 16 | (chain.start.y - box.top), chain.step_count);
      print.add_bytes(chain.packed_codes());
    });
  });
  return print.value();
}

}  // namespace

// Probes from the fingerprint's low bits onwards until it meets the same fingerprint or an empty
// place, which the caller may fill. The mask needs a power of two as the table's size, and the
// loop needs an empty place to end at; make_room() sees to both.
CellImages::Place& CellImages::place_of(uint64_t fingerprint) {
  for (std::size_t i = fingerprint;; ++i) {
    Place& place = places_[i & (places_.size() - 1)];
    if (!place.drawn || place.fingerprint == fingerprint) return place;
  }
}

void CellImages::make_room() {
  constexpr std::size_t kFirstPlaces = 1024;
  // At most half of the places are ever taken. The first call finds 0 < 0 false and makes 1024
  // places; with 512 images the table grows to 2048.
  if (2 * images_.size() < places_.size()) return;
  const std::vector<Place> before =
      std::exchange(places_, std::vector<Place>(std::max(2 * places_.size(), kFirstPlaces)));
  // A place's index depends on the table's size, so each entry has to be looked up anew. The
  // images themselves stay where they are, and only the pointers to them move.
  for (const Place& place : before) {
    if (place.drawn) place_of(place.fingerprint) = place;
  }
}

CellImage CellImages::image_of(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  constexpr int kLargestSide = 128;  // larger cells are rare, and their images take much room
  const I2BOX& box = result.box;
  const bool is_pasted = !result.traced_group && result.bitmap;
  // A bitmap without a traced group has no outlines to take a fingerprint of. Such results and
  // large ones are rendered anew at each call and come without notes; a side of exactly 128 is
  // still kept.
  if (is_pasted || box.width() > kLargestSide || box.height() > kLargestSide) return {result_render(result, groups)};
  // Has to come before place_of(): it replaces the table, which would leave `place` dangling, and
  // on first use there is no table to probe.
  make_room();
  const uint64_t fingerprint = shape_fingerprint(result, groups);
  Place& place = place_of(fingerprint);
  if (place.drawn) return {place.drawn->pixels, &place.drawn->notes};
  place = {fingerprint, &images_.emplace_back()};
  PIXELS& image = place.drawn->pixels;
  const std::size_t count = EdgeRows::words_for({box.width(), box.height()});
  const std::span words(static_cast<uint32_t*>(memory_.allocate(count * sizeof(uint32_t), alignof(uint32_t))), count);
  // Edges are turned on top of what the words hold, so leftover bits would show up as ink.
  std::ranges::fill(words, 0);
  // The image's lines are as long as the edge rows, so fill() reads and writes the same row in
  // step. A box of 40 by 50 takes 2 words a row, 400 bytes in all, hence 8 bytes a line. The
  // maximum only avoids a division by zero for a box without height.
  image.assign(reinterpret_cast<uint8_t*>(words.data()), box.width(), box.height(),
               static_cast<int>(words.size_bytes()) / std::max(box.height(), 1), 1, kDefaultResolution,
               kDefaultResolution);
  draw_outlines(result, groups, -box.top_left(), {image, words});
  return {image, &place.drawn->notes};
}

void result_attach_image(CHAR_RESULT& result, const PIXELS& bitmap, I2COORD offset) {
  result_release_image(result);
  result.bitmap = std::make_unique<PIXELS>(bitmap);
  result.traced_group = group_from_image(bitmap, offset, result.first_group);
  // From now on for_result_outlines() visits the traced group instead of the run, so the box has
  // to be that group's.
  result.box = result.traced_group->box;
}

PIXELS result_render(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, const Margins& margins) {
  PIXELS image = blank_image(result, margins);
  if (!result.traced_group && result.bitmap) {
    image.paste_in(*result.bitmap, margins.left, margins.top);
    return image;
  }
  const I2COORD origin(margins.left - result.box.left, margins.top - result.box.top);
  // The edges need a buffer of their own here, because an edge row can be longer than the image's
  // row: 32 pixels fit into one word, their edges take two.
  std::vector<uint32_t> words(EdgeRows::words_for(image.size()));
  draw_outlines(result, groups, origin, {image, words});
  return image;
}

PIXELS result_render_rotated(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, const Margins& margins) {
  PIXELS image = blank_image(result, margins);
  if (!result.traced_group && result.bitmap) return image;
  const I2COORD corner = result.box.bottom_right() + I2COORD(margins.left, margins.top);
  for_result_outlines(result, groups, [&](const POLY_STEP& outline, const CHAR_GROUP&) {
    // Half a turn makes the distance from the box's right side the distance from the left margin.
    // With the box ending at 50, the outline at 45 and a margin of 2, it lands at column 50 + 2 -
    // 45 = 7; rows go the same way.
    const I2COORD place = corner - outline.box.bottom_right();
    outline.render_filled_rotated(place.x, place.y, image);
  });
  return image;
}

}  // namespace tevk
